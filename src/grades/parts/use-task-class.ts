import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { useClassOfAddress } from '#roster/parts/use-page-class.ts';
import { listCheckinContextClasses } from '../client/checkin-tasks.ts';
import type { CheckinClass } from '../contract/checkin.ts';

const NONE: CheckinClass[] = [];

/** The class whose tasks are shown, of those where the user may see them. */
export function useTaskClass() {
  const { preview } = useSession();
  const load = useLoad(['checkin', 'classes', useSelectedAccountId()], listCheckinContextClasses, !preview);
  const classes = load.data ?? NONE;
  // Who has no such class keeps the one of the other pages.
  const { classId, openClass } = useClassOfAddress(classes.length > 0 ? classes.map(({ id }) => id) : undefined);
  return { load, classes, currentClass: classes.find(({ id }) => id === classId), openClass };
}
