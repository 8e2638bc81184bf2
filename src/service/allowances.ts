import { eq, lt, sql } from 'drizzle-orm';
import { integer, pgTable, text } from 'drizzle-orm/pg-core';
import { instant } from './columns.ts';
import type { Db } from './database/db.ts';

/**
 * What may happen only so often. The database keeps the counts: neither a restart nor any number of other names makes
 * it forget one.
 */
const allowances = pgTable('allowances', {
  name: text('name').primaryKey(),
  taken: integer('taken').notNull(),
  until: instant('until').notNull(),
});

export interface Allowance {
  /** Whose it is and for what, as `password 13800000001 203.0.113.7`. */
  name: string;
  most: number;
  minutes: number;
}

/** Takes one of an allowance. When none is left, answers after how many minutes there will be. */
export async function take(db: Db, { name, most, minutes }: Allowance): Promise<number | null> {
  const isOver = sql`${allowances.until} <= now()`;
  const until = sql`now() + make_interval(mins => ${minutes})`;
  const [{ taken, minutesLeft } = { taken: 1, minutesLeft: 0 }] = await db
    .insert(allowances)
    .values({ name, taken: 1, until })
    .onConflictDoUpdate({
      target: allowances.name,
      set: {
        // What is refused uses nothing up.
        taken: sql`case when ${isOver} then 1 else least(${allowances.taken}, ${most}) + 1 end`,
        until: sql`case when ${isOver} then ${until} else ${allowances.until} end`,
      },
    })
    .returning({
      taken: allowances.taken,
      minutesLeft: sql`ceil(extract(epoch from ${allowances.until} - now()) / 60)`.mapWith(Number),
    });
  return taken > most ? minutesLeft : null;
}

/** For what turned out to be no misuse. */
export async function giveBack(db: Db, name: string) {
  await db
    .update(allowances)
    .set({ taken: sql`greatest(${allowances.taken} - 1, 0)` })
    .where(eq(allowances.name, name));
}

export async function renew(db: Db, name: string) {
  await db.delete(allowances).where(eq(allowances.name, name));
}

export async function forgetAllowances(db: Db) {
  await db.delete(allowances).where(lt(allowances.until, new Date()));
}
