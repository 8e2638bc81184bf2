/*
 * Reads today's three attendance rolls of a class and merges them into one map from student to
 * absence status. Students who are present, even with an exception status, are left out.
 */
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import {
  EXCEPTION_WEIGHTS,
  type ExceptionStatus,
  isException,
  isPresent,
} from '#attendance/model/attendance-status.ts';
import { useLoad } from '#core/request/load.tsx';
import { useToday } from '#core/time/use-today.ts';

export type Absences = ReadonlyMap<string, ExceptionStatus>;
/**
 * One shared empty map, so callers get the same object on each render while there is no data.
 */
const NOBODY: Absences = new Map();

async function readAbsences(classId: string, today: string, signal: AbortSignal): Promise<Absences> {
  const rolls = await Promise.all(
    ['morning', 'afternoon', 'evening'].map((session) => fetchAttendanceSession(classId, today, session, signal)),
  );
  const absences = new Map<string, ExceptionStatus>();
  for (const { studentId, status } of rolls.flat()) {
    if (!isException(status) || isPresent(status)) continue;
    // Who was absent once today was absent, whatever the other rolls say.
    const known = absences.get(studentId);
    // The heavier status wins: with weights 1 in the morning and 3 in the evening, the evening's
    // stays, whichever is read first.
    if (!known || EXCEPTION_WEIGHTS[status] > EXCEPTION_WEIGHTS[known]) absences.set(studentId, status);
  }
  return absences;
}

/** Who is not at school today: they can't hand anything in. */
export function useTodayAbsences(classId = ''): Absences {
  const today = useToday();
  const key = ['checkin', 'absences', classId, today];
  const { data } = useLoad(key, (signal) => readAbsences(classId, today, signal), classId !== '');
  return data ?? NOBODY;
}
