import * as z from 'zod/mini';
import { localDateString } from '#core/kit/calendar-days.ts';
import { withCamelCaseNames } from '#core/request/answer-rows.ts';

// Single values of the rows that the grades service lists. What a page can do without is read with a default.

/** A row whose names travel as `full_name`. */
export const rowOf = <Shape extends z.core.$ZodLooseShape>(shape: Shape) =>
  z.pipe(z.transform(withCamelCaseNames), z.object(shape));

const read = <Value>(convert: (value: unknown) => Value) => z.pipe(z.optional(z.unknown()), z.transform(convert));

export const flag = read(Boolean);

/** Nothing and the empty text count as 0, as they do for the service; what is missing or no number as `fallback`. */
export const numberOr = (fallback: number) =>
  read((value) => {
    const number = Number(value);
    return Number.isFinite(number) ? number : fallback;
  });

export const numberOrNull = read((value) => {
  const number = value === null || value === '' ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : null;
});

/** A calendar day as it stands; of a time the day that it is here. Empty when it is neither. */
export const day = read((value) => {
  if (typeof value !== 'string') return '';
  if (/^\d{4}-\d{2}-\d{2}$/.test(value)) return value;
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? '' : localDateString(time);
});
