import type { AccessCases } from '#service/access-cases.ts';

const BEHAVIOR = '/api/kelvo/v1/platform/behavior';

export const behaviorAccess: AccessCases = {
  [`GET ${BEHAVIOR}/paths`]: { for: 'OPERATORS' },
  [`GET ${BEHAVIOR}/retention`]: { for: 'OPERATORS' },
  [`GET ${BEHAVIOR}/retention/weekly`]: { for: 'OPERATORS' },
  // A week without anything collected can't be told: 409 is for who may ask.
  [`GET ${BEHAVIOR}/retention/weekly/users`]: { for: 'OPERATORS', query: '?cohortWeek=2026-01-05&week=1' },
};
