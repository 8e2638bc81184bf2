/*
 * Turns the school's term, moved days and lessons into calendar events. `schoolDayEvents` gives
 * the events of the school as a whole, while `timetableEvents` gathers the user's lessons from
 * each place they work in, narrowed to the asked range and the term. Both build on `eventOn`,
 * whose all-day event gets real times when the periods are known.
 */
import { and } from 'drizzle-orm';
import { calendarDaysBetween, calendarDaysFrom } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isTaught, reachOf, withVisits } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import type { CalendarEvent } from '#shell/calendar/calendar-events.ts';
import type { SchoolCalendarSource } from '#shell/calendar/calendar-sources.ts';
import type { DayRange } from '#shell/service/entered-events.ts';
import type { PeriodDefinition, SchoolCalendarConfig, TimetableLesson } from '../contract.ts';
import {
  buildDateOverrideMap,
  effectiveWeekday,
  isoWeekdayOf,
  lessonMatchesParity,
  termWeekNumber,
  weekdayLabel,
  weekParityOf,
} from '../model/weeks.ts';
import { listClassTimetables } from './class-timetables.ts';
import { listOverrides } from './overrides.ts';
import { periodsInUse } from './periods.ts';
import { listHolidays } from './school-days.ts';
import { getTerm } from './term.ts';

/**
 * Ends a second before midnight and not at the next one, so that the event stays within its day.
 * The offset is fixed at +08:00.
 */
const eventOn = (source: SchoolCalendarSource, id: string, day: string, title: string): CalendarEvent => ({
  id,
  source,
  title,
  startsAt: `${day}T00:00:00+08:00`,
  endsAt: `${day}T23:59:59+08:00`,
  status: 'ACTIVE',
  isAllDay: true,
});

/** The first and last day of the term, and the days that are moved for the whole school. */
export async function schoolDayEvents(db: Db, ctx: AccountContext): Promise<CalendarEvent[]> {
  const accountId = ctx.account.id;
  const term = await getTerm(db, accountId);
  // The title is part of the id, so that two different events on one day keep apart.
  const event = (day: string, title: string) => eventOn('SCHOOL_DAYS', `${title} ${day}`, day, title);
  const moved = (await listOverrides(db, accountId, [])).map(({ date, sourceDayOfWeek, reason }) =>
    event(date, `${reason}：按${weekdayLabel(sourceDayOfWeek)}课表上课`),
  );
  // Moved days are returned even when no term has been set.
  return term ? [event(term.semesterStartsOn, '开学'), event(term.semesterEndsOn, '学期结束'), ...moved] : moved;
}

/**
 * One event for each class that the user teaches and each of its school days. One for each lesson would be megabytes a
 * month.
 */
export async function timetableEvents(db: Db, ctx: AccountContext, range: DayRange): Promise<CalendarEvent[]> {
  // Each place is read with its own context, and so with the term, holidays and periods of its own
  // account.
  const places = await withVisits(db, ctx);
  return (await Promise.all(places.map((place) => lessonsIn(db, place, range)))).flat();
}

async function lessonsIn(db: Db, ctx: AccountContext, range: DayRange): Promise<CalendarEvent[]> {
  const accountId = ctx.account.id;
  const term = await getTerm(db, accountId);
  const days = term ? daysInTerm(term, range) : [];
  // Without a term or a day in common with it, the classes and timetables needn't be read at all.
  if (!term || days.length === 0) return [];

  // Distinct, because a class found through several rows would otherwise give several events with
  // the same id of day and class.
  const taught = await db
    .selectDistinct({ id: classAccess.classId, name: classAccess.className })
    .from(classAccess)
    .where(and(reachOf(ctx), isTaught));
  const classIds = taught.map(({ id }) => id);
  const timetables = await listClassTimetables(db, accountId, classIds);
  if (timetables.size === 0) return [];

  const overrides = await listOverrides(db, accountId, classIds);
  const holidays = await listHolidays(db, accountId);
  const periods = new Map((await periodsInUse(db, accountId)).map((period) => [period.periodNo, period]));

  return taught.flatMap(({ id, name }) => {
    const moved = buildDateOverrideMap(overrides, id);
    // Holidays are dropped before moved days are looked up, so a day that is both has no lessons.
    return days
      .filter((day) => !holidays.has(day))
      .flatMap((day) => {
        const weekday = effectiveWeekday(day, isoWeekdayOf(day), moved);
        // The parity is that of the date's own week, even when its lessons are another weekday's:
        // a Saturday in week 6 that follows Monday takes Monday's lessons for even weeks.
        const parity = weekParityOf(termWeekNumber(day, term.semesterStartsOn));
        const lessons = (timetables.get(id) ?? []).filter(
          (lesson) => lesson.dayOfWeek === weekday && lessonMatchesParity(lesson, parity),
        );
        return lessons.length > 0 ? dayOfLessons(`${day} ${id}`, day, name, lessons, periods) : [];
      });
  });
}

function daysInTerm({ semesterStartsOn, semesterEndsOn }: SchoolCalendarConfig, { from, to }: DayRange): string[] {
  // ISO dates sort as text in calendar order, so plain comparison is enough. For a term from the
  // 1st to the 20th and a range from the 15th to the 30th, this gives the 15th to the 20th: a
  // difference of 5, plus 1 to count both ends, makes 6 days. A range outside the term gives none.
  const first = from > semesterStartsOn ? from : semesterStartsOn;
  const last = to < semesterEndsOn ? to : semesterEndsOn;
  return first <= last ? calendarDaysFrom(first, calendarDaysBetween(first, last) + 1) : [];
}

/** As 高一1班：语文、数学, from the first lesson to the last; all day when no period has a time. */
function dayOfLessons(
  id: string,
  day: string,
  className: string,
  lessons: readonly TimetableLesson[],
  periods: ReadonlyMap<number, PeriodDefinition>,
): CalendarEvent {
  // Copied first, because `sort` reorders the array it is called on.
  const inOrder = [...lessons].sort((a, b) => a.periodNo - b.periodNo);
  const event = eventOn('TIMETABLE', id, day, `${className}：${inOrder.map(({ subject }) => subject).join('、')}`);
  // Lessons whose period isn't known are left out of the times but stay in the title. With lessons
  // in periods 2, 4 and 9 and no period 9, the event runs from the start of 2 to the end of 4.
  const timed = inOrder.flatMap(({ periodNo }) => periods.get(periodNo) ?? []);
  const [first, last] = [timed[0], timed.at(-1)];
  if (!first || !last) return event;
  const at = (time: string) => `${day}T${time}:00+08:00`;
  return { ...event, startsAt: at(first.startTime), endsAt: at(last.endTime), isAllDay: false };
}
