/*
 * Fills the three tables of interface figures with an invented week that ends at the last full
 * minute. The endpoint minutes are made first, because the hours and the overall minutes are then
 * added up from them. Numbers vary by a hash of endpoint and minute instead of by random().
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';

/** How often an endpoint is asked in a busy minute, how long it takes in ms, and how many of a thousand answers fail. */
const ENDPOINTS: [endpoint: string, requests: number, duration: number, failures: number][] = [
  ['GET /api/me', 9, 12, 0],
  ['GET /api/kelvo/v1/roster/classes', 7, 24, 0],
  ['GET /api/notifications', 6, 16, 1],
  ['POST /api/kelvo/v1/platform/usage-events', 5, 9, 0],
  ['GET /api/kelvo/v1/daily-work/classes/:classId/attendance', 4, 38, 2],
  ['POST /api/kelvo/v1/student-import/tasks/:taskId/commit', 1, 640, 30],
];

/** A week of answers: many in school hours, few at night. */
export async function sampleInterfaces(db: Db) {
  const process = randomUUID();
  const endpoints = sql.join(
    ENDPOINTS.map(([name, requests, duration, failures]) => sql`(${name}, ${requests}, ${duration}, ${failures})`),
    sql`, `,
  );
  // The busy figure is scaled by the time of day in Shanghai and a factor from 0.6 to 1.59: 9
  // requests become 5 to 14 in school hours, and nothing at night. Rows of 0 are dropped. A row
  // has at most one error, and the longest answer takes 2.5 times the average, so of these
  // endpoints only the one of 640 ms gets slow answers.
  await db.execute(sql`
    insert into api_endpoint_minutes
    select at, ${process}::uuid, endpoint, requests, least(requests, (chance < failures * requests)::int), requests,
      requests * took, took * 2.5, (took * 2.5 >= 1000)::int
    from (
      select at, endpoint, failures::int as failures, mod(abs(hashtextextended(endpoint || at, 0)), 1000)::int as chance,
        duration::int * (0.7 + mod(abs(hashtextextended(endpoint || at, 1)), 100) / 120.0) as took,
        round(busy::int * case
          when extract(isodow from at at time zone 'Asia/Shanghai') > 5 then 0.1
          when extract(hour from at at time zone 'Asia/Shanghai') between 7 and 17 then 1
          when extract(hour from at at time zone 'Asia/Shanghai') between 18 and 22 then 0.4 else 0 end
          * (0.6 + mod(abs(hashtextextended(endpoint || at, 2)), 100) / 100.0))::int as requests
      from generate_series(date_trunc('minute', now()) - interval '7 days', date_trunc('minute', now()) - interval '1 minute',
        interval '1 minute') at, (values ${endpoints}) endpoints (endpoint, busy, duration, failures)
    ) asked where requests > 0`);
  // Quiet minutes find no endpoint rows and would sum to null. The order must be that of the
  // table's columns, as the inserts name none.
  const sums = sql`coalesce(sum(requests), 0), coalesce(sum(errors), 0), coalesce(sum(duration_samples), 0),
    coalesce(sum(duration_ms), 0), max(max_duration_ms), coalesce(sum(slow_requests), 0)`;
  await db.execute(sql`
    insert into api_endpoint_hours select date_trunc('hour', at), endpoint, ${sums} from api_endpoint_minutes group by 1, 2`);
  // The left join also writes minutes without requests, so nights appear as zeros and not as gaps.
  await db.execute(sql`
    insert into api_minutes select minute, ${process}::uuid, true, ${sums}
    from generate_series(date_trunc('minute', now()) - interval '7 days', date_trunc('minute', now()) - interval '1 minute',
      interval '1 minute') minute left join api_endpoint_minutes on at = minute group by minute`);
}
