import { useSyncExternalStore } from 'react';

const CHECK_MS = 30_000;

function subscribe(onCheck: () => void) {
  const timer = setInterval(onCheck, CHECK_MS);
  // A hidden tab's timers hardly run: on return it asks at once.
  document.addEventListener('visibilitychange', onCheck);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', onCheck);
  };
}

/** What `read` says of the present moment. It is asked every half minute, and only another answer draws anew. */
export function useClock<Answer extends string | number | null>(read: (now: Date) => Answer): Answer {
  return useSyncExternalStore(subscribe, () => read(new Date()));
}
