import { useSyncExternalStore } from 'react';

const SHANGHAI = 'Asia/Shanghai';
const CHECK_MS = 30_000;

function dayIn(timeZone: string): string {
  try {
    // The Swedish write a day as 2026-09-01.
    return new Intl.DateTimeFormat('sv-SE', { timeZone }).format();
  } catch {
    return dayIn(SHANGHAI); // not a time zone that this browser knows
  }
}

function subscribe(onCheck: () => void) {
  const timer = setInterval(onCheck, CHECK_MS);
  // A hidden tab's timers hardly run: on return it asks at once.
  document.addEventListener('visibilitychange', onCheck);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', onCheck);
  };
}

/** What day it is, as 2026-09-01. In a tab left open overnight it moves on. */
export function useToday(timeZone: string = SHANGHAI): string {
  return useSyncExternalStore(subscribe, () => dayIn(timeZone));
}
