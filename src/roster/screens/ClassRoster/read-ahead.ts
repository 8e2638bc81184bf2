import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { isDemoData } from '#core/guest/guest-preview.ts';
import { queryClient } from '#core/request/query-client.ts';
import { getSelectedClassId, pickClassContext } from '#core/request/request-context.ts';
import { readCockpitQuery } from '../../model/cockpit-query.ts';
import { overviewRead } from './cockpit/use-roster-overview.ts';
import { permissionsRead } from './use-roster-permissions.ts';

/** For whoever only passes the link: kept no longer than a press takes, and failures are the page's to tell. */
const aside = { gcTime: 3_000 };
const untold = () => {};

/** Asks for the class and what may be done in it, so that the page opens with its students. */
export function readAhead(address: URLSearchParams): void {
  if (isDemoData()) return;
  const asked = address.get('classId');
  const classIds = lastReadClasses(asked)?.map(({ id }) => id) ?? [];
  const classId = pickClassContext(classIds, asked, getSelectedClassId());
  if (!classId) return;
  void queryClient.prefetchQuery({ ...overviewRead(classId, readCockpitQuery(address), untold), ...aside });
  void queryClient.prefetchQuery({ ...permissionsRead(classId, untold), ...aside });
}
