import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { hasStatus } from '#core/request/errors.ts';
import { withTimeLimit } from '#core/request/time-limit.ts';
import { listDisplayDevices, listViewerTokens } from '../../client/announcements-api.ts';
import { type ClassDisplays, NO_DISPLAYS, splitDisplays } from '../../model/class-displays.ts';

const POLL_MS = 15_000;

async function readClassDisplays(classId: string, signal: AbortSignal): Promise<ClassDisplays> {
  const [tokens, devices] = await Promise.all([
    listViewerTokens(classId, signal),
    listDisplayDevices(classId, false, signal),
  ]);
  return splitDisplays(classId, tokens, devices);
}

export const isRefusal = (error: unknown): boolean => hasStatus(error, 403);

/** The displays and links of a class, kept fresh while the page is seen. After a failure they stay as they were. */
export function useClassDisplays(classId: string | null) {
  const client = useQueryClient();
  const [isRefreshing, setRefreshing] = useState(false);
  const queryKey = ['class-displays', classId];
  const load = useQuery({
    queryKey,
    queryFn: ({ signal }) => withTimeLimit((limited) => readClassDisplays(classId ?? '', limited), POLL_MS, signal),
    enabled: classId !== null,
    // Whoever was refused is refused in 15 seconds, too.
    refetchInterval: ({ state }) => (isRefusal(state.error) ? false : POLL_MS),
    initialData: NO_DISPLAYS,
    initialDataUpdatedAt: 0,
  });

  return {
    ...load.data,
    error: load.error,
    /** Whether the lists say anything yet. */
    isRead: load.dataUpdatedAt > 0,
    /** Somebody waits for it: the poll goes unnoticed. */
    isLoading: isRefreshing || (classId !== null && !load.isFetched),
    async refresh() {
      setRefreshing(true);
      await load.refetch();
      setRefreshing(false);
    },
    /** What has just been done here. An older answer under way can't undo it. */
    async change(make: (displays: ClassDisplays) => ClassDisplays) {
      await client.cancelQueries({ queryKey });
      client.setQueryData<ClassDisplays>(queryKey, (displays) => make(displays ?? NO_DISPLAYS));
    },
  };
}
