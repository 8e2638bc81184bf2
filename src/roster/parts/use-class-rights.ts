import { isDemoData } from '#core/guest/guest-preview.ts';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { getClassSpaceContext } from '../client/class-context.ts';
import type { ClassAction } from '../contract/class-context.ts';

/** In whose account a class lies, and what she may do there. A failure is silent: the service refuses what she may not. */
export const useClassContext = (classId: string) =>
  useLoad(
    ['class-space-context', classId],
    (signal) => getClassSpaceContext(classId, signal, () => {}),
    classId !== '' && !isDemoData(),
  );

/**
 * Whether she may do something in a class; undefined until that is known. A class that refuses her lets her do nothing;
 * when its answer can't be read, the service refuses the others.
 */
export function useClassRights(classId: string) {
  const { data, error, isLoading } = useClassContext(classId);
  const isRefused = describeServiceError(error, '').status === 403;
  return (action: ClassAction): boolean | undefined => {
    if (isLoading) return undefined;
    return !isRefused && (data?.space.authorization.allowedActions.includes(action) ?? true);
  };
}

/** Whether she leads the class. */
export const useLeadsClass = (classId: string) => useClassRights(classId)('MEMBER_MANAGE');

/** Whether she was invited to the class from another account: what its school has isn't that of the account selected. */
export function useIsVisited(classId: string): boolean {
  const accountId = useSelectedAccountId();
  const { data: context } = useClassContext(classId);
  return Boolean(context && accountId && context.workspace.id !== accountId);
}
