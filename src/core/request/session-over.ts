import { hasUnsavedWork } from '#core/page/unsaved-work.ts';

let askToSignIn: (() => void) | null = null;

/** The page shows here how to sign in again without leaving it. */
export function onSessionOver(ask: () => void): () => void {
  askToSignIn = ask;
  return () => {
    askToSignIn = null;
  };
}

/**
 * The sign-in has ended while something on the page is unsaved: it stays, and offers to sign in. False when nothing would be
 * lost, or nobody can ask.
 */
export function keepPageForSignIn(): boolean {
  if (!askToSignIn || !hasUnsavedWork()) return false;
  askToSignIn();
  return true;
}
