/*
 * Counts late arrivals by day and student from the attendance exceptions. Six readers share one
 * list of waiting days, so no more than six days are read at once.
 */
import { fetchAttendanceExceptions } from '#attendance/client/attendance-insights.ts';
import { isAbortError } from '#core/errors.ts';
import type { BehaviorCountMap } from '#growth/model/behavior-counts.ts';
import { LATENESS } from '../model/behavior-heatmap.ts';

const DAYS_AT_ONCE = 6;

/** Who came late on which day. A day that can't be read has no marks; when none can be read, this fails. */
export async function readLateMarks(
  classId: string,
  days: readonly string[],
  signal: AbortSignal,
): Promise<BehaviorCountMap> {
  const marks: BehaviorCountMap = {};
  const failures: unknown[] = [];
  const waiting = [...days];

  async function readNextDays() {
    // `pop` runs without an await in between, so two readers can't take the same day. Days are
    // read from the last to the first.
    for (let day = waiting.pop(); day; day = waiting.pop()) {
      try {
        marks[day] = await readDay(classId, day, signal);
      } catch (error) {
        // An abort ends the whole read instead of counting as a failed day.
        if (isAbortError(error)) throw error;
        failures.push(error);
      }
    }
  }

  await Promise.all(Array.from({ length: DAYS_AT_ONCE }, readNextDays));
  if (failures.length === days.length) throw failures[0];
  return marks;
}

async function readDay(classId: string, day: string, signal: AbortSignal): Promise<BehaviorCountMap[string]> {
  const marks: BehaviorCountMap[string] = {};
  for (const { studentId, status } of await fetchAttendanceExceptions(classId, day, signal)) {
    // A second LATE entry for the same student raises the count from 1 to 2; other statuses leave
    // no mark.
    if (status === 'LATE') marks[studentId] = { [LATENESS.id]: (marks[studentId]?.[LATENESS.id] ?? 0) + 1 };
  }
  return marks;
}
