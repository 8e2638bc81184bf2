import { useSyncExternalStore } from 'react';

const query = (media: string) => (typeof window === 'undefined' ? null : window.matchMedia(media));
const phone = query('(width < 48rem)');
const paper = query('print');

let isPhone = phone?.matches ?? false;
// Printing changes the width, too. A page that changed to its phone layout then would be printed half drawn.
phone?.addEventListener('change', () => {
  if (!paper?.matches) isPhone = phone.matches;
});

function subscribe(listener: () => void) {
  phone?.addEventListener('change', listener);
  return () => phone?.removeEventListener('change', listener);
}

/** For what is another thing on phones, as list rows for a table. What only looks different takes `max-md:`. */
export function usePhone(): boolean {
  return useSyncExternalStore(subscribe, () => isPhone);
}
