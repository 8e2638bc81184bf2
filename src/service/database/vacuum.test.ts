/*
 * Tests on real tables that `vacuum` finds the ones in need and that their files stop growing.
 * Each test fills a table, sets the statistics to what a running or a restarted engine would know,
 * tidies, and then reads sizes or estimates from the catalog. On a server they are skipped, as the
 * work is left to its own process there.
 */
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { runTestService } from '../testing.ts';
import { vacuum, vacuumAll } from './vacuum.ts';

const service = runTestService([]);

test.skipIf(process.env.TEST_DATABASE === 'server')(
  'the planner knows how large a table is that only grew',
  async () => {
    const { db } = service;
    const known = async () => {
      const { rows } = await db.execute<{ rows: number }>(
        sql`select reltuples::int as rows from pg_class where relname = 'outbox'`,
      );
      return rows[0]?.rows;
    };
    const grow = (rows: number) =>
      db.execute(
        sql`insert into outbox (channel, recipient, text) select 'SMS', 'x', repeat('x', 500) from generate_series(1, ${rows}::int)`,
      );
    await grow(1000);
    await vacuum(db);
    expect(await known()).toBe(1000);
    await grow(1000);
    // With the counters gone only the file size tells of the change: it has about doubled since
    // the noted page count, well past the factor of 1.2.
    await db.execute(sql`select pg_stat_reset()`); // what a stop forgets
    await vacuum(db);
    expect(await known()).toBe(2000);
  },
);

test.skipIf(process.env.TEST_DATABASE === 'server').each([
  { when: 'during the day', forget: 'pg_stat_force_next_flush()', tidy: vacuum },
  { when: 'at night, also over a stop', forget: 'pg_stat_reset()', tidy: vacuumAll },
])('a long text saved again and again takes no more room $when', async ({ forget, tidy }) => {
  const { db } = service;
  await db.execute(sql`insert into documents (account_id, kind, scope_id, version, updated_by, body)
    values (gen_random_uuid(), 'SEATING_PLAN', 'x', 1, 1, '{}')`);
  const size = async () => {
    const { rows } = await db.execute<{ size: number }>(sql`select pg_total_relation_size('documents')::int as size`);
    return rows[0]?.size ?? 0;
  };
  const save = async () => {
    const body = sql`(select jsonb_agg(gen_random_uuid()) from generate_series(1, 1000))`;
    // Random ids make each body new and long, so it is stored in pieces in the TOAST table, and
    // the dead pieces gather there.
    for (let turn = 0; turn < 100; turn++) await db.execute(sql`update documents set body = ${body}`);
    await db.execute(sql.raw(`select ${forget}`));
    await tidy(db);
  };
  await save();
  // Measured after one round, since a hundred versions need their room until the first tidying;
  // later rounds should fit into it.
  const before = await size();
  for (let round = 0; round < 4; round++) await save();
  expect(await size()).toBeLessThan(before * 1.5);
});

test.skipIf(process.env.TEST_DATABASE === 'server')('the room of removed rows is used again', async () => {
  const { db } = service;
  const size = async () => {
    const { rows } = await db.execute<{ size: string }>(sql`select pg_total_relation_size('outbox') as size`);
    return Number(rows[0]?.size);
  };
  await db.execute(sql`insert into outbox (at, channel, recipient, text)
    select '2026-01-01', 'SMS', 'x', repeat('x', 1000) from generate_series(1, 5000)`);
  const full = await size();
  await db.execute(sql`delete from outbox`);
  await db.execute(sql`select pg_stat_force_next_flush()`);
  await vacuum(db);
  // Vacuum cuts empty pages off the end of a table's file; merely marking them as free would leave
  // the size unchanged.
  expect(await size()).toBeLessThan(full / 10);
});
