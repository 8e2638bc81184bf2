/*
 * Plays the whole synchronisation through the client API against a test database. A test opens a
 * school with a source, writes the outside directory as lines of text, asks for a preview and
 * applies it, then looks at the entries, units and runs that come of it. What lies outside stays
 * as last written until the next write, so a test changes it between two previews to let people
 * come, go or clash. Where time matters, the tests move the stored times instead of waiting.
 */
import { asc, eq } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { runTestService } from '#service/testing.ts';
import {
  applyDirectorySyncRun,
  createSsoProvider,
  listDirectorySyncRuns,
  listDirectorySyncSources,
  listSsoProviders,
  previewDirectorySync,
  saveDirectorySyncSource,
  updateSsoProvider,
} from '../../client/school-admin-api.ts';
import type { DirectorySyncRun } from '../../contract/sign-on.ts';
import { writeLocalWorkChat } from '../sign-on/local-work-chat.ts';
import { callbackUrl } from '../sign-on/providers.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';
import { syncDirectories } from './runs.ts';
import { directorySyncRuns, directorySyncSources } from './tables.ts';

const service = runTestService();
const reason = '测试同步';
/**
 * One department a line: id, name and, if it has one, the id of its parent. So maths lies under
 * office.
 */
const DEPARTMENTS = 'office,教务处\nmaths,数学组,office';
let admin: BuiltTeacher;

// One administrator serves all tests; what keeps them apart is the account that openSchool builds
// for each.
beforeAll(async () => {
  admin = await buildTeacher(service.db);
});

async function addSource(clientId = 'kelan') {
  await createSsoProvider({
    name: '企业微信',
    protocol: 'OAUTH2',
    providerKind: 'WECOM',
    tenantId: 'qinghe',
    agentId: '1000002',
    issuerUrl: '由企业标识决定',
    clientId,
    clientSecret: 'secret',
    redirectUri: callbackUrl(),
    scopes: [],
    status: 'ACTIVE',
  });
  // Takes the last provider listed for the new one, which matters once a school has two.
  const provider = (await listSsoProviders()).at(-1) ?? expect.unreachable();
  const config = { schedule: 'HOURLY' as const, status: 'ACTIVE' as const, directorySecret: null, reason };
  await saveDirectorySyncSource(provider.id, config);
  const source = (await listDirectorySyncSources()).find(({ providerId }) => providerId === provider.id);
  // The settings go back too, so that a test can save the same source again with another status.
  return { providerId: provider.id, issuer: provider.issuerUrl, sourceId: source?.id ?? expect.unreachable(), config };
}

/** A school of its own, with a directory outside. */
async function openSchool() {
  const { accountId } = await buildSchool(service.db, { admin });
  signInAs(service, admin, accountId);
  const source = await addSource();
  // Each call replaces the whole outside directory, so whoever isn't named any longer has left.
  const write = (...members: string[]) =>
    writeLocalWorkChat(service.db, source.issuer, { departments: DEPARTMENTS, members: members.join('\n') });
  const entries = () =>
    service.db
      .select()
      .from(directoryEntries)
      .where(eq(directoryEntries.accountId, accountId))
      .orderBy(asc(directoryEntries.displayName));
  return { accountId, ...source, write, entries };
}

/**
 * Hands the run over as it was shown, with its version: a run that has changed since is refused.
 */
const apply = (run: DirectorySyncRun, confirmDeactivation = false) =>
  applyDirectorySyncRun(run, { confirmDeactivation, reason });

/**
 * Gives u0, u1 and so on, with the numbers T0, T1. The names are padded to three digits because
 * entries are sorted by them as text, where 10 would otherwise come before 2.
 */
const staff = (count: number) =>
  Array.from(
    { length: count },
    (_, i) => `u${i},老师${String(i).padStart(3, '0')},教师,T${i},u${i}@x.example,,maths office`,
  );

