import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { demandFilesOf, FilesAreElsewhere, removeOldFiles } from './files.ts';
import { fileObjects } from './tables.ts';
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

test('a service starts where the files of its database are, or where somebody says that they are lost', async () => {
  const { db, dataDir } = service;
  const folder = join(dataDir, 'other-files');
  await demandFilesOf(db, folder); // nothing uploaded yet
  const id = randomUUID();
  await db.insert(fileObjects).values({ id, kind: 'PHOTO', name: '', mime: '', size: 1, sha256: '' });
  await expect(demandFilesOf(db, folder)).rejects.toBeInstanceOf(FilesAreElsewhere);
  await mkdir(folder);
  await writeFile(join(folder, 'database'), 'another database');
  await expect(demandFilesOf(db, folder)).rejects.toBeInstanceOf(FilesAreElsewhere);
  await writeFile(join(folder, 'database'), '');
  await demandFilesOf(db, folder);
  await demandFilesOf(db, folder); // and from then on
  await rm(join(folder, 'database'));
  await writeFile(join(folder, id), '');
  await demandFilesOf(db, folder);

  // What has expired goes with its bytes.
  await db.update(fileObjects).set({ expiresAt: new Date(0) });
  await removeOldFiles(db, folder);
  expect(await readdir(folder)).toEqual(['database']);
});
