import { useEffect } from 'react';
import { useLatest } from '#core/use-latest.ts';

/** Coming back to a tab raises both events below; within this time they count as one return. */
const ONE_RETURN_MS = 1_000;

/** Tells when the teacher comes back to this page from another tab, window or app. */
export function useReturn(onReturn: () => void): void {
  const tell = useLatest(onReturn);
  useEffect(() => {
    let toldAt = 0;
    function onSign() {
      if (document.hidden || Date.now() - toldAt < ONE_RETURN_MS) return;
      toldAt = Date.now();
      tell();
    }
    window.addEventListener('focus', onSign);
    document.addEventListener('visibilitychange', onSign);
    return () => {
      window.removeEventListener('focus', onSign);
      document.removeEventListener('visibilitychange', onSign);
    };
  }, [tell]);
}
