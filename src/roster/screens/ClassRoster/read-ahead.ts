import { lastReadClasses } from '#core/classes/workspace-classes.ts';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { readAhead as read } from '#core/request/query-client.ts';
import { getSelectedClassId, pickClassContext } from '#core/request/request-context.ts';
import { readCockpitQuery } from '../../model/cockpit-query.ts';
import { classContextRead } from '../../parts/use-class-rights.ts';
import { overviewRead } from './cockpit/use-roster-overview.ts';

/** Asks for the class and what may be done in it, so that the page opens with its students. */
export function readAhead(address: URLSearchParams): void {
  if (isGuestPreview()) return;
  const asked = address.get('classId');
  const classIds = lastReadClasses(asked)?.map(({ id }) => id) ?? [];
  const classId = pickClassContext(classIds, asked, getSelectedClassId());
  if (!classId) return;
  // Failures are the page's to tell.
  void read(overviewRead(classId, readCockpitQuery(address), () => {}));
  void read(classContextRead(classId));
}
