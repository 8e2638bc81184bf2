export const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

/** Null for what is missing or no count; a count may come as text. */
export function optionalCount(value: unknown): number | null {
  if (value === undefined || value === null || value === '') return null;
  const count = Number(value);
  return isCount(count) ? count : null;
}

/** The member of a list of words that was sent, in letters of either case. */
export const wordOf = <Word extends string>(words: readonly Word[], value: unknown): Word | undefined =>
  words.find((word) => typeof value === 'string' && word === value.toUpperCase());

/** Keeps the records that can be read; null for what is no list. */
export const readList = <Row>(value: unknown, read: (value: unknown) => Row | null): Row[] | null =>
  Array.isArray(value) ? value.map(read).filter((row) => row !== null) : null;
