import { isRecord } from '#core/is-record.ts';
import type { PreferenceKey } from './model/preference-keys.ts';

// Notes about saves that the service did not take. They hold marks of values, not the values.

const unsent = (owner: string, key: PreferenceKey) => `kelvo.preference-unsent.v1.${owner}.${key}`;
const refused = (owner: string, key: PreferenceKey) => `kelvo.preference-refused.v1.${owner}.${key}`;

function readNote(name: string): string | null {
  try {
    return window.localStorage.getItem(name);
  } catch {
    return null;
  }
}

function writeNote(name: string, mark: string): void {
  try {
    window.localStorage.setItem(name, mark);
  } catch {
    // Then the browser has not kept the value either.
  }
}

/** What the service holds. */
export interface Held {
  value: unknown;
  /** Undefined when it could not be asked. */
  version?: number;
}

const versionMark = (version: number) => `v${version}`;

export const hasUnsent = (owner: string, key: PreferenceKey): boolean => readNote(unsent(owner, key)) !== null;

/**
 * Whether the browser's copy was made from what the service holds, and may replace it. The version tells: the same value
 * may be a newer choice, made elsewhere.
 */
export function isUnsentNewer(owner: string, key: PreferenceKey, { value, version }: Held): boolean {
  const marks = readNote(unsent(owner, key))?.split(' ') ?? [];
  return marks.includes(markOf(value)) || (version !== undefined && marks.includes(versionMark(version)));
}

/**
 * `from` is what the value was made from, as far as this page knows. Where the browser's `copy` is another, a second tab has
 * saved it since. The value is noted, too: the service may have it, and only the answer was lost.
 */
export function noteUnsent(owner: string, key: PreferenceKey, value: unknown, from: Held, copy: unknown): void {
  const before = readNote(unsent(owner, key))?.split(' ');
  const made = markOf(from.value);
  const origin = [from.version === undefined ? made : versionMark(from.version)];
  if (markOf(copy) !== made) origin.push(markOf(copy));
  writeNote(unsent(owner, key), [...new Set([...(before ?? origin), markOf(value)])].join(' '));
}

export function forgetUnsent(owner: string, key: PreferenceKey): void {
  try {
    window.localStorage.removeItem(unsent(owner, key));
  } catch {
    // Nothing is noted where nothing can be stored.
  }
}

/** Whether the service has refused this very value: sent again, it would be refused again. */
export const wasRefused = (owner: string, key: PreferenceKey, value: unknown): boolean =>
  readNote(refused(owner, key)) === markOf(value);

export function noteRefused(owner: string, key: PreferenceKey, value: unknown): void {
  writeNote(refused(owner, key), markOf(value));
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
