import { QueryClient } from '@tanstack/react-query';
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

/** What the page shown could not read. */
export function readFailedAgain(): void {
  const hasFailed = ({ state }: { state: { status: string } }) => state.status === 'error';
  void queryClient.refetchQueries({ type: 'active', predicate: hasFailed }, { cancelRefetch: false });
}

onServiceBack(readFailedAgain);
