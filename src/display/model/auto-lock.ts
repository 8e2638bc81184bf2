import type { DayPart, PeriodDefinition, TimetableLesson, WeekParity } from '#timetable/contract.ts';
import { readMinute } from './minutes.ts';

/** The lock follows the breaks between these. */
const partsOfDay: readonly (readonly DayPart[])[] = [['EARLY_MORNING', 'MORNING'], ['AFTERNOON'], ['EVENING']];

const weekdays = [1, 2, 3, 4, 5, 6, 7];

/** Whether there is a day with lessons at known times in the morning, the afternoon and the evening. */
export function timetableReadyForAutoLock(
  periods: readonly PeriodDefinition[],
  lessons: readonly TimetableLesson[],
  isTermConfigured: boolean,
): boolean {
  const dayParts = new Map(
    periods.map(({ periodNo, startTime, endTime, dayPart }) => {
      const isTimed = readMinute(startTime) !== null && readMinute(endTime) !== null;
      return [periodNo, isTimed ? dayPart : undefined] as const;
    }),
  );
  // Without a term nobody knows which weeks are odd.
  const parities: WeekParity[] = isTermConfigured ? ['ALL', 'ODD', 'EVEN'] : ['ALL'];
  return weekdays.some((day) =>
    parities.some((parity) => {
      const held = lessons
        .filter(({ dayOfWeek, weekParity }) => dayOfWeek === day && (weekParity === 'ALL' || weekParity === parity))
        .map(({ periodNo }) => dayParts.get(periodNo));
      return partsOfDay.every((parts) => held.some((part) => part && parts.includes(part)));
    }),
  );
}
