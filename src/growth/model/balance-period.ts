import { addCalendarDays, calendarMonthRange, mondayOf, monthOfDate } from '#core/time/school-dates.ts';
import type { GrowthBalancePeriod } from '../contract/growth-ledger.ts';

/** The first and the last day of the period in which `today` lies, or which it follows. */
export function daysOfPeriod(period: GrowthBalancePeriod, today: string): { from: string; to: string } {
  if (period === 'TODAY') return { from: today, to: today };
  if (period === 'THIS_MONTH') return calendarMonthRange(monthOfDate(today));
  const monday = period === 'LAST_WEEK' ? addCalendarDays(mondayOf(today), -7) : mondayOf(today);
  return { from: monday, to: addCalendarDays(monday, 6) };
}
