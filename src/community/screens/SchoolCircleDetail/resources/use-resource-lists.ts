/*
 * Reads the published resources, the user's own and the moderation queue into one state object,
 * and appends further published pages on demand. Each reload aborts the reading before it, and the
 * AbortController in the ref marks which reading is current. loadMore borrows that controller's
 * signal, so a page asked for under an old search is dropped as soon as a reload begins.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { KelvoApiError, messageOf } from '#core/request/errors.ts';
import {
  getCircleResourceModeration,
  listCircleResources,
  listMyCircleResources,
} from '../../../client/circle-resources.ts';
import {
  type CircleResourceCategory,
  type CircleResourceModerationQueue,
  type CircleResourcePage,
  resourceLimits,
} from '../../../contract/circle-resources.ts';

interface Lists {
  isLoading: boolean;
  error: string;
  published?: CircleResourcePage;
  /** Items of the pages read so far: the next one begins there. */
  loadedCount: number;
  hasMore: boolean;
  own?: CircleResourcePage;
  /** Only a manager's; who may read it may moderate. */
  queue?: CircleResourceModerationQueue;
}

const NOT_OPEN = '资源共享正在准备中，试点开放后即可在这里上传和共享校内资料。';
/**
 * A full page is taken as a sign of more. If the total fills the last page exactly, one further
 * read comes back empty and then ends it.
 */
const mayHaveMore = ({ items }: CircleResourcePage) => items.length >= resourceLimits.page;

/** Everything that the library shows. It is read anew for each search, and after each change. */
export function useResourceLists(circleId: string, keyword: string, category: CircleResourceCategory | '') {
  const [lists, setLists] = useState<Lists>({ isLoading: true, error: '', loadedCount: 0, hasMore: false });
  // Kept in a ref because replacing it must neither cause a render nor give reload a new identity.
  const reading = useRef<AbortController>(undefined);

  const reload = useCallback(async () => {
    reading.current?.abort();
    reading.current = new AbortController();
    const { signal } = reading.current;
    /** What a later reading has overtaken is dropped: the list belongs to what is searched for. */
    const change = (values: Partial<Lists>) => {
      // This also drops the closing isLoading: false of an overtaken reading, which would
      // otherwise hide that a newer one is still running.
      if (!signal.aborted) setLists((present) => ({ ...present, ...values }));
    };
    // The queue is taken away at once, since the right to see it is asked for anew; published and
    // own items stay until they are replaced.
    change({ isLoading: true, queue: undefined });
    try {
      // If either request fails, neither result is stored and the catch below sets the error.
      const [published, own] = await Promise.all([
        listCircleResources(circleId, { keyword, category }, signal),
        listMyCircleResources(circleId, signal),
      ]);
      const loadedCount = published.items.length;
      // Stored before the queue is asked for, though isLoading stays true until that answer is in
      // too.
      change({ published, own, loadedCount, hasMore: mayHaveMore(published), error: '' });
      // Refused to whoever may not moderate.
      change({ queue: await getCircleResourceModeration(circleId, signal).catch(() => undefined) });
    } catch (error) {
      const isNotOpen = error instanceof KelvoApiError && error.code === 'FEATURE_DISABLED';
      change({ error: isNotOpen ? NOT_OPEN : messageOf(error, '资源加载失败') });
    }
    change({ isLoading: false });
  }, [circleId, keyword, category]);

  // reload gets a new identity when the circle, keyword or category changes, which runs this
  // again. The cleanup aborts the reading on such a change and on unmount.
  useEffect(() => {
    void reload();
    return () => reading.current?.abort();
  }, [reload]);

  async function loadMore() {
    const signal = reading.current?.signal;
    const next = await listCircleResources(circleId, { keyword, category, offset: lists.loadedCount }, signal).catch(
      (error) => {
        // An aborted request ends quietly with undefined; a real failure goes on to the caller.
        if (!signal?.aborted) throw error;
      },
    );
    if (!next || signal?.aborted) return;
    // Items may repeat when the list shifts between reads. With A, B, C shown and a new one put in
    // front, the page at offset 3 starts with C again, which the filter drops. loadedCount still
    // adds the full length of the page, repeats included, because it is an offset into the
    // server's list and not the number shown.
    setLists((present) => {
      const shown = present.published?.items ?? [];
      const items = next.items.filter(({ id }) => shown.every((resource) => resource.id !== id));
      return {
        ...present,
        published: { items: [...shown, ...items], quota: next.quota },
        loadedCount: present.loadedCount + next.items.length,
        hasMore: mayHaveMore(next),
      };
    });
  }

  return { ...lists, reload, loadMore };
}

export type ResourceLists = ReturnType<typeof useResourceLists>;
