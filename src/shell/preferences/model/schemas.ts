import * as z from 'zod/mini';

/** Anything but a text with something in it counts as null. */
export const textOrNull = (check: z.core.$ZodCheck<string>) =>
  z.pipe(
    z.pipe(
      z.optional(z.unknown()),
      z.transform((value) => (typeof value === 'string' && value.trim()) || null),
    ),
    z.nullable(z.string().check(check)),
  );

/** Set only when it is exactly true. */
export const flag = z.catch(z.boolean(), false);

export const number = (smallest: number, largest: number) =>
  z.pipe(z.transform(Number), z.number().check(z.minimum(smallest), z.maximum(largest)));

export const wholeNumber = (smallest: number, largest: number) =>
  z.pipe(z.transform(Number), z.int().check(z.minimum(smallest), z.maximum(largest)));

/** No two alike; with a field, no two records with the same one. */
export const distinct = <Item>(field?: keyof Item) =>
  z.refine<Item[]>((list) => new Set<unknown>(field ? list.map((item) => item[field]) : list).size === list.length);
