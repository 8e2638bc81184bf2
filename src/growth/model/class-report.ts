/*
 * Computes the figures of a class report for a day, week or month. A range is fixed first, from a
 * period and a date, and the homework and behavior figures are then limited to it. Attendance and
 * submissions are summed as they are handed in, so the caller has to choose the days and tasks
 * beforehand. Nothing here loads or stores data, and the current day or time is passed in where it
 * matters.
 */
import type { AttendanceHealthDay } from '#attendance/contract/insights.ts';
import { attendanceStatusLabels, countedExceptions, exceptionStatuses } from '#attendance/model/attendance-status.ts';
import { compareNames } from '#core/name-order.ts';
import { calendarDaysBetween, calendarDaysFrom, splitCalendarDate } from '#core/time/school-dates.ts';
import type { CheckinTask, TaskSubmission } from '#grades/contract/checkin.ts';
import type { BehaviorStatsState } from '../contract/behavior-stats.ts';
import type { GrowthBalancePeriod } from '../contract/growth-ledger.ts';
import { daysOfPeriod } from './balance-period.ts';
import { defaultBehaviors, LATENESS } from './behavior-counts.ts';
import { netBehaviorCount } from './behavior-stats.ts';

export type ReportPeriod = 'DAY' | 'WEEK' | 'MONTH';

/**
 * Both dates belong to the range, written as year, month and day, so comparing them as text
 * follows the calendar.
 */
export interface ReportRange {
  startDate: string;
  endDate: string;
}

const WINDOWS = { DAY: 'TODAY', WEEK: 'THIS_WEEK', MONTH: 'THIS_MONTH' } as const;

/** The day, its week from Monday to Sunday, or its month. */
export function reportRange(period: ReportPeriod, date: string): ReportRange {
  const { from, to } = daysOfPeriod(WINDOWS[period], date);
  return { startDate: from, endDate: to };
}

/** What the growth ledger is asked for. It sums the present periods alone: null for a former one. */
export function ledgerWindow(
  period: ReportPeriod,
  { startDate }: ReportRange,
  today: string,
): GrowthBalancePeriod | null {
  // Ranges of one period with the same first day are the same, so the end needs no check. A week
  // from 4 March, asked for on 11 March, gives null.
  return reportRange(period, today).startDate === startDate ? WINDOWS[period] : null;
}

/**
 * The last day is included: 4 to 10 March are 6 days apart, but 7 dates.
 */
const datesOf = ({ startDate, endDate }: ReportRange): string[] =>
  calendarDaysFrom(startDate, calendarDaysBetween(startDate, endDate) + 1);

export function attendanceTotals(days: readonly AttendanceHealthDay[]) {
  const marks = days.flatMap((day) => countedExceptions(day));
  // A status that nobody had keeps its entry with 0, so the list has the same order and length for
  // any days.
  const exceptions = exceptionStatuses.map((status) => ({
    status,
    label: attendanceStatusLabels[status],
    count: marks.reduce((sum, mark) => sum + (mark.status === status ? mark.count : 0), 0),
  }));
  return { days: days.length, exceptions };
}

/** Homework that the class was given and that was due within the days, and is by now. What is archived was given, too. */
export const isDueHomework = (task: CheckinTask, { startDate, endDate }: ReportRange, now: Date): boolean => {
  // Homework due at this very moment is already counted.
  if (new Date(task.dueAt) > now) return false;
  // The day is read as written in the due time, without conversion to another time zone. A missing
  // one becomes empty text, which sorts before the start date and leaves the task out.
  const dueDate = task.dueAt?.slice(0, 10) ?? '';
  const isGiven = task.taskType === 'ASSIGNMENT' && task.lifecycleStatus !== 'DRAFT';
  return isGiven && startDate <= dueDate && dueDate <= endDate;
};

/** The submissions of each task. */
export function homeworkTotals(tasks: readonly (readonly TaskSubmission[])[]) {
  const rows = tasks.flat();
  const countOf = (state: TaskSubmission['assignmentStatus']) =>
    rows.filter(({ assignmentStatus }) => assignmentStatus === state).length;
  const [completed, incomplete, missing] = [countOf('COMPLETED'), countOf('INCOMPLETE'), countOf('MISSING')];
  // Taken as the remainder, so a missing or other status lands here and the four numbers add up to
  // the expected ones.
  const unrecorded = rows.length - completed - incomplete - missing;
  return { tasks: tasks.length, expected: rows.length, completed, incomplete, missing, unrecorded };
}

/** As 66.7%. */
export const completionRate = (completed: number, expected: number): string =>
  expected > 0 ? `${Math.round((completed / expected) * 1000) / 10}%` : '—';

export interface BehaviorReportRow {
  id: string;
  name: string;
  count: number;
  studentCount: number;
}

/** What was seen in class, the most frequent first. Lateness stands with the roll calls. */
export function behaviorReportRows(
  state: BehaviorStatsState,
  studentIds: readonly string[],
  range: ReportRange,
): BehaviorReportRow[] {
  const dates = datesOf(range);
  // Entries of the list under other ids are left out of the report.
  const own = state.custom.filter(({ id }) => id.startsWith('custom-'));
  const behaviors = [...defaultBehaviors, ...own].filter(({ id }) => id !== LATENESS.id);
  const rows = behaviors.map((behavior) => {
    // No roll calls are needed with lateness gone. Each student is netted over the whole range and
    // held at 0, so 2 seen on one day and 1 taken out on another make 1, and a surplus taken out
    // for one student can't lower the others.
    const counts = studentIds.map((studentId) => netBehaviorCount(state, {}, dates, studentId, behavior));
    return {
      id: behavior.id,
      name: behavior.name,
      count: counts.reduce((sum, count) => sum + count, 0),
      studentCount: counts.filter((count) => count > 0).length,
    };
  });
  // Equal counts are ordered by name, which keeps the report stable.
  return rows.filter(({ count }) => count > 0).sort((a, b) => b.count - a.count || compareNames(a.name, b.name));
}

/** As 2024 年 3 月 4 日. */
export function longDate(date: string): string {
  const { year, month, day } = splitCalendarDate(date);
  return `${year} 年 ${month} 月 ${day} 日`;
}
