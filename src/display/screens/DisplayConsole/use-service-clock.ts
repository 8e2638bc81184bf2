import { useEffect, useState } from 'react';
import { serviceNow } from '../../client/service-time.ts';

/** The service's time, read anew every `everyMs`. */
export function useServiceClock(everyMs: number): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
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
