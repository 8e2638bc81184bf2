import { QueryClient } from '@tanstack/react-query';

// A school's service may run in its own house: what the browser thinks of the internet says nothing about it.
const networkMode = 'always';

/**
 * The house's rules for loading: ask once, say what happened, keep nothing after the page is left. The
 * transport shows failures and drops answers of an older selection, so a load is never repeated unasked.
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
