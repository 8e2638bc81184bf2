import { useClock } from './use-clock.ts';

const SHANGHAI = 'Asia/Shanghai';

function dayIn(timeZone: string): string {
  try {
    // The Swedish write a day as 2026-09-01.
    return new Intl.DateTimeFormat('sv-SE', { timeZone }).format();
  } catch {
    return dayIn('UTC'); // not a time zone that this browser knows
  }
}

/** What day it is, as 2026-09-01. In a tab left open overnight it moves on. */
export function useToday(timeZone: string = SHANGHAI): string {
  return useClock(() => dayIn(timeZone));
}
