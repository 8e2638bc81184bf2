import { queryOptions, useQuery } from '@tanstack/react-query';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { hasStatus } from '#core/request/errors.ts';
import { STILL_NEW_MS } from '#core/request/query-client.ts';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { getClassSpaceContext } from '../client/class-context.ts';
import type { ClassAction } from '../contract/class-context.ts';

/**
 * The account of a class, and what the user may do there. A failure isn't shown: the service itself refuses what isn't
 * allowed.
 */
export const classContextRead = (classId: string) =>
  queryOptions({
    queryKey: ['class-space-context', classId],
    queryFn: ({ signal }) => getClassSpaceContext(classId, signal, () => {}),
    enabled: classId !== '' && !isGuestPreview(),
    staleTime: STILL_NEW_MS,
  });

export const useClassContext = (classId: string) => useQuery(classContextRead(classId));

/**
 * Whether the user may do something in a class; undefined until that is known. When the service refuses the class,
 * nothing is allowed; after any other failure everything is offered, and the service decides.
 */
export function useClassRights(classId: string) {
  const { data, error, isLoading } = useClassContext(classId);
  const isRefused = hasStatus(error, 403);
  return (action: ClassAction): boolean | undefined => {
    if (isLoading) return undefined;
    return !isRefused && (data?.space.authorization.allowedActions.includes(action) ?? true);
  };
}

/** Whether the user leads the class. */
export const useLeadsClass = (classId: string) => useClassRights(classId)('MEMBER_MANAGE');

/**
 * Whether the user was invited to the class from another account: what its school has isn't that of the account
 * selected.
 */
export function useIsVisited(classId: string): boolean {
  const accountId = useSelectedAccountId();
  const { data: context } = useClassContext(classId);
  return Boolean(context && accountId && context.workspace.id !== accountId);
}
