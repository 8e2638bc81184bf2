import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { isEmbedded } from '#service/database/engine.ts';
import { keptAnswer } from '../../service/kept-answers.ts';

/**
 * All accounts in groups of some 10,000 segments, as conditions on `user_id`. The embedded engine serves one statement at
 * a time: what looks at everybody's steps asks for each group by itself, and others have their turn in between. A server
 * has room for all at once.
 */
export const accountGroups = (db: Db) =>
  keptAnswer(db, 'account groups', async (): Promise<SQL[]> => {
    const { rows } = await db.execute<{ last: number }>(sql`
      select distinct user_id as last from (
        select user_id, row_number() over (order by user_id) as n from usage_segments tablesample system (10)
        where ${isEmbedded}
      ) sample where n % 1000 = 0 order by 1`);
    const borders = rows.map(({ last }) => last);
    return [...borders, null].map((last, index) => {
      const before = borders[index - 1];
      const from = before === undefined ? sql`true` : sql`user_id > ${before}::int`;
      return last === null ? from : sql`${from} and user_id <= ${last}::int`;
    });
  });

/** Rows of `key` and figures, counted of each group and added up: nobody is in two of them. */
export async function addUpGroups<Figure extends string>(
  db: Db,
  groups: readonly SQL[],
  count: (accounts: SQL) => SQL,
): Promise<Map<string, Record<Figure, number>>> {
  const sums = new Map<string, Record<string, number>>();
  for (const accounts of groups) {
    const { rows } = await db.execute<{ key: string } & Record<Figure, number>>(count(accounts));
    for (const { key, ...figures } of rows) {
      const sum = sums.get(key) ?? {};
      for (const [name, figure] of Object.entries<number>(figures)) sum[name] = (sum[name] ?? 0) + figure;
      sums.set(key, sum);
    }
  }
  return sums;
}
