import * as z from 'zod/mini';

// Single values of records that are read strictly. Numbers may come as text.

export const number = z.union([z.number(), z.pipe(z.string().check(z.regex(/^-?\d+(\.\d+)?$/)), z.transform(Number))]);
export const whole = (least: number, most = Number.MAX_SAFE_INTEGER) =>
  z.pipe(number, z.int().check(z.minimum(least), z.maximum(most)));
export const time = z.string().check(z.refine((text) => !Number.isNaN(Date.parse(text))));

export const isWithoutRepeats = (values: readonly unknown[]) => new Set(values).size === values.length;
