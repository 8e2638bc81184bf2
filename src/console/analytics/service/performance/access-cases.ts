/*
 * States who may call the two performance routes, with a valid query for the detail.
 */
import type { AccessCases } from '#service/access-cases.ts';

const PERFORMANCE = '/api/kelvo/v1/platform/performance';

export const performanceAccess: AccessCases = {
  [`GET ${PERFORMANCE}/overview`]: { for: 'OPERATORS' },
  [`GET ${PERFORMANCE}/detail`]: { for: 'OPERATORS', query: '?date=2027-01-01&hour=8' },
};
