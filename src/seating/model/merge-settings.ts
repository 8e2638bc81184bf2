import type { SeatingRuleMemory as SyncedRuleMemory } from '#shell/preferences/model/seating-rules.ts';
import { canonicalJson } from './strategy-settings.ts';

const isSame = (a: unknown, b: unknown) => canonicalJson(a) === canonicalJson(b);

/** By their keys: items of a list by their ids, a pair by itself. */
function entriesOf(value: unknown): Map<string, unknown> {
  if (!Array.isArray(value)) return new Map(Object.entries(value ?? {}));
  return new Map(value.map((item) => [item?.id ?? canonicalJson(item), item]));
}

/**
 * The settings of a class in the account with what was changed on this page since `before`, entry by entry. What other tabs
 * and computers have changed meanwhile stays.
 */
export function mergeSettings(
  before: SyncedRuleMemory,
  now: SyncedRuleMemory,
  stored: SyncedRuleMemory | undefined,
): SyncedRuleMemory {
  if (!stored) return now;
  const fields = (Object.keys(now) as (keyof SyncedRuleMemory)[]).map((field) => {
    const value = now[field];
    if (isSame(before[field], value)) return [field, stored[field]];
    if (typeof value !== 'object' || field === 'aisleAfterColumns') return [field, value];
    const entries = mergeEntries(entriesOf(before[field]), entriesOf(value), entriesOf(stored[field]));
    return [field, Array.isArray(value) ? [...entries.values()] : Object.fromEntries(entries)];
  });
  return Object.fromEntries(fields) as SyncedRuleMemory;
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
