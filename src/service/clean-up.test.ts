import { mkdir, readdir, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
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
