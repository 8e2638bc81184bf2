import { noteUnreachable, onServiceBack } from './connection.ts';
import {
  AccountContextChangedError,
  hasStatus,
  isAbortError,
  KelvoApiError,
  PreviewWriteBlockedError,
} from './errors.ts';
import { offerSignIn } from './session-over.ts';
import { LONGEST_SILENCE_MS, withTimeLimit } from './time-limit.ts';

/** Nobody has said no: no answer came, the session or the service was away, or this page may not write. */
export function isUndecided(error: unknown): boolean {
  if (error instanceof KelvoApiError) return error.status === null || hasStatus(error, 401, 408, 429, 502, 503, 504);
  return (
    error instanceof TypeError || // what fetch throws when the network fails
    error instanceof PreviewWriteBlockedError ||
    error instanceof AccountContextChangedError ||
    isAbortError(error)
  );
}

const serviceBack = () =>
  new Promise<void>((resolve) => {
    const stop = onServiceBack(() => {
      stop();
      resolve();
    });
    noteUnreachable();
  });

/**
 * Sends a write until the service has said yes or no: what broke off on the way may have been done. `send` names the same
 * `Idempotency-Key` each time. An answer alone may have been lost, so the second try follows at once, and each further one
 * once the service is back, or she has signed in again. `mayGoOn` is asked before each. `onSilence` is called when two have
 * failed, or the first was never answered.
 */
export async function untilAnswered<Answer>(
  send: (signal: AbortSignal) => Promise<Answer>,
  onSilence: () => void,
  mayGoOn: () => boolean,
): Promise<Answer> {
  const begunAt = Date.now();
  let isSilent = false;
  let hasOfferedSignIn = false;
  for (let tries = 1; ; tries += 1) {
    if (!mayGoOn()) throw new AccountContextChangedError();
    let isSignedOut = false;
    try {
      return await withTimeLimit(send, LONGEST_SILENCE_MS);
    } catch (error) {
      const isRefused = error instanceof KelvoApiError && !isUndecided(error);
      // What the page itself refuses at first was never sent.
      const isUnsent = tries === 1 && (error instanceof PreviewWriteBlockedError || !isUndecided(error));
      if (isRefused || isUnsent) throw error;
      isSignedOut = hasStatus(error, 401);
    }
    if (!isSilent && (tries > 1 || Date.now() - begunAt >= LONGEST_SILENCE_MS)) {
      isSilent = true;
      onSilence();
    }
    if (isSignedOut && !hasOfferedSignIn) {
      hasOfferedSignIn = true; // who has closed it is not asked with each try
      offerSignIn();
    }
    if (tries > 1) await serviceBack();
  }
}
