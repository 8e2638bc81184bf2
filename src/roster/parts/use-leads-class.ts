import { isDemoData } from '#core/guest/guest-preview.ts';
import { useLoad } from '#core/request/load.tsx';
import { getClassSpaceContext } from '../client/class-context.ts';

/** In whose account a class lies, and what she may do there. A failure is silent: the service refuses what she may not. */
export const useClassContext = (classId: string) =>
  useLoad(
    ['class-space-context', classId],
    (signal) => getClassSpaceContext(classId, signal, () => {}),
    classId !== '' && !isDemoData(),
  );

/** Whether she leads the class; undefined until that is known. When it can't be read, the service refuses the others. */
export function useLeadsClass(classId: string): boolean | undefined {
  const rights = useClassContext(classId);
  if (rights.isLoading) return undefined;
  return rights.data?.space.authorization.allowedActions.includes('MEMBER_MANAGE') ?? true;
}
