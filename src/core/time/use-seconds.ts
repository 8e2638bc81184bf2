/*
 * Ticks once a second while `running` holds; when it turns false the timer stops and the last
 * moment stays.
 */
import { useEffect, useState } from 'react';

/** The present moment, anew each second. */
export function useSeconds(running = true): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    if (!running) return;
    const timer = setInterval(() => setNow(new Date()), 1000);
    return () => clearInterval(timer);
  }, [running]);
  return now;
}
