import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { BehaviorPath, BehaviorPathReport } from '../../contract/behavior.ts';
import { collectionStart, coverageOf } from '../collection.ts';
import { countPeople } from '../usage-days.ts';
import { segmentRows } from '../usage-segments.ts';
import { lastDays } from '../windows.ts';

export interface PathQuestion {
  days: number;
  depth: number;
  limit: number;
  entryEvent: string;
}

/** What people do one after the other. A single step is no path. With an entry event, each segment is read from there on. */
export const behaviorPaths = (db: Db, { days, depth, limit, entryEvent }: PathQuestion) =>
  keptAnswer(db, JSON.stringify(['paths', days, depth, limit, entryEvent]), async (): Promise<BehaviorPathReport> => {
    const window = lastDays(days);
    const { segments, steps } = await segmentRows(db, window);
    const first = entryEvent ? await firstOf(db, steps, entryEvent) : sql`1`;
    const followed = sql`(
      select user_id, steps[first : first + ${depth - 1}::int] as path, ${hashOf(depth)} as hash
      from (select user_id, steps, (${first})::int as first from ${segments} s) begun where cardinality(steps) > first
    )`;
    const { rows } = await db.execute<BehaviorPath & Record<string, unknown>>(sql`
      with known as materialized (select * from ${steps} steps),
      hashed as materialized (select user_id, hash from ${followed} followed),
      most as (select hash, count(*)::int as segments from hashed group by 1 order by 2 desc, 1 limit ${limit}),
      people as (
        select hash, count(*)::int as users
        from (select distinct hash, user_id from hashed where hash in (select hash from most)) followers group by 1
      )
      select hash::text as key, segments, users, (
        select json_agg(json_build_object('eventName', event_name, 'route', route) order by n)
        from unnest((select path from ${followed} followed where followed.hash = most.hash limit 1))
          with ordinality e (step, n) join known on id = step
      ) as nodes
      from most join people using (hash) order by segments desc, users desc, hash`);
    const startedAt = await collectionStart(db, 'usage_events');
    return {
      totalObservedUsers: await countPeople(db, window),
      paths: rows,
      coverage: coverageOf(startedAt, window.from),
      collectionStartedAt: startedAt?.toISOString() ?? null,
      generatedAt: window.to.toISOString(),
    };
  });

/** Tells paths apart much faster than their lists would: the numbers of steps are hashes themselves. */
const hashOf = (depth: number) =>
  sql.raw(Array.from({ length: depth }, (_, n) => `(coalesce(steps[first + ${n}], 0) << ${n * 7})`).join(' # '));

const MOST_LOOKED_AT = 8;

/** Where an event first stands in the steps of `s`; null: nowhere. Most often it is among the first ones. */
async function firstOf(db: Db, steps: SQL, eventName: string) {
  const { rows } = await db.execute<{ id: string }>(sql`
    select distinct id::text from ${steps} steps where event_name = ${eventName}`);
  const isMeant = (step: SQL) => sql`${step} = any(${sql.param(rows.map(({ id }) => id))}::bigint[])`;
  const places = Array.from({ length: MOST_LOOKED_AT }, (_, index) => sql.raw(String(index + 1)));
  return sql`case ${sql.join(
    places.map((place) => sql`when ${isMeant(sql`s.steps[${place}]`)} then ${place}`),
    sql` `,
  )}
    when cardinality(s.steps) > ${MOST_LOOKED_AT}::int
    then (select min(n) from unnest(s.steps) with ordinality e (id, n) where ${isMeant(sql`id`)}) end`;
}
