import * as z from 'zod/mini';
import { localDateString } from '#core/kit/calendar-days.ts';
import { readCount, readNumber } from './read-number.ts';
import { textOf } from './text-of.ts';

// Single values of the rows that a service sends. What a page can do without is read with a default.

export const fieldBy = <Value>(convert: (value: unknown) => Value) =>
  z.pipe(z.optional(z.unknown()), z.transform(convert));

export const textOr = (otherwise: string) => z.catch(z.string(), otherwise);
export const textOrEmpty = textOr('');
/** What a row can't do without. */
export const filledText = z.string().check(z.minLength(1));
export const textOrNull = z.catch(z.nullable(z.string()), null);

export const filledTextOrNull = fieldBy((value) => textOf(value) || null);

/** One of these words, in letters of either case. */
export const wordOf = <const Words extends readonly string[]>(words: Words) =>
  z.pipe(
    fieldBy((value) => textOf(value).toUpperCase()),
    z.enum(words),
  );

export const flag = fieldBy(Boolean);
/** For what counts only when it is true itself. */
export const trueOrFalse = z.catch(z.boolean(), false);

/** Nothing and the empty text count as 0, as they do for the service; what is missing or no number as `otherwise`. */
export const numberOr = (otherwise: number) => fieldBy((value) => readNumber(value) ?? otherwise);

export const numberOrNull = fieldBy((value) => (value === null || value === '' ? null : (readNumber(value) ?? null)));

/** A whole number from 0. */
export const countOr0 = fieldBy(readCount);

/** Text that holds one counts, too. */
export const wholeVersion = z
  .pipe(z.unknown(), z.transform(Number))
  .check(z.refine((version) => Number.isInteger(version) && version >= 1));

/** YYYY-MM-DD, whatever time comes after it. */
export const dayOf = z.pipe(
  z.string(),
  z.transform((text) => text.slice(0, 10)),
);

/** A calendar day as it stands; of a time the day that it is here. Empty when it is neither. */
export const localDay = fieldBy((value) => {
  if (typeof value !== 'string') return '';
  if (/^\d{4}-\d{2}-\d{2}$/.test(value)) return value;
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? '' : localDateString(time);
});
