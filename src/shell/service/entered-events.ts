/*
 * Stores the events that a school enters by hand and hands them out in the calendar's common form,
 * with times in Shanghai. Reading and creating both convert rows the same way, so a new event
 * comes back just as it will be listed later.
 */
import { and, eq, gte, lt } from 'drizzle-orm';
import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { addCalendarDays, shanghaiTimeOf } from '#core/time/school-dates.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import type { CalendarEvent } from '../calendar/calendar-events.ts';
import type { SchoolEvent } from '../calendar/contract.ts';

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
export interface DayRange {
  /**
   * A plain day such as "2026-09-01"; the query appends the time and the offset itself.
   */
  from: string;
  to: string;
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

/** What a school has written into its calendar. */
export async function enteredEvents(db: Db, accountId: string, { from, to }: DayRange): Promise<CalendarEvent[]> {
  // Finds events that overlap the range, not just those inside it. For 1 to 30 September they
  // start before 1 October 00:00 and end at 1 September 00:00 or later, in Shanghai, so one that
  // began in August is included.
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
  // Stored as instants: "2026-09-01T00:00:00Z" comes back as 08:00 at +08:00.
  const times = { startsAt: new Date(startsAt), endsAt: new Date(endsAt) };
  const [made] = await db
    .insert(calendarEvents)
    .values({ accountId, createdBy: userId, title, isAllDay, ...times })
    .returning();
  return toEvent(made as typeof calendarEvents.$inferSelect);
}
