import { useSearchParams } from 'react-router';
import { useClasses } from '#core/classes/use-classes.ts';
import { useLoad } from '#core/request/load.tsx';
import { hasChosenClass, useSelectedAccountId } from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { listCheckinContextClasses } from '../client/checkin-tasks.ts';
import type { CheckinClass } from '../contract/checkin.ts';

const NONE: CheckinClass[] = [];

/** The class of the page, and those whose tasks the user may see: only who has chosen none yet begins in one of them. */
export function useTaskClass() {
  const tasks = useLoad(['checkin', 'classes', useSelectedAccountId()], listCheckinContextClasses, !isDemoBuild);
  const classes = tasks.data ?? NONE;
  const [query] = useSearchParams();
  const { data: all = [] } = useClasses(query.get('classId'));
  const hasChosen = hasChosenClass(
    all.map(({ id }) => id),
    String(query),
  );
  const beginsAnywhere = hasChosen || classes.length === 0;
  const page = usePageClass(
    beginsAnywhere ? undefined : ({ id }) => classes.some((one) => one.id === id),
    !isDemoBuild && (hasChosen || !tasks.isPending),
  );
  const currentClass = classes.find(({ id }) => id === page.currentClass?.id);
  return {
    load: page.load.data ? tasks : page.load,
    classes,
    currentClass,
    /** The class of the page, where the user may not see its tasks. */
    closedClass: tasks.isSuccess && !currentClass ? page.currentClass : undefined,
    openClass: page.openClass,
  };
}
