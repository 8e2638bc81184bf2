import { useLoad } from '#core/load.tsx';
import { listClassStudents } from '#roster/client/students.ts';

/** The active students of the class, read as soon as somebody has to choose among them. */
export function useClassRoster(classId: string | undefined, isNeeded: boolean) {
  return useLoad(
    ['followups', 'roster', classId],
    async (signal) => {
      const result = await listClassStudents(classId ?? '', signal);
      if (result.kind === 'unavailable') throw new Error(result.message);
      return result.students;
    },
    isNeeded && classId !== undefined,
  );
}
