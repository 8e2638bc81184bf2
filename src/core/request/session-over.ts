import { useSyncExternalStore } from 'react';
import { hasUnsavedWork } from '#core/page/unsaved-work.ts';

/** How often the sign-in was found to be over on a page that stays. */
let timesOver = 0;
let tell: (() => void) | null = null;

function subscribe(listener: () => void) {
  tell = listener;
  return () => {
    tell = null;
  };
}

/** Above 0 the teacher is asked to sign in over the page; each increase asks once more. */
export const useTimesOver = (): number => useSyncExternalStore(subscribe, () => timesOver);

export function offerSignIn(): void {
  timesOver += 1;
  tell?.();
}

/**
 * The sign-in has ended. With something unsaved the page stays, and offers to sign in; false when nothing would be lost, or
 * nobody can ask.
 */
export function keepPageForSignIn(): boolean {
  if (!tell || !hasUnsavedWork()) return false;
  offerSignIn();
  return true;
}
