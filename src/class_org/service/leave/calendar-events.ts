/*
 * Turns leave plans into all-day calendar events for the classes that the user teaches, using
 * those class ids to limit both the plans and the names.
 */
import { and } from 'drizzle-orm';
import { addCalendarDays } from '#core/time/school-dates.ts';
import { namesInClasses } from '#roster/service/students.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isTaught, reachOf } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import type { CalendarEvent } from '#shell/calendar/calendar-events.ts';
import type { DayRange } from '#shell/service/entered-events.ts';
import { readLeavePlans } from './leave-plans.ts';

/** Who of the classes that the user teaches is on leave. */
export async function leaveEvents(db: Db, ctx: AccountContext, range: DayRange): Promise<CalendarEvent[]> {
  const taught = await db
    .selectDistinct({ id: classAccess.classId })
    .from(classAccess)
    .where(and(reachOf(ctx), isTaught));
  const classIds = taught.map(({ id }) => id);
  const plans = await readLeavePlans(db, { ...range, classIds });
  // Without plans the lookup is skipped; the map below then has nothing to run over.
  const names = plans.length > 0 ? await namesInClasses(db, classIds, 'LAST_DIGITS') : undefined;
  // The stored last day is inclusive but the event ends at the next midnight: leave from
  // 2026-09-01 to 2026-09-03 ends at 2026-09-04T00:00:00+08:00. An empty reason is filtered out,
  // so no separator trails the name.
  return plans.map(({ id, studentId, studentName, reason, startDate, endDate }) => ({
    id,
    source: 'LEAVE',
    title: [`${names?.get(studentId) ?? studentName}请假`, reason].filter(Boolean).join(' · '),
    startsAt: `${startDate}T00:00:00+08:00`,
    endsAt: `${addCalendarDays(endDate, 1)}T00:00:00+08:00`,
    status: 'ACTIVE',
    isAllDay: true,
  }));
}
