import { mkdir, readdir, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { cleanUp } from './clean-up.ts';
import { removeOldFiles } from './files.ts';
import { runTestService } from './testing.ts';

const service = runTestService([]);

test('bytes without a row go after a day, but never those of another database', async () => {
  const folder = join(service.dataDir, 'files');
  const leave = async (name: string, time: Date) => {
    await writeFile(join(folder, name), name);
    await utimes(join(folder, name), time, time);
  };
  const longAgo = new Date('2026-01-01');
  await mkdir(folder);
  await leave('old', longAgo);
  await leave('under way', new Date());
  await removeOldFiles(service.db, folder);
  expect(await readdir(folder)).toEqual(['database', 'under way']);

  await leave('photo', longAgo);
  await service.db.execute(sql`update migrations set applied_at = now()`);
  await removeOldFiles(service.db, folder);
  expect(await readdir(folder)).toContain('photo');
});

test.skipIf(process.env.TEST_DATABASE === 'server')('the room of removed rows is used again', async () => {
  const { db, dataDir } = service;
  const size = async () => {
    const { rows } = await db.execute<{ size: string }>(sql`select pg_total_relation_size('outbox') as size`);
    return Number(rows[0]?.size);
  };
  await db.execute(sql`insert into outbox (at, channel, recipient, text)
    select '2026-01-01', 'SMS', 'x', repeat('x', 1000) from generate_series(1, 5000)`);
  const full = await size();
  await db.execute(sql`delete from outbox`);
  await db.execute(sql`select pg_stat_force_next_flush()`);
  await cleanUp(join(dataDir, 'files')).run(db, null);
  expect(await size()).toBeLessThan(full / 10);
});
