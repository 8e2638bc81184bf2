import { type Query, QueryClient } from '@tanstack/react-query';
import { isRecord } from '#core/is-record.ts';
import { onServiceBack } from './connection.ts';

// A school's service may run in its own house: what the browser thinks of the internet says nothing about it.
const networkMode = 'always';

/**
 * The house's rules for loading: ask once, say what happened, keep nothing after the page is left. The
 * transport shows failures and drops answers of an older selection, so a load is repeated only when it failed and the
 * service is back.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      networkMode,
      retry: false,
      refetchOnWindowFocus: false,
      refetchOnReconnect: false,
      staleTime: 0,
      gcTime: 0,
    },
    mutations: { networkMode, retry: false },
  },
});

/** Some reads don't fail, but give the reason in place of an answer. */
const hasFailed = ({ state: { status, data } }: Query) =>
  status === 'error' || (isRecord(data) && data.kind === 'unavailable');

/** What the page shown could not read. */
export function readFailedAgain(): void {
  void queryClient.refetchQueries({ type: 'active', predicate: hasFailed }, { cancelRefetch: false });
}

onServiceBack(readFailedAgain);
