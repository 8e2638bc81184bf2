import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { calendarDay } from '../windows.ts';
import { trafficHour, trafficOverview } from './traffic.ts';

const TRAFFIC = '/api/kelvo/v1/platform/traffic';

const Hour = limitAndOffset(100, 20).extend({ date: calendarDay, hour: z.coerce.number().int().min(0).max(23) });

export function trafficEndpoints(api: Api) {
  api.get(`${TRAFFIC}/overview`, forOperators, ({ db }) => trafficOverview(db));
  api.get(`${TRAFFIC}/detail`, { ...forOperators, query: Hour }, ({ db, query }) => trafficHour(db, query));
}
