import { useQueryClient } from '@tanstack/react-query';
import { useClasses } from '#core/classes/use-classes.ts';
import { useLoad } from '#core/request/load.tsx';
import { listTimetableClasses } from '../../client/timetable-classes.ts';
import type { TimetableClass } from '../../contract/timetable-classes.ts';
import { timetableTargetOptions } from '../../model/class-targets.ts';

export const ownClasses = ['timetable', 'own-classes'];

/** The classes that a course can belong to. Without an answer there are none to choose, and the timetable still works. */
export function useClassTargets() {
  const queries = useQueryClient();
  const { data: classes = [] } = useClasses();
  const { data: timetableClasses = [], refetch } = useLoad(ownClasses, listTimetableClasses);
  return {
    classes,
    timetableClasses,
    options: timetableTargetOptions(classes, timetableClasses),
    reload: refetch,
    /** A class just made or changed. */
    async keep(changed: TimetableClass): Promise<void> {
      await queries.cancelQueries({ queryKey: ownClasses });
      queries.setQueryData<TimetableClass[]>(ownClasses, (known = []) =>
        known.some(({ id }) => id === changed.id)
          ? known.map((one) => (one.id === changed.id ? changed : one))
          : [...known, changed],
      );
    },
  };
}
