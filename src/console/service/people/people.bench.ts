/*
 * Measures the queries of the directory, facts, tags and invitations against a large generated
 * database. `fill` loads the data once with plain SQL, and each `measure` waits for it before it
 * runs. The rows follow from arithmetic on the ids, so the searches below can name values that
 * exist. `TEACHERS` scales everything, and the offsets and the middle id move with it.
 */
import { sql } from 'drizzle-orm';
import { bench } from 'vitest';
import { vacuum } from '#service/database/vacuum.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import { runTestService } from '#service/testing.ts';
import { buildOperator } from '../testing.ts';
import { DirectoryFilter, listUsers } from './directory.ts';
import { exportUsers } from './export-users.ts';
import { renewActiveFacts, renewAllFacts, renewFacts } from './facts.ts';
import { invitationLinks } from './invitation-links.ts';
import { invitationOverview } from './invitation-overview.ts';
import { listTagUsers, tagOverview } from './tags.ts';
import { readUser } from './user-detail.ts';

// A million teachers and three million usage events: `npm run bench -- console`.
const TEACHERS = Number(process.env.TEACHERS ?? 1_000_000);

const service = runTestService();
let ctx: ConsoleContext | undefined;

/**
 * `ctx` is set last, so it also marks that the data is complete. The order matters: users before
 * all that refers to them, and the facts after the events they are counted from.
 */
async function fill() {
  if (ctx) return ctx; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const { userId } = await buildOperator(db);
  const run = (text: string) => db.execute(sql.raw(text));
  // Every tenth row gets an invite code, and four beginnings of names take turns.
  await run(`insert into users (public_code, invite_code, display_name, registration_method, created_at)
    select 'C' || n, case when n % 10 = 0 then 'I' || n end, (array['王','李','张','Lin '])[1 + n % 4] || n, 'PHONE',
      now() - random() * interval '900 days' from generate_series(1, ${TEACHERS}) n`);
  // The phone is 13000000000 plus the id, so it can be worked out for any user. Identities that
  // already exist are left alone.
  await run(`insert into login_identities (user_id, kind, subject)
    select id, 'PHONE', (13000000000 + id)::text from users on conflict do nothing`);
  await run(`insert into login_identities (user_id, kind, subject)
    select id, 'EMAIL', 'teacher' || id || '@qinghe.cn' from users where id % 3 = 0`);
  // Gives each teacher three events. With a million teachers these have three different names,
  // since a step of a million moves on by one in the list of three.
  await run(`insert into usage_events (event_id, at, user_id, event_name, result)
    select 'e' || n, now() - random() * interval '99 days', 1 + n % ${TEACHERS},
      (array['page_view', 'attendance_submitted', 'seating_saved'])[1 + n % 3], 'SUCCESS'
    from generate_series(1, ${TEACHERS * 3}) n`);
  // Users 21 and 22 are invited by 20, and so on. Without `id > 10` the first ones would point to
  // an inviter 0.
  await run(`insert into referrals (referee_user_id, inviter_user_id, reward_days, created_at, bound_at)
    select id, id - id % 10, 7, now() - random() * interval '300 days', now() - random() * interval '200 days'
    from users where id % 10 in (1, 2) and id > 10`);
  await run(`insert into teacher_tags (name) select '标签' || n from generate_series(1, 200) n`);
  // Only remainders 1 to 200 of 10,000 meet a tag, so about 2% of the users have one, and each tag
  // gets 100 users of a million.
  await run(`insert into teacher_tag_marks (user_id, tag_id)
    select u.id, t.id from users u join (select id, row_number() over () as n from teacher_tags) t on t.n = u.id % 10000`);
  await vacuum(db);
  const from = performance.now();
  await renewAllFacts(db);
  console.log(`everybody counted in ${Math.round(performance.now() - from)} ms`);
  // Runs after the facts are written, so that the planner has statistics on them too.
  await run('analyze');
  ctx = { user: { id: userId, displayName: '' }, operatorRole: 'admin' } as ConsoleContext;
  return ctx;
}

/**
 * Runs five times without a warm-up. `setup` waits for the data, so the loading isn't part of the
 * measured time.
 */
const measure = (name: string, work: (operator: ConsoleContext) => Promise<unknown>) =>
  bench(name, async () => void (await work(await fill())), {
    setup: async () => void (await fill()),
    iterations: 5,
    time: 0,
    warmupIterations: 0,
    warmupTime: 0,
  });

/**
 * `parse` completes a partial filter, so each measurement names only what it is about.
 */
const find = (filter: Partial<DirectoryFilter>, offset = 0) =>
  listUsers(service.db, { ...DirectoryFilter.parse(filter), limit: 50, offset }, true);
const middle = TEACHERS / 2;

measure('a slice of 50 counted', () =>
  renewFacts(
    service.db,
    Array.from({ length: 50 }, (_, n) => middle + n),
  ),
);
measure('who did something just now', () => renewActiveFacts(service.db));
measure('the first page', () => find({}));
measure('a page far behind', () => find({}, TEACHERS * 0.9));
measure('a segment', () => find({ segment: 'INACTIVE_7D' }));
measure('a rare stage', () => find({ activation: 'second_active_day', segment: 'HIGH_FREQUENCY_FREE' }));
// With a million teachers this begins names such as 王123452. The number 12345 itself fell to 李.
measure('a name', () => find({ query: '王12345' }));
measure('letters', () => find({ query: 'teacher12345' }));
// The phone of the user in the middle, by the same sum as in `fill`.
measure('a phone', () => find({ query: String(13_000_000_000 + middle) }));
measure('a detail', (operator) => readUser(service.db, operator, middle));
measure('the export of 5,000', (operator) =>
  exportUsers(service.db, operator, DirectoryFilter.parse({}), ['userId', 'displayName', 'manualTags']),
);
measure('the tags', () => tagOverview(service.db, { query: '', limit: 20, offset: 0 }));
measure('who has no tag', () => listTagUsers(service.db, { scope: 'untagged', limit: 20, offset: 0 }));
measure('who has any tag', () => listTagUsers(service.db, { scope: 'tagged', limit: 20, offset: 0 }));
measure('the invitations of 90 days', () => invitationOverview(service.db, 90));
measure('the links', () => invitationLinks(service.db, { days: 90, query: '', limit: 50, offset: 0 }));
