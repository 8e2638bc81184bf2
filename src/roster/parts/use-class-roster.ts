import { useLoad } from '#core/request/load.tsx';
import { listClassStudents } from '../client/students.ts';

export const classRosterKey = (classId: string | undefined) => ['class-roster', classId];

/** The active students of a class, in the order of the roster; read once there is a class and somebody needs them. */
export function useClassRoster(classId: string | undefined, isNeeded = true) {
  return useLoad(
    classRosterKey(classId),
    async (signal) => {
      const result = await listClassStudents(classId ?? '', signal);
      if (result.kind === 'ready') return result.students;
      throw Object.assign(new Error(result.message), { httpStatus: result.httpStatus });
    },
    isNeeded && Boolean(classId),
  );
}
