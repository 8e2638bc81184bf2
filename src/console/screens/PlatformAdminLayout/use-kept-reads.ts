import { QueryObserver, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/**
 * Keeps what the page has read while it is hidden: without anybody who shows it, it would be thrown away, and with it
 * what she has typed or opened there.
 */
export function useKeptReads(isHidden: boolean) {
  const client = useQueryClient();
  useEffect(() => {
    if (!isHidden) return;
    const shown = client.getQueryCache().getAll();
    const stops = shown.map(({ options, queryKey }) =>
      new QueryObserver(client, { ...options, queryKey, enabled: false }).subscribe(() => {}),
    );
    return () => {
      for (const stop of stops) stop();
    };
  }, [client, isHidden]);
}
