import { padTwoDigits } from '#core/time/school-dates.ts';
import type { PeriodDefinition, WeekStartDay } from '../contract.ts';
import { periodNameOf } from './periods.ts';
import { weekdayOrder } from './weeks.ts';

/** Adds a row without times for each period that has lessons and that the school no longer has, so that none is hidden. */
export function withRowsInUse(
  periods: readonly PeriodDefinition[],
  lessons: readonly { periodNo?: number | null }[],
): PeriodDefinition[] {
  const rows = [...periods];
  const used = new Set(lessons.map(({ periodNo }) => periodNo ?? 0));
  for (const periodNo of [...used].filter(Boolean).sort((a, b) => a - b)) {
    if (rows.some((row) => row.periodNo === periodNo)) continue;
    const before = rows.findLastIndex((row) => row.periodNo < periodNo);
    const dayPart = rows[before]?.dayPart ?? 'MORNING';
    const label = periodNameOf(periodNo, periods);
    rows.splice(before + 1, 0, { periodNo, label, startTime: '', endTime: '', dayPart, breakLabel: null });
  }
  return rows;
}

export const startsDayPart = (rows: readonly Pick<PeriodDefinition, 'dayPart'>[], index: number): boolean =>
  index === 0 || rows[index]?.dayPart !== rows[index - 1]?.dayPart;

/** The period that `now` lies in; a row without times has none. */
export function currentPeriodNo(rows: readonly PeriodDefinition[], now: Date): number | null {
  const time = `${padTwoDigits(now.getHours())}:${padTwoDigits(now.getMinutes())}`;
  const current = rows.find(({ startTime, endTime }) => startTime.slice(0, 5) <= time && time < endTime.slice(0, 5));
  return current?.periodNo ?? null;
}

/** A column of a week view. */
export interface WeekDay {
  /** 1 for Monday. */
  weekday: number;
  date: string;
}

export interface ShownWeekend {
  saturday: boolean;
  sunday: boolean;
}

/** The weekdays of a week view in their order. */
export const shownWeekdays = (weekStart: WeekStartDay, { saturday, sunday }: ShownWeekend): number[] =>
  weekdayOrder(weekStart).filter((weekday) => weekday < 6 || (weekday === 6 ? saturday : sunday));
