import * as z from 'zod/mini';
import { readNumber } from '#core/request/read-number.ts';

export const count = z.int().check(z.minimum(0));

/** Null for what is missing or no count; a count may come as text. */
export const optionalCount = (value: unknown): number | null =>
  value === '' || value === null ? null : (count.safeParse(readNumber(value)).data ?? null);

/** Reads a record whole or not at all: null for what doesn't fit. */
export const wholeOrNull =
  <Schema extends z.ZodMiniType>(schema: Schema) =>
  (value: unknown): z.output<Schema> | null =>
    schema.safeParse(value).data ?? null;

/** Keeps the records that can be read; null for what is no list. */
export const readList = <Row>(value: unknown, read: (value: unknown) => Row | null): Row[] | null =>
  Array.isArray(value) ? value.map(read).filter((row) => row !== null) : null;
