/** The same text for the same value, however its fields are ordered. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join()}]`;
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  const entries = Object.entries(value).filter(([, one]) => one !== undefined);
  const sorted = entries.sort(([a], [b]) => (a < b ? -1 : 1));
  return `{${sorted.map(([key, one]) => `${JSON.stringify(key)}:${canonicalJson(one)}`).join()}}`;
}

export const isSameValue = (a: unknown, b: unknown) => canonicalJson(a) === canonicalJson(b);

/**
 * A record as it is stored by now, with what was changed here since `before`, entry by entry. What other tabs and
 * computers have changed meanwhile stays. The items of a list are told apart by the field `id`, or by themselves.
 */
export function mergeChanges<Settings extends object>(
  before: Settings,
  now: Settings,
  stored: Settings,
  {
    id = 'id',
    whole = [],
  }: {
    id?: string /** Lists and objects that are replaced as a whole, not entry by entry. */;
    whole?: readonly string[];
  } = {},
): Settings {
  const entriesOf = (value: unknown): Map<string, unknown> =>
    Array.isArray(value)
      ? new Map(value.map((item) => [item?.[id] ?? canonicalJson(item), item]))
      : new Map(Object.entries(value ?? {}));

  const fields = (Object.keys(now) as (keyof Settings & string)[]).map((field) => {
    const value = now[field];
    if (isSameValue(before[field], value)) return [field, stored[field]];
    const hasEntries = [value, stored[field]].every((one) => typeof one === 'object' && one !== null);
    if (!hasEntries || whole.includes(field)) return [field, value];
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
    if (!isSameValue(before.get(key), value)) merged.set(key, value);
    else if (stored.has(key)) merged.set(key, stored.get(key)); // else it was deleted elsewhere
  }
  for (const [key, value] of stored) {
    if (!now.has(key) && !before.has(key)) merged.set(key, value);
  }
  return merged;
}
