/*
 * Pairs both traffic routes with OPERATORS, the detail one with a sample query.
 */
import type { AccessCases } from '#service/access-cases.ts';

const TRAFFIC = '/api/kelvo/v1/platform/traffic';

export const trafficAccess: AccessCases = {
  [`GET ${TRAFFIC}/overview`]: { for: 'OPERATORS' },
  [`GET ${TRAFFIC}/detail`]: { for: 'OPERATORS', query: '?date=2026-05-12&hour=8' },
};
