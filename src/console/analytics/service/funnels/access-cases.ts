/*
 * Lists who may call the funnel routes; the users case names the required funnel and stage.
 */
import type { AccessCases } from '#service/access-cases.ts';

const FUNNELS = '/api/kelvo/v1/platform/funnels';

export const funnelAccess: AccessCases = {
  [`GET ${FUNNELS}`]: { for: 'OPERATORS' },
  [`GET ${FUNNELS}/users`]: { for: 'OPERATORS', query: '?funnelKey=activation&stageKey=registered' },
};
