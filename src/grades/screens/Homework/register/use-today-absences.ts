import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { useLoad } from '#core/request/load.tsx';
import { useToday } from '#core/time/use-today.ts';

export type Absences = ReadonlyMap<string, 'ABSENT' | 'LEAVE'>;
const NOBODY: Absences = new Map();

async function readAbsences(classId: string, today: string, signal: AbortSignal): Promise<Absences> {
  const rolls = await Promise.all(
    ['morning', 'afternoon', 'evening'].map((session) => fetchAttendanceSession(classId, today, session, signal)),
  );
  const absences = new Map<string, 'ABSENT' | 'LEAVE'>();
  for (const { studentId, status } of rolls.flat()) {
    // Who was absent once today was absent, whatever the other rolls say.
    if (status === 'ABSENT' || (status === 'LEAVE' && !absences.has(studentId))) absences.set(studentId, status);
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
