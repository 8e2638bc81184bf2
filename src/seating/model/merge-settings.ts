import { canonicalJson } from './strategy-settings.ts';

const isSame = (a: unknown, b: unknown) => canonicalJson(a) === canonicalJson(b);

/** By their keys: items of a list by their ids, a pair by itself. */
function entriesOf(value: unknown): Map<string, unknown> {
  if (!Array.isArray(value)) return new Map(Object.entries(value ?? {}));
  return new Map(value.map((item) => [item?.id ?? canonicalJson(item), item]));
}

/** One thing each, though they consist of many. */
const WHOLE: ReadonlySet<string> = new Set(['layout', 'functionalRoomLayout', 'aisleAfterColumns']);

/**
 * The settings of a class as they are stored, in the account or in the browser, with what was changed on this page since
 * `before`, entry by entry. What other tabs and computers have changed meanwhile stays.
 */
export function mergeSettings<Settings extends object>(
  before: Settings,
  now: Settings,
  stored: Settings | undefined,
): Settings {
  if (!stored) return now;
  const fields = (Object.keys(now) as (keyof Settings & string)[]).map((field) => {
    const value = now[field];
    if (isSame(before[field], value)) return [field, stored[field]];
    if (typeof value !== 'object' || WHOLE.has(field)) return [field, value];
    const entries = mergeEntries(entriesOf(before[field]), entriesOf(value), entriesOf(stored[field]));
    return [field, Array.isArray(value) ? [...entries.values()] : Object.fromEntries(entries)];
  });
  return Object.fromEntries(fields) as Settings;
}

function mergeEntries(
  before: ReadonlyMap<string, unknown>,
  now: ReadonlyMap<string, unknown>,
  stored: ReadonlyMap<string, unknown>,
): Map<string, unknown> {
  const merged = new Map<string, unknown>();
  for (const [key, value] of now) {
    if (!isSame(before.get(key), value)) merged.set(key, value);
    else if (stored.has(key)) merged.set(key, stored.get(key)); // else it was deleted elsewhere
  }
  for (const [key, value] of stored) {
    if (!now.has(key) && !before.has(key)) merged.set(key, value);
  }
  return merged;
}
