import { and, eq, gte, lt } from 'drizzle-orm';
import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { addCalendarDays, shanghaiDateOf, shanghaiTimeOf } from '#core/school-dates.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { Refusal } from '#service/fail.ts';
import { logError } from '#service/log.ts';
import type { AccountContext } from '#service/request-context.ts';
import {
  type CalendarEvent,
  type CalendarEventsResult,
  type CalendarSourceResult,
  eventLastDay,
} from '../calendar/calendar-events.ts';
import { type SchoolCalendarSource, schoolCalendarSourceKinds } from '../calendar/calendar-sources.ts';
import type { SchoolEvent } from '../calendar/contract.ts';
import { holidayEvents } from './holiday-feeds.ts';

const calendarEvents = pgTable('calendar_events', {
  id: uuid('id').primaryKey().defaultRandom(),
  accountId: uuid('account_id').notNull(),
  title: text('title').notNull(),
  isAllDay: boolean('is_all_day').notNull(),
  startsAt: instant('starts_at').notNull(),
  endsAt: instant('ends_at').notNull(),
  createdBy: integer('created_by').notNull(),
});

/** Both days are included. */
interface DayRange {
  from: string;
  to: string;
}

interface SourceEvents {
  events: CalendarEvent[];
  /** They are of an earlier time: the source itself can't be reached. */
  isStale?: boolean;
}

type ReadSource = (db: Db, ctx: AccountContext, range: DayRange) => Promise<SourceEvents>;

const nothingYet: ReadSource = async () => ({ events: [] });

/**
 * One function for each source. The area that holds the rows writes it, judges itself what the user may see (a refusal
 * shows as 未授权), and names it here. Events outside the range do no harm.
 */
const readSource: Record<SchoolCalendarSource, ReadSource> = {
  MANUAL: async (db, ctx, range) => ({ events: await enteredEvents(db, ctx.account.id, range) }),
  HOLIDAY_SUBSCRIPTION: (db, ctx) => holidayEvents(db, ctx.account.id),
  SCHOOL_DAYS: nothingYet,
  TIMETABLE: nothingYet,
  HOMEWORK: nothingYet,
  EXAMS: nothingYet,
  LEAVE: nothingYet,
};

export async function listCalendarEvents(db: Db, ctx: AccountContext, range: DayRange): Promise<CalendarEventsResult> {
  const sources = await Promise.all(schoolCalendarSourceKinds.map((source) => resultOf(source, db, ctx, range)));
  return { sources, events: sources.flatMap(({ events }) => events) };
}

/** A source that fails answers for itself alone. */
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

const toEvent = ({ id, title, isAllDay, startsAt, endsAt }: typeof calendarEvents.$inferSelect): CalendarEvent => ({
  id,
  source: 'MANUAL',
  title,
  startsAt: shanghaiTimeOf(startsAt),
  endsAt: shanghaiTimeOf(endsAt),
  status: 'ACTIVE',
  isAllDay,
});

async function enteredEvents(db: Db, accountId: string, { from, to }: DayRange): Promise<CalendarEvent[]> {
  const rows = await db
    .select()
    .from(calendarEvents)
    .where(
      and(
        eq(calendarEvents.accountId, accountId),
        lt(calendarEvents.startsAt, new Date(`${addCalendarDays(to, 1)}T00:00:00+08:00`)),
        gte(calendarEvents.endsAt, new Date(`${from}T00:00:00+08:00`)),
      ),
    );
  return rows.map(toEvent);
}

export async function createCalendarEvent(
  db: Db,
  { accountId, userId }: { accountId: string; userId: number },
  { title, isAllDay, startsAt, endsAt }: Omit<SchoolEvent, 'scopeType' | 'timeZone'>,
): Promise<CalendarEvent> {
  const times = { startsAt: new Date(startsAt), endsAt: new Date(endsAt) };
  const [made] = await db
    .insert(calendarEvents)
    .values({ accountId, createdBy: userId, title, isAllDay, ...times })
    .returning();
  return toEvent(made as typeof calendarEvents.$inferSelect);
}
