/** Numbers may travel as text; nothing and the empty text count as 0. Undefined for what is missing or no number. */
export function readNumber(value: unknown): number | undefined {
  const number = typeof value === 'object' && value !== null ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : undefined;
}

/** A whole number from 0, which is also what anything else reads as. */
export function readCount(value: unknown): number {
  const number = readNumber(value) ?? 0;
  return Number.isSafeInteger(number) && number >= 0 ? number : 0;
}
