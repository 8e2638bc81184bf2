/*
 * Runs the directory through its client functions against a test service with a database, covering
 * search, departments, versions, outside entries and paging. One school with an administrator and
 * a plain teacher is built once and shared, so entries made by one test are still there in the
 * next. The tests start signed in as the administrator, and one that signs in somebody else has to
 * switch back.
 */
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { runTestService } from '#service/testing.ts';
import {
  addDirectoryEntryUnit,
  archiveDirectoryEntry,
  createDirectoryEntry,
  detachDirectoryMembership,
  getDirectoryContext,
  listDirectoryEntries,
  updateDirectoryEntry,
} from '../../client/directory.ts';
import type { DirectoryEntryFields } from '../../contract/directory.ts';
import { directoryEntries, organizationUnits } from '../tables.ts';

const service = runTestService();
const reason = '测试安排';
/**
 * The least that makes a valid entry. Tests spread it and override what they are about.
 */
const nobody: DirectoryEntryFields = {
  ...{ displayName: '方砚秋', title: null, staffNo: null, email: null, phone: null, avatarUrl: null },
  reason,
};
let admin: BuiltTeacher;
let teacher: BuiltTeacher;
let accountId: string;

beforeAll(async () => {
  [admin, teacher] = [await buildTeacher(service.db), await buildTeacher(service.db)];
  ({ accountId } = await buildSchool(service.db, { admin, teachers: [teacher] }));
  signInAs(service, admin, accountId);
});

/**
 * The code doubles as the name, so the expectations below can name units by it.
 */
async function makeUnit(code: string, parentUnitId?: string) {
  const values = { accountId, kind: 'DEPARTMENT' as const, code, name: code, parentUnitId };
  return insertRow(service.db, organizationUnits, values);
}

const search = async (query: string, unitId = '') =>
  (await listDirectoryEntries({ query, unitId })).map(({ displayName }) => displayName);

test('people are found by name, title and number, and in the departments above their own', async () => {
  const office = await makeUnit('教务处');
  const chinese = await makeUnit('语文组', office);
  const entry = await createDirectoryEntry({ ...nobody, title: '年级主任', staffNo: 'T01', phone: '13800000001' });
  const place = { organizationUnitId: chinese, isPrimary: true, sortOrder: 0, reason };
  await addDirectoryEntryUnit(entry.id, place);
  await expect(addDirectoryEntryUnit(entry.id, place)).rejects.toMatchObject({ code: 'DUPLICATE' });
  // A part of the name, a part of the title, and the staff number T01 typed in lower case.
  for (const query of ['砚', '主任', 't01']) expect(await search(query)).toEqual(['方砚秋']);
  // The percent sign is searched for as plain text. Taken as a pattern it would match everybody.
  expect(await search('%')).toEqual([]);
  // The person is only in the lower unit, yet the office above finds him. The account's id is a
  // well-formed uuid that belongs to no unit, so it finds nobody.
  expect([await search('', office), await search('', chinese), await search('', accountId)]).toEqual([
    ...[['方砚秋'], ['方砚秋'], []],
  ]);

  // The second main department demotes the first, which stays as an ordinary one and is listed
  // after it.
  await addDirectoryEntryUnit(entry.id, { ...place, organizationUnitId: office });
  const [moved] = await listDirectoryEntries({ query: '', unitId: '' });
  expect(moved?.units).toMatchObject([
    { name: '教务处', isPrimary: true },
    { name: '语文组', isPrimary: false },
  ]);
  // Demotion raised this membership's version, so it is taken from the fresh list.
  if (moved?.units[1]) await detachDirectoryMembership(moved.units[1], reason);
  expect((await listDirectoryEntries({ query: '', unitId: '' }))[0]?.units).toHaveLength(1);

  // A plain teacher still sees the entry, but without the phone number and with nothing she may do
  // to it.
  signInAs(service, teacher, accountId);
  expect(await getDirectoryContext()).toEqual({ canManage: false, canReadSensitive: false });
  expect(await listDirectoryEntries({ query: '', unitId: '' })).toMatchObject([{ phone: null, allowedActions: [] }]);
  signInAs(service, admin, accountId);
});

test('a number belongs to one person; an old version and what comes from outside are not written over', async () => {
  const entry = await createDirectoryEntry({ ...nobody, displayName: '许承志', staffNo: 'T02' });
  await expect(createDirectoryEntry({ ...nobody, staffNo: 'T02' })).rejects.toMatchObject({ code: 'DUPLICATE' });
  await expect(createDirectoryEntry({ ...nobody, email: 'nobody' })).rejects.toMatchObject({ status: 400 });
  await updateDirectoryEntry(entry, { ...nobody, displayName: '许承志', staffNo: 'T02', email: 'Xu@Example.cn' });
  // The variable still holds version 1, while the update before has brought the row to 2. That is
  // why the archiving below names version 2 itself.
  await expect(updateDirectoryEntry(entry, nobody)).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  await archiveDirectoryEntry({ ...entry, version: 2 }, reason);
  expect(await search('许承志')).toEqual([]);
  // T02 is free again, since only active entries hold a number.
  expect((await createDirectoryEntry({ ...nobody, staffNo: 'T02' })).staffNo).toBe('T02');

  // Written straight to the table, because creating through the client cannot set a source.
  const [outside] = await service.db
    .insert(directoryEntries)
    .values({ accountId, displayName: '陆采薇', source: 'DINGTALK' })
    .returning();
  if (outside) await expect(updateDirectoryEntry(outside, nobody)).rejects.toMatchObject({ status: 409 });
});

test('a list of more than one page is read to its end', async () => {
  // The names are distinct, so an entry skipped between two pages would leave fewer than 240.
  await service.db
    .insert(directoryEntries)
    .values(Array.from({ length: 240 }, (_, index) => ({ accountId, displayName: `教师${index}` })));
  expect(new Set(await search('教师')).size).toBe(240);
});
