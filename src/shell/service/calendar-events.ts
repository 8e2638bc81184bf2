import { leaveEvents } from '#class_org/service/leave/calendar-events.ts';
import { shanghaiDateOf } from '#core/time/school-dates.ts';
import { homeworkEvents } from '#grades/service/checkin/due-events.ts';
import { examEvents } from '#grades/service/exam-events.ts';
import type { Db } from '#service/database/db.ts';
import { Refusal } from '#service/fail.ts';
import { logError } from '#service/log.ts';
import type { AccountContext } from '#service/request-context.ts';
import { schoolDayEvents, timetableEvents } from '#timetable/service/calendar-sources.ts';
import {
  type CalendarEvent,
  type CalendarEventsResult,
  type CalendarSourceResult,
  eventLastDay,
} from '../calendar/calendar-events.ts';
import { type SchoolCalendarSource, schoolCalendarSourceKinds } from '../calendar/calendar-sources.ts';
import { type DayRange, enteredEvents } from './entered-events.ts';
import { holidayEvents } from './holiday-feeds.ts';

interface SourceEvents {
  events: CalendarEvent[];
  /** They are of an earlier time: the source itself can't be reached. */
  isStale?: boolean;
}

type ReadSource = (db: Db, ctx: AccountContext, range: DayRange) => Promise<SourceEvents>;

/**
 * One function for each source. The area that holds the rows writes it, judges itself what the user may see (a refusal
 * shows as 未授权), and names it here. Events outside the range do no harm.
 */
const readSource: Record<SchoolCalendarSource, ReadSource> = {
  MANUAL: async (db, ctx, range) => ({ events: await enteredEvents(db, ctx.account.id, range) }),
  HOLIDAY_SUBSCRIPTION: (db, ctx) => holidayEvents(db, ctx.account.id),
  SCHOOL_DAYS: async (db, ctx) => ({ events: await schoolDayEvents(db, ctx) }),
  TIMETABLE: async (db, ctx, range) => ({ events: await timetableEvents(db, ctx, range) }),
  HOMEWORK: async (db, ctx, range) => ({ events: await homeworkEvents(db, ctx, range) }),
  EXAMS: async (db, ctx, range) => ({ events: await examEvents(db, ctx, range) }),
  LEAVE: async (db, ctx, range) => ({ events: await leaveEvents(db, ctx, range) }),
};

export async function listCalendarEvents(db: Db, ctx: AccountContext, range: DayRange): Promise<CalendarEventsResult> {
  const sources = await Promise.all(schoolCalendarSourceKinds.map((source) => resultOf(source, db, ctx, range)));
  return { sources, events: sources.flatMap(({ events }) => events) };
}

/** When one source fails, the others still answer. */
async function resultOf(
  source: SchoolCalendarSource,
  db: Db,
  ctx: AccountContext,
  { from, to }: DayRange,
): Promise<CalendarSourceResult> {
  try {
    const { events: found, isStale } = await readSource[source](db, ctx, { from, to });
    const events = found.filter((event) => shanghaiDateOf(event.startsAt) <= to && eventLastDay(event) >= from);
    return { source, status: isStale ? 'stale' : events.length > 0 ? 'ready' : 'empty', events };
  } catch (error) {
    if (error instanceof Refusal && error.status === 403) return { source, status: 'forbidden', events: [] };
    logError(error);
    return { source, status: 'error', events: [] };
  }
}
