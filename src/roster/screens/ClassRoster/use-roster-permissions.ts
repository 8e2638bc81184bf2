import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { useLoad } from '#core/request/load.tsx';
import { getClassSpaceContext } from '../../client/class-context.ts';
import type { ClassAction } from '../../contract/class-context.ts';

/** Guests see what a teacher could do; each of these asks them to sign in. */
export function useRosterPermissions(classId: string | undefined) {
  const load = useLoad(
    ['class-space-context', classId],
    (signal) => getClassSpaceContext(classId as string, signal),
    classId !== undefined,
  );
  const may = (action: ClassAction) => load.data?.space.authorization.allowedActions.includes(action) ?? false;
  return {
    canEditClass: isGuestPreview() || may('SPACE_EDIT'),
    canDeleteClass: may('SPACE_ARCHIVE'),
    canManageMembers: isGuestPreview() || may('MEMBER_MANAGE'),
  };
}
