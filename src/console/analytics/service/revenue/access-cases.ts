/*
 * States who may call the two revenue routes, with a query for the detail.
 */
import type { AccessCases } from '#service/access-cases.ts';

const REVENUE = '/api/kelvo/v1/platform/revenue';

export const revenueAccess: AccessCases = {
  [`GET ${REVENUE}`]: { for: 'OPERATORS' },
  [`GET ${REVENUE}/detail`]: { for: 'OPERATORS', query: '?days=30&date=2026-05-12' },
};
