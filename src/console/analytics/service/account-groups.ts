import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { isEmbedded } from '#service/database/engine.ts';
import { transaction } from '#service/database/transaction.ts';
import { keptAnswer } from '../../service/kept-answers.ts';

/** All accounts in groups, as conditions on `user_id`, and how many groups are asked for at once. */
export interface AccountGroups {
  accounts: SQL[];
  atOnce: number;
}

/** How many groups a server counts at once. */
const AT_ONCE = 5;

/**
 * What looks at everybody's steps does so group by group. The embedded engine serves one statement at a time: after 10,000
 * segments, others have their turn. A server counts a few large groups side by side.
 */
export const accountGroups = (db: Db) =>
  keptAnswer(db, 'account groups', async (): Promise<AccountGroups> => {
    const { rows: engines } = await db.execute<{ embedded: boolean }>(sql`select ${isEmbedded} as embedded`);
    const embedded = engines[0]?.embedded ?? false;
    const { rows } = await db.execute<{ last: number }>(sql`
      select distinct user_id as last from (
        select user_id, row_number() over (order by user_id) as n, count(*) over () as total
        from usage_segments tablesample system (${embedded ? 10 : 1}::real)
      ) sample where n < total and n % ${embedded ? sql`1000` : sql`ceil(total / ${AT_ONCE}::float8)::int`} = 0 order by 1`);
    const borders = rows.map(({ last }) => last);
    const accounts = [...borders, null].map((last, index) => {
      const before = borders[index - 1];
      const from = before === undefined ? sql`true` : sql`user_id > ${before}::int`;
      return last === null ? from : sql`${from} and user_id <= ${last}::int`;
    });
    return { accounts, atOnce: embedded ? 1 : AT_ONCE };
  });

export async function askGroups<Row>(
  db: Db,
  { accounts, atOnce }: AccountGroups,
  ask: (accounts: SQL) => SQL,
): Promise<Row[][]> {
  const answers: Row[][] = [];
  const open = accounts.entries();
  const askOn = async () => {
    for (const [index, group] of open) {
      answers[index] = await transaction(db, async (tx) => {
        // After some times the database would use one plan for all groups, which is much slower.
        await tx.execute(sql`set local plan_cache_mode = force_custom_plan`);
        return (await tx.execute(ask(group))).rows as Row[];
      });
    }
  };
  await Promise.all(Array.from({ length: atOnce }, askOn));
  return answers;
}

/** Rows of `key` and figures, added up over the groups: nobody is in two of them. */
export async function addUpGroups<Figure extends string>(
  db: Db,
  groups: AccountGroups,
  count: (accounts: SQL) => SQL,
): Promise<Map<string, Record<Figure, number>>> {
  const answers = await askGroups<{ key: string } & Record<Figure, number>>(db, groups, count);
  const sums = new Map<string, Record<string, number>>();
  for (const { key, ...figures } of answers.flat()) {
    const sum = sums.get(key) ?? {};
    for (const [name, figure] of Object.entries<number>(figures)) sum[name] = (sum[name] ?? 0) + figure;
    sums.set(key, sum);
  }
  return sums;
}
