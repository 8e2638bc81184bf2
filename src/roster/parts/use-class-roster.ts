import { useLoad } from '#core/request/load.tsx';
import { listClassStudents } from '../client/students.ts';

export const classRosterKey = (classId: string | undefined) => ['class-roster', classId];

/** The active students of a class, in the order of the roster; read once there is a class and somebody needs them. */
export function useClassRoster(classId: string | undefined, isNeeded = true) {
  return useLoad(
    classRosterKey(classId),
    (signal) => listClassStudents(classId ?? '', signal),
    isNeeded && Boolean(classId),
  );
}
