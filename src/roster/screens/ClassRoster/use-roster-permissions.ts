/*
 * Reads the class context and turns its allowed actions into flags for the roster's controls.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { getClassSpaceContext } from '../../client/class-context.ts';
import type { ClassAction } from '../../contract/class-context.ts';
import { STILL_NEW_MS } from './still-new.ts';

export const permissionsRead = (classId: string | undefined, report?: (error: unknown) => void) =>
  queryOptions({
    queryKey: ['class-space-context', classId],
    // The cast relies on enabled below, which holds the query back without a classId. The report
    // callback isn't part of the key, so reads with and without it share one cache entry.
    queryFn: ({ signal }) => getClassSpaceContext(classId as string, signal, report),
    enabled: classId !== undefined,
    staleTime: STILL_NEW_MS,
  });

/** Guests see what a teacher could do; each of these asks them to sign in. */
export function useRosterPermissions(classId: string | undefined) {
  const load = useQuery(permissionsRead(classId));
  // False while loading and after a failed first read, so controls appear only once the right is
  // known.
  const may = (action: ClassAction) => load.data?.space.authorization.allowedActions.includes(action) ?? false;
  return {
    canEditClass: isGuestPreview() || may('SPACE_EDIT'),
    canDeleteClass: may('SPACE_ARCHIVE'),
    canManageMembers: isGuestPreview() || may('MEMBER_MANAGE'),
  };
}