test('people come, change, go and come back, and nobody is ever deleted', async () => {
  const { sourceId, write, entries, accountId } = await openSchool();
  await write('sun,孙悦,教师,T1,,,maths office', 'qian,钱伟,教师,T2,,,maths');
  await apply(await previewDirectorySync(sourceId));
  expect(await entries()).toMatchObject([
    { displayName: '孙悦', staffNo: 'T1', source: 'WECHAT_WORK', status: 'ACTIVE' },
    { displayName: '钱伟', staffNo: 'T2' },
  ]);
  const units = await service.db.select().from(organizationUnits).where(eq(organizationUnits.accountId, accountId));
  const [office, maths] = ['教务处', '数学组'].map((name) => units.find((unit) => unit.name === name)?.id);
  expect(units.find(({ id }) => id === maths)?.parentUnitId).toBe(office);
  const [sun] = await entries();
  const places = await service.db
    .select()
    .from(directoryMemberships)
    .where(eq(directoryMemberships.entryId, sun?.id ?? ''))
    .orderBy(asc(directoryMemberships.sortOrder));
  // The department named first for her, maths, is the main one.
  expect(places).toMatchObject([
    { unitId: maths, isPrimary: true },
    { unitId: office, isPrimary: false },
  ]);

  // Nothing has changed outside, so there is nothing to do; the last two counts still tell how
  // much was pulled.
  const again = await previewDirectorySync(sourceId);
  expect(again.summary).toEqual({ created: 0, updated: 0, inactivated: 0, conflicts: 0, departments: 2, members: 2 });

  // Linked to a user by hand, to see that neither leaving nor coming back undoes it.
  await service.db
    .update(directoryEntries)
    .set({ linkedUserId: admin.userId })
    .where(eq(directoryEntries.id, sun?.id ?? ''));
  // Sun is gone and Qian has her number T1. This is no conflict: Sun's entry comes from the same
  // source, and only entries of other origin, people in conflict and those earlier in the pull
  // hold on to a number.
  await write('qian,钱伟,教师,T1,,,maths');
  const leaving = await previewDirectorySync(sourceId);
  expect(leaving.summary).toMatchObject({ updated: 1, inactivated: 1 });
  await expect(apply(again)).rejects.toMatchObject({ status: 409 }); // would bring her back
  await apply(leaving);
  expect(await entries()).toMatchObject([{ status: 'INACTIVE', linkedUserId: admin.userId }, { staffNo: 'T1' }]);

  // She comes back with another number and title, and must get her old row again, link included.
  await write('sun,孙悦,组长,T2,,,maths', 'qian,钱伟,教师,T1,,,maths');
  await apply(await previewDirectorySync(sourceId));
  expect(await entries()).toMatchObject([
    { id: sun?.id, status: 'ACTIVE', title: '组长', linkedUserId: admin.userId },
    { staffNo: 'T1' },
  ]);
});

test('a pull that breaks off, or finds nobody, changes nothing and says so', async () => {
  const { sourceId, write, entries, config, providerId } = await openSchool();
  await write('sun,孙悦,教师,T1');
  const ready = await previewDirectorySync(sourceId);
  await write('sun,孙悦,教师,T1', '中断');
  await expect(previewDirectorySync(sourceId)).rejects.toThrow('中断');
  await write('');
  await expect(previewDirectorySync(sourceId)).rejects.toThrow('没有成员');
  // Newest first. Failed pulls are kept as runs of their own and don't expire the preview that was
  // ready before them.
  expect((await listDirectorySyncRuns()).map(({ status, errorCode }) => errorCode ?? status)).toEqual([
    'EMPTY_DIRECTORY',
    'CONNECTION_LOST',
    'PREVIEW_READY',
  ]);
  expect(await entries()).toEqual([]);

  // As if a pull had begun and had a minute left: the source can't be taken a second time.
  await service.db.update(directorySyncSources).set({ pullingUntil: new Date(Date.now() + 60_000) });
  await expect(previewDirectorySync(sourceId)).rejects.toMatchObject({ code: 'PULL_RUNNING' });
  await saveDirectorySyncSource(providerId, { ...config, status: 'DISABLED' });
  await expect(previewDirectorySync(sourceId)).rejects.toMatchObject({ status: 409 });

  // Only the time is moved, the stored status still says PREVIEW_READY: applying has to compare
  // the time itself.
  const past = new Date(Date.now() - 1000);
  await service.db.update(directorySyncRuns).set({ expiresAt: past }).where(eq(directorySyncRuns.id, ready.id));
  await expect(apply(ready)).rejects.toMatchObject({ code: 'RESOURCE_STATE_CONFLICT' });
});

