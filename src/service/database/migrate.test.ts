/*
 * Tests the migration runner on one database that the tests share and change in turn. The first
 * takes the finished schema as its standard, turns the tables back into an old state with a few
 * rows, migrates and compares. The second adds migrations of its own and leaves their names
 * recorded, after which the plain list is refused, so it has to come after the first. The third
 * touches no table: it compares checksums of the migration texts with a stored list.
 */
import { createHash } from 'node:crypto';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestDatabase } from '../test-database.ts';
import { DatabaseIsNewer, migrate, migrations } from './migrate.ts';
import type { Database } from './open.ts';

let dataDir: string;
let database: Database;
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'kelan-migrate-'));
  database = await openTestDatabase(dataDir);
}, 60_000);
afterAll(async () => {
  // Closed first, because the folder that goes next was given to this database.
  await database.close();
  await rm(dataDir, { recursive: true });
});

/** Tables, indexes, constraints, triggers and functions, in words. */
const SCHEMA = sql`
  select c.relname || '.' || a.attname || ' ' || format_type(a.atttypid, a.atttypmod) || ' ' || a.attnotnull::text
    || coalesce(pg_get_expr(d.adbin, d.adrelid), '') || a.attidentity::text as line
  from pg_attribute a
  join pg_class c on c.oid = a.attrelid and c.relkind = 'r' and c.relnamespace = 'public'::regnamespace
  left join pg_attrdef d on d.adrelid = c.oid and d.adnum = a.attnum
  where a.attnum > 0 and not a.attisdropped
  union all select indexdef from pg_indexes where schemaname = 'public'
  union all select conrelid::regclass::text || pg_get_constraintdef(oid) from pg_constraint where conrelid <> 0
  union all select pg_get_triggerdef(oid) from pg_trigger where not tgisinternal
  union all select prosrc from pg_proc where pronamespace = 'public'::regnamespace
  order by 1`;

/**
 * Takes one digit only: `id(5)` ends in eleven zeros and a 5, while `id(10)` would have a digit
 * too many for a uuid.
 */
const id = (number: number) => `00000000-0000-0000-0000-00000000000${number}`;

/** Makes of today's tables what a folder of the first days may have, with some rows. */
const FIRST_DAYS = `
  alter table jobs add last_error text;
  alter table users add last_active_at timestamptz;
  alter table sessions add remembered boolean not null default true;
  alter table accounts add name text not null default '', add display_name text not null default '', add avatar_url text;
  alter table notifications alter received_at set default now();
  drop function count_exam_scores cascade;
  drop table exam_classes;
  alter table scores add objective_score float8, add subjective_score float8, add standard_score float8;
  alter table score_import_rows add status text not null default 'STAGED', alter action set default '',
    alter action set not null;
  drop function forget_checkin_picture cascade;
  alter table class_rewards drop sequence;
  drop index class_rewards_class;
  create index class_rewards_class on class_rewards (class_id, created_at);
  alter table displays add frame bytea, add frame_type text, add frame_command_id uuid, add framed_at timestamptz;
  drop table display_frames;
  create table circle_invitations (id uuid primary key);
  alter table circle_resource_files drop circle_id, drop size;
  drop index usage_events_actions;
  update migrations set name = '0175-usage-stored-until' where name = '0176-usage-stored-until';
  delete from migrations where name like '0000-%' or name like '0205-%';
  set local session_replication_role = replica;
  insert into organizations (id, kind, name) values ('${id(1)}', 'CIRCLE', '');
  insert into exams (id, account_id, code, title, academic_year, term_name, occurred_on, subject_code, subject_name,
    full_score, created_by)
  values ('${id(2)}', '${id(3)}', '', '', '', '', '2026-09-01', '', '', 100, 1);
  insert into scores (exam_id, student_id, class_id, class_name, status, raw_score)
  select '${id(2)}', gen_random_uuid(), '${id(4)}', '', 'PRESENT', 9 from generate_series(1, 3);
  insert into class_rewards (class_id, name, bean_cost, stock, created_at)
  select '${id(4)}', 'reward ' || day, 1, 1, date '2026-09-01' - day from generate_series(1, 3) day;
  insert into file_objects (id, kind, name, mime, size, sha256) values ('${id(5)}', '', '', '', 77, '');
  insert into circle_resources (id, circle_id, author_user_id, title, category)
  values ('${id(6)}', '${id(1)}', 1, '', 'OTHER');
  insert into circle_resource_files (id, resource_id) values ('${id(5)}', '${id(6)}')`;

