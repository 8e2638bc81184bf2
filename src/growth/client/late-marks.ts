import { fetchAttendanceExceptions } from '#attendance/client/attendance-insights.ts';
import { fewAtOnce } from '#core/few-at-once.ts';
import { isAbortError } from '#core/request/errors.ts';
import { type BehaviorCountMap, LATENESS, withCount } from '../model/behavior-counts.ts';

/** A term has a hundred days: what else the page asks must not wait for all of them. */
const DAYS_AT_ONCE = 6;

/** Who came late on which day, by the roll calls. A day that can't be read has no marks; why, stands in `failures`. */
export async function readLateMarks(
  classId: string,
  days: readonly string[],
  signal?: AbortSignal,
): Promise<{ marks: BehaviorCountMap; failures: unknown[] }> {
  let marks: BehaviorCountMap = {};
  const failures: unknown[] = [];
  const inTurn = fewAtOnce(DAYS_AT_ONCE);

  async function readDay(day: string) {
    try {
      signal?.throwIfAborted();
      const late = (await fetchAttendanceExceptions(classId, day, signal)).filter(({ status }) => status === 'LATE');
      for (const { studentId } of late) marks = withCount(marks, day, studentId, LATENESS.id, 1);
    } catch (error) {
      if (isAbortError(error)) throw error;
      failures.push(error);
    }
  }

  await Promise.all(days.map((day) => inTurn(() => readDay(day))));
  return { marks, failures };
}
