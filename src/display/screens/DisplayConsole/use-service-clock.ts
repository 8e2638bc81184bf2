import { useEffect, useReducer } from 'react';
import { serviceNow } from '../../client/service-time.ts';

/** The service's time at each drawing, which comes every `everyMs` at the latest; null lets it rest. */
export function useServiceClock(everyMs: number | null): number {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (everyMs === null) return;
    const timer = setInterval(redraw, everyMs);
    // A hidden tab's timers hardly run.
    document.addEventListener('visibilitychange', redraw);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', redraw);
    };
  }, [everyMs]);
  return serviceNow();
}
