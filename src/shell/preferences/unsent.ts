import { isRecord } from '#core/is-record.ts';
import type { PreferenceKey } from './model/preference-keys.ts';

/**
 * Saves that the service did not take. Each note holds a mark of the value that the service had before: while it
 * still has that one, the browser's copy is newer and may be sent.
 */
const noteName = (owner: string, key: PreferenceKey) => `kelvo.preference-unsent.v1.${owner}.${key}`;

export function readUnsentNote(owner: string, key: PreferenceKey): string | null {
  try {
    return window.localStorage.getItem(noteName(owner, key));
  } catch {
    return null;
  }
}

/** The first of several unsent saves counts: the service still has the value from before it. */
export function noteUnsent(owner: string, key: PreferenceKey, valueBefore: unknown): void {
  if (readUnsentNote(owner, key) !== null) return;
  try {
    window.localStorage.setItem(noteName(owner, key), markOf(valueBefore));
  } catch {
    // Then the browser has not kept the value either.
  }
}

export function forgetUnsent(owner: string, key: PreferenceKey): void {
  try {
    window.localStorage.removeItem(noteName(owner, key));
  } catch {
    // Nothing is noted where nothing can be stored.
  }
}

/** Equal values have equal marks, in whatever order their fields come. Short, for values may run to megabytes. */
export function markOf(value: unknown): string {
  if (value === undefined) return 'none';
  const text = JSON.stringify(value, (_, part) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort()) : part,
  );
  let [high, low] = [0xdeadbeef, 0x41c6ce57];
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    high = Math.imul(high ^ code, 2654435761);
    low = Math.imul(low ^ code, 1597334677);
  }
  return `${text.length}-${(high >>> 0).toString(36)}-${(low >>> 0).toString(36)}`;
}
