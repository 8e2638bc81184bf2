/*
 * Offers operators the path report, the two retention reports and the list of teachers behind a
 * weekly cell. Each route checks its query with a schema and hands the result to the function that
 * answers it, so the defaults are settled before an answer is computed or looked up among the kept
 * ones.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { forOperators } from '../../../service/rights.ts';
import {
  DAILY_WINDOWS,
  PATH_DEPTHS,
  PATH_LIMITS,
  PATH_WINDOWS,
  RETENTION_WEEKS,
  WEEKLY_BASES,
  WEEKLY_OUTCOMES,
  WEEKLY_WINDOWS,
} from '../../contract/behavior.ts';
import { calendarDay, numberOf } from '../windows.ts';
import { dailyRetention } from './daily-retention.ts';
import { behaviorPaths } from './paths.ts';
import { weeklyRetention, weeklyRetentionUsers } from './weekly-retention.ts';

const BEHAVIOR = '/api/kelvo/v1/platform/behavior';
/**
 * Trimmed before its length is checked; a name of blanks comes to the same as none.
 */
const eventName = z.string().trim().max(100).default('');
/**
 * Shared by the weekly report and its list, so that a request without a basis means registration
 * in both.
 */
const basis = z.enum(WEEKLY_BASES).default('registration');

export function behaviorEndpoints(api: Api) {
  const paths = z.object({
    days: numberOf(PATH_WINDOWS, 30),
    depth: numberOf(PATH_DEPTHS, 5),
    limit: numberOf(PATH_LIMITS, 20),
    entryEvent: eventName,
  });
  api.get(`${BEHAVIOR}/paths`, { ...forOperators, query: paths }, ({ db, query }) => behaviorPaths(db, query));

  const daily = z.object({ days: numberOf(DAILY_WINDOWS, 90), eventName });
  api.get(`${BEHAVIOR}/retention`, { ...forOperators, query: daily }, ({ db, query }) =>
    dailyRetention(db, query.days, query.eventName),
  );

  const weekly = z.object({ basis, weeks: numberOf(WEEKLY_WINDOWS, 26) });
  api.get(`${BEHAVIOR}/retention/weekly`, { ...forOperators, query: weekly }, ({ db, query }) =>
    weeklyRetention(db, query.basis, query.weeks),
  );
  // The week arrives as text and becomes a number before it is compared with the allowed ones. A
  // cohortWeek that is no Monday is refused by weeklyRetentionUsers.
  const users = limitAndOffset(100, 20).extend({
    basis,
    cohortWeek: calendarDay,
    week: z.coerce.number().pipe(z.literal(RETENTION_WEEKS)),
    outcome: z.enum(WEEKLY_OUTCOMES).default('retained'),
  });
  api.get(`${BEHAVIOR}/retention/weekly/users`, { ...forOperators, query: users }, ({ db, query }) =>
    weeklyRetentionUsers(db, query),
  );
}
