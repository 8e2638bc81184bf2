/*
 * Turns the due times of published tasks into calendar events. The classes open to the user bound
 * the query, which keeps the tasks of classes she teaches and those she created; the rows are then
 * folded by due time and name, and the classes of each fold end up in its title.
 */
import { and, asc, eq, gte, inArray, lt, or } from 'drizzle-orm';
import { addCalendarDays, shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isTaught, reachOf } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import type { CalendarEvent } from '#shell/calendar/calendar-events.ts';
import { checkinTasks } from './tables.ts';
import { listTaskClasses } from './task-access.ts';

/**
 * When tasks are due, for the calendar: those of the classes that the user teaches, and what she set herself. An
 * administrator sees the tasks of every class, and has to do with few. What several classes were given at once is one event.
 */
export async function homeworkEvents(db: Db, ctx: AccountContext, days: { from: string; to: string }) {
  const classes = await listTaskClasses(db, ctx);
  if (classes.length === 0) return [];
  const taught = db
    .select({ id: classAccess.classId })
    .from(classAccess)
    .where(and(reachOf(ctx), isTaught));
  // The range is half-open in Shanghai time: with `from` and `to` both 2024-03-05, a task due at
  // 23:59 that day is in and one due at 00:00 on the 6th is out.
  const due = await db
    .select()
    .from(checkinTasks)
    .where(
      and(
        inArray(
          checkinTasks.classId,
          classes.map(({ id }) => id),
        ),
        or(inArray(checkinTasks.classId, taught), eq(checkinTasks.createdBy, ctx.user.id)),
        eq(checkinTasks.lifecycleStatus, 'PUBLISHED'),
        gte(checkinTasks.dueAt, new Date(`${days.from}T00:00:00+08:00`)),
        lt(checkinTasks.dueAt, new Date(`${addCalendarDays(days.to, 1)}T00:00:00+08:00`)),
      ),
    )
    .orderBy(asc(checkinTasks.dueAt), checkinTasks.id);

  const events = new Map<string, CalendarEvent & { classIds: Set<string> }>();
  for (const { id, classId, name, dueAt } of due) {
    const time = shanghaiTimeOf(dueAt);
    const key = `${time} ${name}`;
    const times = { startsAt: time, endsAt: time, isAllDay: false };
    // The first row of a key lends the event its id; later rows add only their class. The Map
    // keeps insertion order, so events stay sorted by due time.
    const event = events.get(key) ?? {
      id,
      source: 'HOMEWORK' as const,
      title: name,
      ...times,
      status: 'ACTIVE',
      classIds: new Set<string>(),
    };
    event.classIds.add(classId);
    events.set(key, event);
  }
  return [...events.values()].map(({ classIds, ...event }) => {
    // Names follow the order of `classes`, not that of the rows. They are added when the user has
    // several classes, even if this event concerns one: "Reading" becomes "Reading · 3A、3B" or
    // "Reading · 3A".
    const names = classes.filter(({ id }) => classIds.has(id)).map(({ name }) => name);
    return classes.length > 1 ? { ...event, title: `${event.title} · ${names.join('、')}` } : event;
  });
}
