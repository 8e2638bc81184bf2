import { useEffect } from 'react';
import { useLatest } from '#core/use-latest.ts';
import { askSilently } from './data-client.ts';
import { LONGEST_SILENCE_MS, withTimeLimit } from './time-limit.ts';

const REFRESH_MS = 5_000;

/**
 * Asks every five seconds, and at once when the teacher comes back to the page, as long as it is wanted. One question at a
 * time; a failure is shown to nobody and the next question's affair. `isWanted` false calls off the one under way.
 */
export function useSilentRefresh(
  refresh: (signal: AbortSignal) => Promise<void>,
  isWanted: boolean,
  everyMs = REFRESH_MS,
): void {
  const ask = useLatest(refresh);
  useEffect(() => {
    if (!isWanted) return;
    const leaving = new AbortController();
    let isAsking = false;
    async function askOnce() {
      if (document.hidden || isAsking) return;
      isAsking = true;
      await withTimeLimit((signal) => ask(askSilently(signal)), LONGEST_SILENCE_MS, leaving.signal).catch(() => {});
      isAsking = false;
    }
    const timer = setInterval(askOnce, everyMs);
    window.addEventListener('focus', askOnce);
    document.addEventListener('visibilitychange', askOnce);
    return () => {
      leaving.abort();
      clearInterval(timer);
      window.removeEventListener('focus', askOnce);
      document.removeEventListener('visibilitychange', askOnce);
    };
  }, [isWanted, ask, everyMs]);
}
