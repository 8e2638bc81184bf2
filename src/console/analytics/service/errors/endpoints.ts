/*
 * Registers the four GET routes for client errors, spreading the same operator rights into each.
 * Zod turns the query and path into typed values before a handler passes them to the matching
 * query function, so those functions do no checking of their own.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import { ERROR_WINDOWS, LOG_RESOLUTIONS, LOG_WINDOWS } from '../../contract/errors.ts';
import { calendarDay, numberOf } from '../windows.ts';
import { errorDetail, errorLogs, errorSummary, errorsOfDay } from './errors.ts';

const ERRORS = '/api/kelvo/v1/platform/errors';

const days = numberOf(ERROR_WINDOWS, 7);
/** The whole message, as it is kept. */
const message = z.string().max(2000);
/**
 * Leaving this out means two things: the detail then takes the group without a page, while the
 * logs don't filter by page.
 */
const route = z.string().max(400).optional();

export function errorEndpoints(api: Api) {
  api.get(ERRORS, { ...forOperators, query: z.object({ days }) }, ({ db, query }) => errorSummary(db, query.days));

  api.get(`${ERRORS}/detail`, { ...forOperators, query: z.object({ days, message, route }) }, ({ db, query }) =>
    errorDetail(db, query),
  );

  api.get(
    `${ERRORS}/days/:date`,
    { ...forOperators, params: z.object({ date: calendarDay }), query: limitAndOffset(100, 20) },
    ({ db, params, query }) => errorsOfDay(db, params.date, query),
  );

  // An unknown or missing resolution becomes 'ALL' instead of refusing the request.
  api.get(
    `${ERRORS}/logs`,
    {
      ...forOperators,
      query: limitAndOffset(100, 50).extend({
        days: numberOf(LOG_WINDOWS, 7),
        resolution: z.enum(Object.keys(LOG_RESOLUTIONS) as (keyof typeof LOG_RESOLUTIONS)[]).catch('ALL'),
        route,
        message: message.optional(),
      }),
    },
    ({ db, query }) => errorLogs(db, query),
  );
}
