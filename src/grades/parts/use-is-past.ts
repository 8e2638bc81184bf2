import { useEffect, useState } from 'react';

const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Whether the time has passed; it turns true at that very moment. */
export function useIsPast(time: string): boolean {
  const [, setLooks] = useState(0);
  const left = Date.parse(time) - Date.now();
  useEffect(() => {
    if (!(left > 0)) return;
    const timer = setTimeout(() => setLooks((count) => count + 1), Math.min(left + 1, LONGEST_TIMER_MS));
    return () => clearTimeout(timer);
  }, [left]);
  return left <= 0;
}
