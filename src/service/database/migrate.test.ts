import { mkdtemp, rm } from 'node:fs/promises';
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
  await database.close();
  await rm(dataDir, { recursive: true });
});

test('new migrations run once and in order; a failing one leaves the database as it was', async () => {
  const { db } = database;
  const next = [
    ...migrations,
    { name: '9001-make', statements: 'create table gadgets (id integer); insert into gadgets values (1)' },
    { name: '9002-fill', statements: 'insert into gadgets values (2)' },
  ];
  const broken = { name: '9003-break', statements: 'drop table gadgets; drop table nothing' };
  await expect(migrate(db, [...next, broken])).rejects.toThrow();
  expect((await db.execute(sql`select to_regclass('gadgets') as found`)).rows).toEqual([{ found: null }]);
  await Promise.all([migrate(db, next), migrate(db, next)]);
  expect(await db.execute(sql`select id from gadgets order by id`)).toMatchObject({ rows: [{ id: 1 }, { id: 2 }] });
  await expect(migrate(db, migrations)).rejects.toBeInstanceOf(DatabaseIsNewer);
});
