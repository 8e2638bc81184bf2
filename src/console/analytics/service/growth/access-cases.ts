/*
 * Lists the growth routes with who may call them; the detail route brings a query, as it cannot
 * answer without one.
 */
import type { AccessCases } from '#service/access-cases.ts';

const PLATFORM = '/api/kelvo/v1/platform';

export const growthAccess: AccessCases = {
  [`GET ${PLATFORM}/growth`]: { for: 'OPERATORS' },
  [`GET ${PLATFORM}/growth/detail`]: { for: 'OPERATORS', query: '?series=newUsers&date=2026-05-12' },
  [`GET ${PLATFORM}/activation`]: { for: 'OPERATORS' },
  [`GET ${PLATFORM}/channel-attribution`]: { for: 'OPERATORS' },
};
