/*
 * Reads the users of a filter in pages and returns the list so far with a function for the next
 * page. A changed filter aborts the running read and starts over, and the stored list carries the
 * key of its filter, so that a stale one can be told apart.
 */
import { useEffect, useRef, useState } from 'react';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { listLocationUsers } from '../../../../client/platform-api.ts';
import type { LocationFilter, LocationUserPage, LocationUserRow } from '../../../contract/locations.ts';

const PAGE = 50;

export interface LocationUserList {
  kind: 'loading' | 'ready' | 'more' | 'error';
  rows: readonly LocationUserRow[];
  /** The last one. */
  page: LocationUserPage | null;
  message: string;
}

const LOADING: LocationUserList = { kind: 'loading', rows: [], page: null, message: '' };

/** The teachers whom a filter finds, page by page. Nothing of another filter is ever shown. */
export function useLocationUsers(filter: LocationFilter) {
  // Built from values, so an equal filter in a new object does not start another read.
  const key = JSON.stringify([filter.province, filter.city, filter.region]);
  const [latest, setLatest] = useState({ key, list: LOADING });
  const request = useRef(new AbortController());
  // The first render after a change comes before the effect has run, so the state still holds the
  // old key; this shows loading instead.
  const list = latest.key === key ? latest.list : LOADING;

  async function read(before: LocationUserList, { signal }: AbortController) {
    const { page, rows } = before;
    const keep = (next: LocationUserList) => signal.aborted || setLatest({ key, list: next });
    try {
      // A last page with offset 50 and 50 users makes the next one start at 100.
      const offset = page ? page.offset + page.users.length : 0;
      const next = await listLocationUsers(page?.limit ?? PAGE, offset, filter, signal);
      keep({ kind: 'ready', rows: [...rows, ...next.users], page: next, message: '' });
    } catch (error) {
      if (!isAbortError(error)) keep({ ...before, kind: 'error', message: messageOf(error, '用户列表暂时无法读取') });
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says all that the filter does
  useEffect(() => {
    const own = new AbortController();
    request.current = own;
    setLatest({ key, list: LOADING });
    void read(LOADING, own);
    return () => own.abort();
  }, [key]);

  function loadMore() {
    // Lets a second press during 'more' pass without a duplicate request.
    if (list.kind !== 'ready' || !list.page?.hasMore) return;
    setLatest({ key, list: { ...list, kind: 'more' } });
    // Shares the effect's controller, so a new filter also cancels this page.
    void read(list, request.current);
  }
  return { list, loadMore };
}
