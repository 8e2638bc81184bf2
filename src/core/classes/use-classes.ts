import { useQuery } from '@tanstack/react-query';
import { KelvoApiError } from '#core/request/errors.ts';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import { type ClassRecord, lastReadClasses, listWorkspaceClasses } from './workspace-classes.ts';

export async function readClasses(signal?: AbortSignal): Promise<ClassRecord[]> {
  const result = await listWorkspaceClasses(signal);
  if (result.kind === 'ready') return result.classes;
  throw new KelvoApiError(result, result.httpStatus ?? null);
}

/**
 * All classes that the user reaches: at once as they were last read, unless the one asked for is missing there. Whoever
 * decides by the list waits until it is no longer `isPlaceholderData`.
 */
export function useClasses(askedId: string | null = null, enabled = true) {
  const accountId = useSelectedAccountId();
  return useQuery({
    queryKey: ['workspace-classes', accountId],
    queryFn: ({ signal }) => readClasses(signal),
    placeholderData: () => lastReadClasses(askedId),
    enabled,
  });
}
