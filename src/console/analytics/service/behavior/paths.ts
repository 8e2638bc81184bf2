import { type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import type { BehaviorPath, BehaviorPathNode, BehaviorPathReport } from '../../contract/behavior.ts';
import { type AccountGroups, accountGroups, addUpGroups } from '../account-groups.ts';
import { collectionStart, coverageOf } from '../collection.ts';
import type { Span } from '../stored-days.ts';
import { countPeople, deletedUsers } from '../usage-days.ts';
import { segmentRows } from '../usage-segments.ts';
import { lastDays } from '../windows.ts';

export interface PathQuestion {
  days: number;
  depth: number;
  limit: number;
  entryEvent: string;
}

/** What people do one after the other. A single step is no path. With an entry event, each segment is read from there on. */
export const behaviorPaths = (db: Db, question: PathQuestion) =>
  keptAnswer(db, `paths ${JSON.stringify(question)}`, async (): Promise<BehaviorPathReport> => {
    const window = lastDays(question.days);
    const startedAt = await collectionStart(db, 'usage_events');
    return {
      totalObservedUsers: await countPeople(db, window),
      paths: await mostFollowed(db, window, question, await accountGroups(db)),
      coverage: coverageOf(startedAt, window.from),
      collectionStartedAt: startedAt?.toISOString() ?? null,
      generatedAt: window.to.toISOString(),
    };
  });

/** Of a million segments, what comes behind these was followed by hardly anybody. */
const MOST_OF_A_GROUP = 20_000;

export async function mostFollowed(
  db: Db,
  window: Span,
  { depth, limit, entryEvent }: PathQuestion,
  groups: AccountGroups,
): Promise<BehaviorPath[]> {
  const { segments, steps } = await segmentRows(db, window);
  const first = entryEvent ? await firstOf(db, steps, entryEvent) : sql`1`;
  // Without it, the database would look for the event wherever its place is named.
  const once = entryEvent ? sql`offset 0` : sql``;
  // A hash tells paths apart much faster than their lists would.
  const followed = await addUpGroups<'segments' | 'users'>(
    db,
    groups,
    (accounts) => sql`
      select array_to_string(min(path), ' ') as key, count(*)::int as segments, count(distinct user_id)::int as users
      from (
        select user_id, steps[first : first + ${depth - 1}::int] as path
        from (select user_id, steps, (${first})::int as first from ${segments} s
          where ${accounts} and user_id not in ${deletedUsers} ${once}) begun
        where cardinality(steps) > first
      ) followed
      group by hash_array_extended(path, 0)
      order by 2 desc, 3 desc, 1 limit ${MOST_OF_A_GROUP}`,
  );
  const most = [...followed]
    .sort(([, one], [, other]) => other.segments - one.segments || other.users - one.users)
    .slice(0, limit)
    .map(([key, figures]) => ({ key, ids: key.split(' '), ...figures }));
  const { rows } = await db.execute<{ id: string; eventName: string; route: string }>(sql`
    select id, event_name as "eventName", route from ${steps} steps
    where id = any(${sql.param([...new Set(most.flatMap(({ ids }) => ids))])}::bigint[])`);
  const nodes = new Map<string, BehaviorPathNode>(rows.map(({ id, ...node }) => [id, node]));
  return most.map(({ ids, ...path }) => ({ ...path, nodes: ids.flatMap((id) => nodes.get(id) ?? []) }));
}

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
