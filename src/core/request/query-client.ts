import { type FetchQueryOptions, type Query, QueryClient, type QueryKey } from '@tanstack/react-query';
import { isRecord } from '#core/is-record.ts';
import { noteUnreachable, onServiceBack } from './connection.ts';
import { areFirstAnswersNew } from './first-answers.ts';
import { LONGEST_SILENCE_MS } from './time-limit.ts';

/**
 * The house's rules for loading: ask once, say what happened, keep nothing after the page is left. The
 * transport shows failures and drops answers of an older selection, so a load is repeated only when it failed and the
 * service is back.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      // A school's service may run in its own house: what the browser thinks of the internet says nothing about it.
      networkMode: 'always',
      retry: false,
      refetchOnWindowFocus: false,
      refetchOnReconnect: false,
      // What has come along with the page isn't asked for again while it is new. What a query only begins with was never read.
      staleTime: ({ state }) => (areFirstAnswersNew() && state.dataUpdatedAt > 0 ? Number.POSITIVE_INFINITY : 0),
      gcTime: 0,
    },
  },
});

/** A page that opens doesn't read again what was read this long ago, when the pointer reached the link to it. */
export const STILL_NEW_MS = 1_000;

/** Reads what a page is about to show. For whoever turns away it is kept no longer than a press takes. */
export const readAhead = <Data, Key extends QueryKey>(read: FetchQueryOptions<Data, Error, Data, Key>) =>
  queryClient.prefetchQuery({ ...read, gcTime: 3_000 });

/** Some reads don't fail, but give the reason in place of an answer; others were called off. */
const hasFailed = ({ state: { status, data, isInvalidated } }: Query) =>
  status === 'error' || isInvalidated || (isRecord(data) && data.kind === 'unavailable');

/** What the page shown could not read. */
function readFailedAgain(): void {
  void queryClient.refetchQueries({ type: 'active', predicate: hasFailed }, { cancelRefetch: false });
}

onServiceBack(readFailedAgain);

/**
 * Reads again, unasked, what the page shows of this. On a line that died without a word a few such reads would hold up
 * whatever is pressed after them: they are called off, and done once the service answers.
 */
export async function refreshShown(queryKey: QueryKey): Promise<void> {
  const late = {
    queryKey,
    predicate: ({ state }: Query) => state.fetchStatus === 'fetching' && state.data !== undefined,
  };
  const timer = setTimeout(() => {
    const waiting = queryClient.getQueryCache().findAll(late);
    if (waiting.length > 0) noteUnreachable();
    for (const query of waiting) void query.cancel({ revert: true }).then(() => query.invalidate());
  }, LONGEST_SILENCE_MS);
  await queryClient.refetchQueries({ queryKey, type: 'active' }, { cancelRefetch: false });
  clearTimeout(timer);
}
