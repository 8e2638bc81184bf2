/*
 * Pairs the heatmap and scroll routes with OPERATORS and a query that carries the pageId they
 * require.
 */
import type { AccessCases } from '#service/access-cases.ts';

const VISUAL = '/api/kelvo/v1/platform/visual-behavior';

export const visualBehaviorAccess: AccessCases = {
  [`GET ${VISUAL}/heatmap`]: { for: 'OPERATORS', query: '?pageId=workbench.home' },
  [`GET ${VISUAL}/scroll`]: { for: 'OPERATORS', query: '?pageId=workbench.home' },
};
