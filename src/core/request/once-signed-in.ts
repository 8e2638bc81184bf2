import { isRecord } from '#core/is-record.ts';
import { onServiceBack } from './connection.ts';

/** What the page says of a write that failed because the sign-in had ended is to go once she has signed in over it. */
export function onceSignedIn(failure: unknown, forget: () => void): void {
  if (!isRecord(failure) || (failure.httpStatus ?? failure.status) !== 401) return;
  const stop = onServiceBack(() => {
    stop();
    forget();
  });
}
