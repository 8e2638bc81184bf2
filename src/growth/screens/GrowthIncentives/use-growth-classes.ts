import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { chooseClassContext, pickClassContext, useSelectedClassId } from '#core/request/request-context.ts';
import { useMayGivePoints } from '../../parts/use-may-give-points.ts';

const NO_CLASSES: ClassRecord[] = [];

/** The classes of the user with the one that the page shows, and whether she may give points at all. */
export function useGrowthClasses() {
  const rights = useMayGivePoints();
  const list = useClasses();
  const classes = list.data ?? NO_CLASSES;
  const selectedId = pickClassContext(
    classes.map(({ id }) => id),
    useSelectedClassId(),
    null,
  );
  const [query, setQuery] = useSearchParams();

  return {
    classes,
    currentClass: classes.find(({ id }) => id === selectedId),
    chooseClass(classId: string) {
      chooseClassContext(classId);
      // An address that names another class would bring that one back.
      if (!query.has('classId')) return;
      const rest = new URLSearchParams(query);
      rest.delete('classId');
      setQuery(rest, { replace: true });
    },
    canManagePoints: rights.data === true,
    isRead: !rights.isPending && !list.isPending,
    problem: rights.error ?? list.error,
    readAgain: () => void Promise.all([rights.refetch(), list.refetch()]),
  };
}
