import { useSyncExternalStore } from 'react';

function subscribe(onChange: () => void) {
  document.addEventListener('visibilitychange', onChange);
  return () => document.removeEventListener('visibilitychange', onChange);
}

/** False while the page lies behind another tab or its window is minimised. */
export const usePageSeen = (): boolean => useSyncExternalStore(subscribe, () => !document.hidden);
