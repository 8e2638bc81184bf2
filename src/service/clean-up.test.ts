/*
 * Tries the clean-up of stored files and the check at the start against a real database and
 * folder. Each test puts files and rows in place by hand and then looks at what is left or
 * refused. Both share one service, so the first has to leave no file rows behind.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { removeOldFiles } from './clean-up.ts';
import { demandFilesOf, FilesAreElsewhere } from './files.ts';
import { deletedFiles, fileObjects } from './tables.ts';
import { runTestService } from './testing.ts';

const service = runTestService([]);

const file = (id: string) => ({ id, kind: 'PHOTO', name: '', mime: '', size: 1, sha256: '' });

test('only what this database has deleted is removed, and uploads that broke off', async () => {
  const { db, dataDir } = service;
  const folder = join(dataDir, 'files');
  const longAgo = new Date('2026-01-01');
  // Sets the file's time by hand, as the age decides whether a `.part` file is an upload that
  // broke off or one under way.
  const leave = async (name: string, time = longAgo) => {
    await writeFile(join(folder, name), name);
    await utimes(join(folder, name), time, time);
  };
  const [kept, deleted, expired, ofAnotherDatabase] = Array.from({ length: 4 }, () => randomUUID()) as [
    string,
    string,
    string,
    string,
  ];
  await removeOldFiles(db, folder); // nothing uploaded yet
  for (const id of [kept, deleted, expired, ofAnotherDatabase]) await leave(id);
  await leave('broken off.part');
  await leave('under way.part', new Date());
  // The fourth file gets no row. This database never knew it, so it has to survive.
  await db.insert(fileObjects).values([file(kept), file(deleted), { ...file(expired), expiresAt: longAgo }]);
  await db.execute(sql`delete from file_objects where id = ${deleted}`);

  await removeOldFiles(db, folder);
  // The deleted and the expired file are gone, and so is the old partial upload.
  expect((await readdir(folder)).sort()).toEqual([kept, ofAnotherDatabase, 'under way.part'].sort());
  // Once the files are removed, the notes of their deletion are gone too.
  expect(await db.$count(deletedFiles)).toBe(0);
  // The next test begins with a check that must pass while no uploads are recorded.
  await db.delete(fileObjects);
});

test('a service starts where the files of its database are, or where somebody says that they are lost', async () => {
  const { db, dataDir } = service;
  const folder = join(dataDir, 'other-files');
  await demandFilesOf(db, folder); // nothing uploaded yet
  const id = randomUUID();
  await db.insert(fileObjects).values(file(id));
  // The row now names a file, but the folder doesn't exist, so the start is refused.
  await expect(demandFilesOf(db, folder)).rejects.toBeInstanceOf(FilesAreElsewhere);
  await mkdir(folder);
  await writeFile(join(folder, 'database'), 'written by an older version');
  await expect(demandFilesOf(db, folder)).rejects.toBeInstanceOf(FilesAreElsewhere);
  await writeFile(join(folder, 'database'), '');
  await demandFilesOf(db, folder);
  await rm(join(folder, 'database'));
  // With the `database` file gone, finding the recorded file under its id is enough.
  await writeFile(join(folder, id), '');
  await demandFilesOf(db, folder);
});
