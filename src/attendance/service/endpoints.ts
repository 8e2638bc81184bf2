import type { Api } from '#service/endpoint.ts';
import { dailyWorkContext } from './daily-work-context.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export function attendanceEndpoints(api: Api) {
  api.get(`${DAILY_WORK}/context`, { access: 'account' }, ({ db, ctx }) => dailyWorkContext(db, ctx));
}
