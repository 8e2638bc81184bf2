import { sql } from 'drizzle-orm';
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
    const first = entryEvent
      ? sql`(select min(n) from unnest(s.steps) with ordinality e (id, n) where id in (select id from entries))`
      : sql`1`;
    const { rows } = await db.execute<BehaviorPath & Record<string, unknown>>(sql`
      with known as materialized (select * from ${steps} steps),
      entries as materialized (select id from known where event_name = ${entryEvent}),
      begun as (select user_id, steps, (${first})::int as first from ${segments} s),
      followed as (
        select user_id, steps[first : first + ${depth - 1}::int] as path from begun where cardinality(steps) > first
      ), hashed as materialized (select user_id, path, hash_array_extended(path, 0) as hash from followed),
      most as (
        select hash, count(*)::int as segments, min(path) as path
        from hashed group by 1 order by 2 desc, 3 limit ${limit}
      ), people as (
        select hash, count(*)::int as users
        from (select distinct hash, user_id from hashed where hash in (select hash from most)) followers group by 1
      )
      select hash::text as key, segments, users, (
        select json_agg(json_build_object('eventName', event_name, 'route', route) order by n)
        from unnest(path) with ordinality e (step, n) join known on id = step
      ) as nodes
      from most join people using (hash) order by segments desc, users desc, path`);
    const startedAt = await collectionStart(db, 'usage_events');
    return {
      totalObservedUsers: await countPeople(db, window),
      paths: rows,
      coverage: coverageOf(startedAt, window.from),
      collectionStartedAt: startedAt?.toISOString() ?? null,
      generatedAt: window.to.toISOString(),
    };
  });
