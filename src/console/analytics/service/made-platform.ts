/*
 * Fills a database with made-up rows in bulk, nearly all of them generated inside Postgres from
 * generate_series, with amounts that follow from the number of events. People come first, because
 * the later statements select from their classes and memberships or draw user ids from their
 * range. Usage is then written day by day, followed by roll calls, praise and reports. The table
 * is vacuumed at the end, when the rows are in.
 */
import { sql } from 'drizzle-orm';
import { buildTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { vacuum } from '#service/database/vacuum.ts';

/**
 * Day 0 lies furthest back and day 98 ends an hour before now.
 */
const DAYS = 99;
/**
 * Four entries of six are page views, so about two thirds of the steps are.
 */
const ACTIONS = ['page_view', 'page_view', 'page_view', 'page_view', 'attendance_submitted', 'behavior_point_recorded'];
const ROUTES = ['/', '/class/attendance', '/class/roster', '/class/roster/:id', '/growth/evaluate'];

/**
 * A platform as it is after 100 days with so many usage events, in visits of five steps and 500 kinds: with the teachers
 * who sent them, their classes, and what browsers and the service report of themselves.
 */
export async function makePlatform(db: Db, events: number) {
  const run = (text: string) => db.execute(sql.raw(text));
  // A million events give 5,000 teachers, 225,000 students and about 10,100 events a day.
  const teachers = events / 200;
  // buildTeacher runs before fillPeople, as its account is the one that holds the classes and
  // students.
  await fillPeople(run, teachers, (await buildTeacher(db)).accountId);
  // One day is awaited before the next, from the oldest on, so the rows are inserted roughly in
  // order of time.
  for (let day = 0; day < DAYS; day++) await fillUsage(run, day, events / DAYS, teachers);
  await fillTeaching(run, events);
  await fillReports(run, events);
  await vacuum(db);
}

type Run = (text: string) => Promise<unknown>;

async function fillPeople(run: Run, teachers: number, accountId: string) {
  // Registrations spread evenly over 300 days in order of n: the first is almost 300 days old, the
  // last is from now. fillUsage relies on a lower id meaning an earlier registration.
  await run(`insert into users (public_code, invite_code, display_name, registration_method, created_at)
    select 'C' || n, 'I' || n, '老师' || n, 'PHONE', now() - (1 - n::float8 / ${teachers}) * interval '300 days'
    from generate_series(1, ${teachers}) n`);
  await run(`insert into login_identities (user_id, kind, subject)
    select id, 'PHONE', 13000000000 + id from users on conflict do nothing`);
  await run(`insert into sessions (token_hash, user_id, device_name, ip, last_seen_at, expires_at)
    select 't' || id, id, '', '1.' || id % 200 || '.' || id % 199 || '.1', now() - random() * interval '30 days', now()
    from users`);
  await run(`insert into acquisition_touches (user_id, touch, channel, campaign)
    select id, 'FIRST', 'WECHAT', 'c' || id % 50 from users`);
  // Teachers ending in 1 or 2 were invited by the one whose id ends in 0 before them: 11 and 12 by
  // 10. Ids up to 10 are left out, as 1 and 2 would point to an inviter 0.
  await run(`insert into referrals (referee_user_id, inviter_user_id, reward_days, created_at, bound_at)
    select id, id - id % 10, 7, created_at, created_at from users where id % 10 in (1, 2) and id > 10`);
  await run(`insert into teacher_tags (name) select '标签' || n from generate_series(1, 200) n`);
  // The remainder runs from 0 to 999 but there are 200 tags, so one teacher in five gets a tag and
  // the rest join nothing.
  await run(`insert into teacher_tag_marks (user_id, tag_id)
    select u.id, t.id from users u join (select id, row_number() over () as n from teacher_tags) t on t.n = u.id % 1000`);
  // The code of a class is the id of its owner. The staff, the memberships and fillTeaching cast
  // it back to a number, so it must stay numeric.
  await run(`insert into classes (account_id, name, code) select '${accountId}', '一班', id from users`);
  await run(`insert into class_staff (class_id, user_id, role, duty)
    select id, code::int, 'OWNER', 'HOMEROOM' from classes`);
  await run(`insert into students (account_id, full_name, student_no)
    select '${accountId}', '学生', n from generate_series(1, ${teachers * 45}) n`);
  // Whole-number division groups the students: numbers 1 to 44 go to the class with code 1, 45 to
  // 89 to code 2, and so on.
  await run(`insert into class_memberships (class_id, class_type, student_id)
    select c.id, 'CLASS', s.id from students s join classes c on c.code::int = 1 + s.student_no::int / 45`);
}

async function fillUsage(run: Run, day: number, events: number, teachers: number) {
  // Nobody acts before registering: of 5,000 teachers, ids up to 3,350 take part on day 0 and up
  // to 4,983 on day 98.
  const registered = Math.floor((teachers * (300 - DAYS + day)) / 300);
  // Builds SQL that picks a name by a hash of the kind of visit and the step, so visits of one
  // kind take the same steps. The 1 is added because SQL arrays start there; different salts keep
  // action and route from moving together.
  const oneOf = (names: string[], salt: number) =>
    `(array['${names.join("', '")}'])[1 + abs(hashint4(kind * 31 + n * ${salt})) % ${names.length}]`;
  // The text is evaluated for each row, so each gets its own moment within the day. The hour kept
  // free leaves room for the up to five minutes that the steps add, so nothing lies in the future.
  const time = `now() - interval '1 hour' - (${DAYS - day} - random()) * interval '1 day'`;
  // The cube draws kinds towards 0: half of the visits fall among roughly the first 63 of 500, so
  // a few paths are common and many are rare.
  await run(`insert into usage_events (event_id, at, user_id, event_name, result, route)
    select 'e${day}-' || visit || '-' || n, at + n * interval '1 minute', user_id, ${oneOf(ACTIONS, 7)}, 'SUCCESS',
      ${oneOf(ROUTES, 11)}
    from (
      select visit, 1 + (random() * ${registered - 1})::int as user_id, (500 * random() ^ 3)::int as kind, ${time} as at
      from generate_series(1, ${Math.ceil(events / 5)}) visit
    ) visits cross join generate_series(1, 5) n order by at`);
  // Page views exist for the last 33 days, days 66 to 98, and there are half as many of them as
  // usage events.
  if (DAYS - day > 33) return;
  await run(`insert into page_views (event_id, at, visitor_id, page_id)
    select gen_random_uuid(), ${time}, md5((n * 7 % 20000)::text)::uuid, 'page.p' || n % 40
    from generate_series(1, ${Math.ceil(events / 2)}) n order by 2`);
}

/** The roll calls and praise of two days: one for every 200 events, with a mark for each student. */
async function fillTeaching(run: Run, events: number) {
  const time = `now() - random() * interval '2 days'`;
  // With one class for 200 events, a limit of events / 400 lets about half of the classes call the
  // roll.
  await run(`insert into attendance_records (class_id, attendance_date, session_key, student_id, status, recorded_by, updated_at)
    select class_id, current_date, 'day', student_id, 'PRESENT', code::int, ${time}
    from class_memberships m join classes c on c.id = class_id where code::int < ${events / 400} order by 7`);
  await run(`insert into growth_ledger (batch_id, class_id, student_id, rule_name, growth_value_delta, bean_delta, created_by, created_at)
    select gen_random_uuid(), class_id, student_id, '表扬', 1, 1, code::int, ${time}
    from class_memberships m join classes c on c.id = class_id where code::int % 10 = 0 order by 8`);
}

/** What browsers report of themselves, and a week of 25 endpoints in each minute. */
async function fillReports(run: Run, events: number) {
  // The messages repeat after 900, so they can be grouped; each stack is 3,000 characters long, to
  // give the rows a real weight.
  await run(`insert into client_errors (at, user_id, route, browser, message, stack)
    select now() - random() * interval '90 days', n % 5000, '/p' || n % 40, 'edge', 'Cannot read ' || n % 900,
      repeat('at module (file.js) ', 150) from generate_series(1, ${events / 20}) n order by 1`);
  await run(`insert into performance_samples (sample_id, at, page_id, observed_ms, ended_by, truncated, ttfb_ms)
    select gen_random_uuid(), now() - random() * interval '31 days', 'page.p' || n % 40, 10000, 'timer', false, 100
    from generate_series(1, ${events / 2.5}) n order by 2`);
  await run(`insert into visual_observations
      (observation_id, window_id, at, page_id, kind, viewport_bucket, x_bucket, y_bucket, depth_bucket)
    select gen_random_uuid(), gen_random_uuid(), now() - random() * interval '30 days', 'workbench.home',
      (array['click', 'scroll'])[1 + n % 2], 'standard', n % 20, n % 37, n % 10
    from generate_series(1, ${events / 10}) n order by 3`);
  // One id for the whole run, so that both minute tables name the same process.
  const process = `'${crypto.randomUUID()}'::uuid`;
  // The inserts below name no columns, so the order here must be that of the tables.
  const sums = 'sum(requests), sum(errors), sum(duration_samples), sum(duration_ms), max(max_duration_ms), 0';
  await run(`insert into api_endpoint_minutes select at, ${process}, 'GET /api/' || n, 5, 0, 5, 100, 40, 0
    from generate_series(date_trunc('minute', now()) - interval '7 days', now(), interval '1 minute') at,
      generate_series(1, 25) n`);
  // Hours and whole minutes are added up from the endpoint minutes, which must be in by now. Each
  // minute then holds 25 times 5, or 125, requests.
  await run(`insert into api_endpoint_hours
    select date_trunc('hour', at), endpoint, ${sums} from api_endpoint_minutes group by 1, 2`);
  await run(`insert into api_minutes select at, ${process}, true, ${sums} from api_endpoint_minutes group by at`);
}
