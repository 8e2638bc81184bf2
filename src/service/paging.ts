import { z } from 'zod';

/** `?limit=&offset=`: numbers out of bounds are drawn to the nearest bound. */
export const limitAndOffset = (most: number, usual = most) =>
  z.object({ limit: bounded(1, most, usual), offset: bounded(0, 1_000_000, 0) });

function bounded(least: number, most: number, usual: number) {
  return z.coerce
    .number()
    .int()
    .catch(usual)
    .transform((value) => Math.min(Math.max(value, least), most));
}

/** An answer with `meta` beside its `data`, as `{ nextCursor }`. */
export class Listed {
  readonly data: unknown;
  readonly meta: Record<string, unknown>;

  constructor(data: unknown, meta: Record<string, unknown>) {
    this.data = data;
    this.meta = meta;
  }
}

/** `?limit=&cursor=`, as the lists of a school are read. */
export const limitAndCursor = (most: number) =>
  z.object({ limit: bounded(1, most, most), cursor: bounded(0, 1_000_000, 0) });

/** A page of all `rows`; `nextCursor` asks for the next one. */
export function pageOf(rows: unknown[], { limit, cursor }: { limit: number; cursor: number }) {
  const end = cursor + limit;
  return new Listed(rows.slice(cursor, end), { nextCursor: end < rows.length ? String(end) : null });
}

export type PageQuery = { limit: number; cursor: number };

/** The same for rows that were read from the cursor on, one more than the page holds. */
export const pageFrom = (rows: unknown[], { limit, cursor }: PageQuery) =>
  new Listed(rows.slice(0, limit), { nextCursor: rows.length > limit ? String(cursor + limit) : null });
