/*
 * Serves two reads of performance to operators, one of a day and one of an hour. Each checks its
 * query against a schema and passes it on with the database.
 */
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { calendarDay, hourAndPages } from '../windows.ts';
import { performanceOfHour, performanceOverview } from './performance.ts';

const PERFORMANCE = '/api/kelvo/v1/platform/performance';

/**
 * Without a date, performanceOverview takes today in Beijing.
 */
const Day = limitAndOffset(100, 20).extend({ date: calendarDay.optional() });

export function performanceEndpoints(api: Api) {
  api.get(`${PERFORMANCE}/overview`, { ...forOperators, query: Day }, ({ db, query }) =>
    performanceOverview(db, query),
  );
  api.get(`${PERFORMANCE}/detail`, { ...forOperators, query: hourAndPages }, ({ db, query }) =>
    performanceOfHour(db, query),
  );
}
