/*
 * Registers the attendance routes on the given `api`: the context route directly, which needs only
 * a selected account, and the rest through the functions of each area.
 */
import type { Api } from '#service/endpoint.ts';
import { dailyWorkContext } from './daily-work-context.ts';
import { followupEndpoints } from './followups/endpoints.ts';
import { guardianCampaignEndpoints } from './guardian-campaigns/endpoints.ts';
import { rollEndpoints } from './roll-endpoints.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export function attendanceEndpoints(api: Api) {
  api.get(`${DAILY_WORK}/context`, { access: 'account' }, ({ db, ctx }) => dailyWorkContext(db, ctx));
  followupEndpoints(api);
  guardianCampaignEndpoints(api);
  rollEndpoints(api);
}
