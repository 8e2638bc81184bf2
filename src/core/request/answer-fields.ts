import * as z from 'zod/mini';

export const textOrEmpty = z.catch(z.string(), '');
export const textOrNull = z.catch(z.nullable(z.string()), null);

const asNumber = z.pipe(z.unknown(), z.transform(Number));
const finite = asNumber.check(z.refine(Number.isFinite));

/** What is no number becomes `otherwise`. */
export const numberOr = (otherwise: number) => z.catch(finite, otherwise);

/** Text that holds one counts, too. */
export const wholeVersion = asNumber.check(z.refine((version) => Number.isInteger(version) && version >= 1));

/** YYYY-MM-DD, whatever time comes after it. */
export const dayOf = z.pipe(
  z.string(),
  z.transform((text) => text.slice(0, 10)),
);