test('a folder of the first days gets the tables of today, and what was counted since', async () => {
  const { db } = database;
  const today = (await db.execute(SCHEMA)).rows;
  // In one transaction, since `set local` ends with it: foreign keys and ordinary triggers rest
  // while the rows go in, so scores may name students who do not exist, and work again when
  // `migrate` runs.
  await db.transaction((tx) => tx.execute(sql.raw(FIRST_DAYS)));
  await migrate(db);
  // The lines are sorted and leave out the position of a column, so one that was dropped and added
  // again at the end still compares as equal.
  expect((await db.execute(SCHEMA)).rows).toEqual(today);
  // The three scores share one exam and one class, which makes a single row with a count of 3,
  // though no trigger counted them on their way in.
  expect((await db.execute(sql`select score_count from exam_classes`)).rows).toEqual([{ score_count: 3 }]);
  // Reward 3 was created on 29 August and reward 1 on 31 August, so numbering by age gives 3, 2,
  // 1.
  expect((await db.execute(sql`select name from class_rewards order by sequence`)).rows).toEqual(
    [3, 2, 1].map((day) => ({ name: `reward ${day}` })),
  );
  // Neither value was in the old row: 77 comes from the file object with the same id, the circle
  // from the resource it belongs to.
  expect((await db.execute(sql`select size::int, circle_id from circle_resource_files`)).rows).toEqual([
    { size: 77, circle_id: id(1) },
  ]);
});

test('new migrations run once and in order; a failing one leaves the database as it was', async () => {
  const { db } = database;
  const next = [
    ...migrations,
    { name: '9001-make', statements: 'create table gadgets (id integer); insert into gadgets values (1)' },
    { name: '9002-fill', statements: 'insert into gadgets values (2)' },
  ];
  // Its first statement succeeds and its second fails, so there is something to undo within the
  // migration as well as before it.
  const broken = { name: '9003-break', statements: 'drop table gadgets; drop table nothing' };
  await expect(migrate(db, [...next, broken])).rejects.toThrow();
  // `to_regclass` answers null for a missing table instead of failing. Even `9001-make`, which had
  // gone through, is undone, because all migrations of a call share one transaction.
  expect((await db.execute(sql`select to_regclass('gadgets') as found`)).rows).toEqual([{ found: null }]);
  // The second call waits for the advisory lock and then reads the names that the first has
  // committed. Without that wait both could try to create the table.
  await Promise.all([migrate(db, next), migrate(db, next)]);
  // The table has no key, so a repeated insert would show up here as a third row.
  expect(await db.execute(sql`select id from gadgets order by id`)).toMatchObject({ rows: [{ id: 1 }, { id: 2 }] });
  // The two added names are still recorded but missing from this list, which is how a database
  // changed by a newer service looks.
  await expect(migrate(db, migrations)).rejects.toBeInstanceOf(DatabaseIsNewer);
});

test('a migration that others may have run neither changes nor goes', async () => {
  const list = new URL('./committed-migrations.json', import.meta.url);
  // Line ends are made alike before hashing, so a checkout with Windows line ends gives the same
  // sums.
  const hashes = Object.fromEntries(
    migrations.map(({ name, statements }) => [
      name,
      createHash('sha256').update(statements.replaceAll('\r\n', '\n')).digest('hex').slice(0, 16),
    ]),
  );
  // Names that only `hashes` has are allowed, so a new migration passes, while a changed or
  // removed one fails here, before the list can be overwritten.
  expect(hashes).toMatchObject(JSON.parse(await readFile(list, 'utf8')));
  // A whole run notes new ones: the list is committed with them.
  if (process.env.npm_lifecycle_event === 'test') await writeFile(list, `${JSON.stringify(hashes, null, 2)}\n`);
});
