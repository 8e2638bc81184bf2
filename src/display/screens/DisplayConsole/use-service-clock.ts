import { useEffect, useState } from 'react';
import { serviceNow } from '../../client/service-time.ts';

/** The service's time, read anew every `everyMs`; null lets it stand. */
export function useServiceClock(everyMs: number | null): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (everyMs === null) return;
    const tick = () => setNow(serviceNow());
    tick();
    const timer = setInterval(tick, everyMs);
    // A hidden tab's timers hardly run.
    document.addEventListener('visibilitychange', tick);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', tick);
    };
  }, [everyMs]);
  return now;
}
