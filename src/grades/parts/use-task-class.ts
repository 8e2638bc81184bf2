import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { usePageClass } from '#roster/parts/use-page-class.ts';
import { listCheckinContextClasses } from '../client/checkin-tasks.ts';
import type { CheckinClass } from '../contract/checkin.ts';

const NONE: CheckinClass[] = [];

/** The class of the page, if the user may see its tasks. No other is shown instead: her next roll would be called there. */
export function useTaskClass() {
  const { preview } = useSession();
  const tasks = useLoad(['checkin', 'classes', useSelectedAccountId()], listCheckinContextClasses, !preview);
  const { load: pageLoad, currentClass: pageClass, openClass } = usePageClass();
  const load = pageLoad.data ? tasks : pageLoad;
  const classes = tasks.data ?? NONE;
  const currentClass = classes.find(({ id }) => id === pageClass?.id);
  return { load, classes, pageClass, currentClass, isClosed: load.isSuccess && !currentClass, openClass };
}
