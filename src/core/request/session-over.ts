import { useSyncExternalStore } from 'react';
import { hasUnsavedWork } from '#core/page/unsaved-work.ts';

/** How often the sign-in was found to be over while something on the page was unsaved. */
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

/**
 * The sign-in has ended. With something unsaved the page stays, and offers to sign in; false when nothing would be lost, or
 * nobody can ask.
 */
export function keepPageForSignIn(): boolean {
  if (!tell || !hasUnsavedWork()) return false;
  timesOver += 1;
  tell();
  return true;
}
