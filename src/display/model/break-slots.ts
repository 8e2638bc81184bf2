import { localDateTimeString } from '#core/kit/calendar-days.ts';
import type { PeriodDefinition } from '#timetable/contract.ts';

const MOST_SLOTS = 10;

/** The beginning of a break. */
export interface BreakSlot {
  key: string;
  label: string;
  at: Date;
  /** `at` as a date and time field has it. */
  value: string;
}

/** Minutes after midnight; seconds may follow. */
export function parseClockMinutes(time: string): number | null {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})/.exec(time.trim()) ?? [];
  if (Number(hours) > 23 || Number(minutes) > 59 || minutes === undefined) return null;
  return Number(hours) * 60 + Number(minutes);
}

/** The next breaks of today and tomorrow, by the school's periods. */
export function upcomingBreakSlots(periods: readonly PeriodDefinition[], now: Date): BreakSlot[] {
  const inOrder = periods
    .filter(({ periodNo }) => Number.isInteger(periodNo))
    .sort((one, other) => one.periodNo - other.periodNo);

  const slots = [0, 1].flatMap((daysAhead) =>
    inOrder.flatMap((period, index) => {
      const next = inOrder[index + 1];
      const end = parseClockMinutes(period.endTime);
      const start = next ? parseClockMinutes(next.startTime) : null;
      if (end === null || start === null || start <= end) return [];
      const at = new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead, 0, end);
      if (at <= now) return [];
      const value = localDateTimeString(at);
      const label = period.breakLabel?.trim() || `${period.label || `第${period.periodNo}节`}后课间`;
      return [{ key: `${value}-${period.periodNo}`, label, at, value }];
    }),
  );
  return slots.slice(0, MOST_SLOTS);
}
