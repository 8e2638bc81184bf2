import { useSyncExternalStore } from 'react';

const phone = typeof window === 'undefined' ? null : window.matchMedia('(width < 48rem)');

function subscribe(listener: () => void) {
  phone?.addEventListener('change', listener);
  return () => phone?.removeEventListener('change', listener);
}

/** For what is another thing on phones, as list rows for a table. What only looks different takes `max-md:`. */
export function usePhone(): boolean {
  return useSyncExternalStore(subscribe, () => phone?.matches ?? false);
}