test('only what was shown is applied; many who leave at once are confirmed', async () => {
  const { accountId, sourceId, write, entries } = await openSchool();
  await write(...staff(12));
  const shown = await previewDirectorySync(sourceId);
  // T3 is also the number of u3, who was still to be created in the preview above. Worked out
  // anew, u3 becomes a conflict, so the changes no longer match those shown.
  const byHand = { accountId, displayName: '手工录入', staffNo: 'T3' };
  const ownId = await insertRow(service.db, directoryEntries, byHand);
  await expect(apply(shown)).rejects.toThrow('通讯录已变化，请重新同步');

  const next = await previewDirectorySync(sourceId);
  // 11 of the 12 people and 2 departments make 13; u3 is the conflict.
  expect(next.summary).toMatchObject({ created: 13, conflicts: 1 });
  const stale = { ...next, version: next.version + 1 };
  await expect(apply(stale)).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  await apply(next);
  await expect(apply(next)).rejects.toMatchObject({ status: 409 });

  // u0 to u4 stay. Of the 11 active people from this source u5 to u11 leave, which is 7: at least
  // 5 and more than 1.1, so a confirmation is asked for.
  await write(...staff(5));
  const leaving = await previewDirectorySync(sourceId);
  expect(leaving.confirmationRequired).toBe(true);
  await expect(apply(leaving)).rejects.toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  await apply(leaving, true);
  const active = (await entries()).filter(({ status }) => status === 'ACTIVE');
  // These are u0, u1, u2, u4 and the entry made by hand, whose version shows that no run has
  // touched it.
  expect(active).toHaveLength(5);
  expect(active.find(({ id }) => id === ownId)).toMatchObject({ displayName: '手工录入', version: 1 });
});

test.each(['no longer synchronises', 'no longer signs in through'])(
  'a new source for the same platform goes on with the people of one that the school %s',
  async (how) => {
    const { accountId, sourceId, providerId, config, write, entries } = await openSchool();
    await write(...staff(3));
    await apply(await previewDirectorySync(sourceId));
    const before = (await entries()).map(({ id }) => id);
    const [provider = expect.unreachable()] = await listSsoProviders();
    if (how === 'no longer synchronises') await saveDirectorySyncSource(providerId, { ...config, status: 'DISABLED' });
    else await updateSsoProvider(provider, { status: 'DISABLED', reason });
    // Another client id but the same tenant, so both sources read what is written for the one
    // issuer.
    const next = await addSource('new secret');
    await write(...staff(2));
    const run = await previewDirectorySync(next.sourceId);
    // Only u2 has left. With 0 created and 0 updated, the other two and both departments were
    // recognised as those of the former source.
    expect(run.summary).toMatchObject({ created: 0, updated: 0, inactivated: 1, conflicts: 0 });
    await apply(run);
    expect((await entries()).map(({ id }) => id)).toEqual(before);
    const units = await service.db.select().from(organizationUnits).where(eq(organizationUnits.accountId, accountId));
    // The units now belong to the new provider.
    expect(units.map((unit) => unit.providerId)).toEqual([next.providerId, next.providerId]);
    // The former source ends up disabled in both cases, also where only signing in was switched
    // off.
    expect((await listDirectorySyncSources()).map(({ status }) => status)).toEqual(['DISABLED', 'ACTIVE']);
  },
);

test('by the hour a preview comes by itself', async () => {
  const { sourceId, write } = await openSchool();
  await write('sun,孙悦,教师,T1');
  await syncDirectories(service.db);
  // A new source isn't due at once.
  expect(await listDirectorySyncRuns()).toEqual([]);
  const due = { nextSyncAt: new Date(Date.now() - 1000) };
  await service.db.update(directorySyncSources).set(due).where(eq(directorySyncSources.id, sourceId));
  await syncDirectories(service.db);
  // The second call finds nothing due, since the first has moved the next time on; hence one run,
  // not two.
  await syncDirectories(service.db);
  expect(await listDirectorySyncRuns()).toMatchObject([{ trigger: 'SCHEDULED', status: 'PREVIEW_READY' }]);
});
