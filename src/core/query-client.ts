import { QueryClient } from '@tanstack/react-query';

/**
 * The house's rules for loading: ask once, say what happened, keep nothing after the page is left. The
 * transport shows failures and drops answers of an older selection, so a load is never repeated unasked.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: { retry: false, refetchOnWindowFocus: false, refetchOnReconnect: false, staleTime: 0, gcTime: 0 },
    mutations: { retry: false },
  },
});
