/*
 * Tests the directory of teachers through the client and the HTTP interface: stages, counts,
 * search, contacts, export, tags and notes. The accounts made in `beforeAll` are shared, and what
 * one test adds stays for the next, so order matters. Facts are derived from events and
 * memberships, and tests renew them where they rely on fresh ones. `detailOf` and `list` sign in
 * as the given operator before they ask, and that sign-in remains for the calls that follow.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeAll, expect, test } from 'vitest';
import { loginIdentities, users } from '#core/service/tables.ts';
import { usageEvents } from '#core/service/telemetry-tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { auditEvents } from '#service/tables.ts';
import { runTestService } from '#service/testing.ts';
import {
  addPlatformUserNote,
  exportPlatformUsersCsv,
  fetchPlatformUser,
  listPlatformUsers,
  setPlatformUserTag,
} from '../../client/platform-api.ts';
import type { TagCoverageOverview, TagUserList } from '../../contract/people.ts';
import { type BuiltOperator, buildOperator } from '../testing.ts';
import { leaveDirectory, renewActiveFacts, renewAllFacts, renewFacts } from './facts.ts';

const service = runTestService();
let admin: BuiltOperator;
let viewer: BuiltOperator;
let homeroom: BuiltTeacher;
let colleague: BuiltTeacher;

const DAY_MS = 86_400_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

beforeAll(async () => {
  const { db } = service;
  admin = await buildOperator(db, 'admin', '何静');
  viewer = await buildOperator(db, 'viewer');
  // The full-width equals sign and the phone number in this name are there for the test of the
  // export.
  homeroom = await buildTeacher(db, { displayName: '＝林晓 １39 1234 5678' });
  colleague = await buildTeacher(db, { displayName: '周明' });
  const classId = await buildClass(db, homeroom.accountId, homeroom);
  await buildStaff(db, classId, colleague, 'SUBJECT');
  // Ten students bring both teachers of the class to the stage `ten_students` before they have
  // done anything. Their common name is what the last test looks for.
  for (let made = 0; made < 10; made += 1) {
    await buildStudent(db, homeroom.accountId, classId, { fullName: '保密学生', studentNo: `S${made}` });
  }
});

/**
 * Numbers the events, so that each has its own id.
 */
let events = 0;
/**
 * Only a missing result becomes 'SUCCESS'. An explicit null is stored as null, as for page views.
 */
const didOn = ({ userId }: BuiltTeacher, eventName: string, at: Date, result: string | null = 'SUCCESS') =>
  service.db.insert(usageEvents).values({ eventId: `event-${events++}`, userId, eventName, at, result });

/**
 * The default is read at each call, by which time `beforeAll` has set `admin`.
 */
const detailOf = async ({ userId }: { userId: number }, by = admin) => {
  signInAs(service, by);
  return fetchPlatformUser(userId);
};
const list = async (filter: Parameters<typeof listPlatformUsers>[0], by = admin) => {
  signInAs(service, by);
  return listPlatformUsers(filter);
};

test('the stage is the furthest one reached; a later day of use after the first teaching completes it', async () => {
  expect((await detailOf(colleague)).activationStage).toMatchObject({ key: 'ten_students', dataState: 'COMPLETE' });
  expect(await detailOf(colleague)).toMatchObject({ classCount: 1, studentCount: 10, usageEvents30d: 0 });

  // Neither a page view nor a failed submission counts as teaching, so the stage stays.
  await didOn(colleague, 'page_view', new Date(), null);
  await didOn(colleague, 'attendance_submitted', daysAgo(0), 'FAILURE');
  expect((await detailOf(colleague)).activationStage.key).toBe('ten_students');

  // A successful submission two days ago is the first teaching. What she did today then falls on a
  // later day, which completes the last stage.
  await didOn(colleague, 'attendance_submitted', daysAgo(2));
  const { activationStage, ruleSegments } = await detailOf(colleague);
  expect(activationStage).toMatchObject({ key: 'second_active_day', order: 10, completed: true });
  expect(ruleSegments.filter(({ matched }) => matched)).toEqual([]);
});

test('the time of each stage is the first one ever known, whatever is deleted, joined or forgotten later', async () => {
  const { db } = service;
  const member = await buildTeacher(db);
  const { userId } = member;
  await didOn(member, 'student_import_opened', daysAgo(40));
  await didOn(member, 'attendance_submitted', daysAgo(35));
  await renewFacts(db, [userId]);
  // Renews first, then gives for each stage the whole days since it was reached, or null. The
  // ordinality keeps the stages in their stored order.
  const times = async () => {
    await renewFacts(db, [userId]);
    const { rows } = await db.execute<{ days: (number | null)[] }>(sql`
      select array(select extract(day from now() - at)::int from unnest(reached_at) with ordinality s (at, n) order by n)
        as days from teacher_facts where user_id = ${userId}`);
    return rows[0]?.days;
  };
  // The fourth place comes from the opened import 40 days ago, the ninth from the attendance 35
  // days ago.
  const before = [0, null, null, 40, null, null, null, null, 35, null];
  expect(await times()).toEqual(before);

  // As an older version left it: without the stages on the way.
  await db.execute(
    sql`update teacher_facts set reached_at = array_fill(null::timestamptz, array[10]) where user_id = ${userId}`,
  );
  // With the stored times wiped, the same ones must come back from the events.
  expect(await times()).toEqual(before);

  const classId = await buildClass(db, homeroom.accountId, homeroom);
  // The class is made older than her membership. The second place must still become 0, the day she
  // joined, and not 20.
  await db.execute(sql`update classes set created_at = ${daysAgo(20).toISOString()} where id = ${classId}`);
  await buildStaff(db, classId, member, 'SUBJECT');
  await didOn(member, 'page_view', daysAgo(3), null);
  await didOn(member, 'page_view', daysAgo(2), null);
  // Of the two page views after the teaching, the earlier one counts, so the last place becomes 3.
  const after = before.map((count, index) => (index === 1 ? 0 : index === 9 ? 3 : count));
  expect(await times()).toEqual(after);

  // With the class and the events gone, only the stored row still knows these times, and renewing
  // must not lose them.
  await db.execute(sql`delete from classes where id = ${classId}`);
  await db.delete(usageEvents).where(eq(usageEvents.userId, userId));
  expect(await times()).toEqual(after);
});

test('all uses stay counted when the events have been removed', async () => {
  const busy = await buildTeacher(service.db);
  // One of four lies within 30 days, and the one 95 days back is removed below.
  for (const days of [1, 40, 40, 95]) await didOn(busy, 'seating_saved', daysAgo(days));
  expect(await detailOf(busy)).toMatchObject({ usageEvents30d: 1, usageEvents: 4 });
  await service.db.delete(usageEvents).where(sql`user_id = ${busy.userId} and at < now() - interval '90 days'`);
  await renewFacts(service.db, [busy.userId]);
  // Three old events remain, so counting the rows anew would give 4. The expected 5 shows that the
  // removed one is still counted.
  await didOn(busy, 'seating_saved', new Date());
  expect(await detailOf(busy)).toMatchObject({ usageEvents30d: 2, usageEvents: 5 });
});

test('the directory holds teachers with an account alone, and knows a newcomer within a minute', async () => {
  const { db } = service;
  const newcomer = await buildTeacher(db, { displayName: '新来的' });
  const child = await buildTeacher(db, { displayName: '学生账号' });
  // The account is complete in all but its kind, so the kind alone must keep it out.
  await db.update(users).set({ kind: 'STUDENT' }).where(eq(users.id, child.userId));
  await renewActiveFacts(db);
  const { users: found, totalUsers } = await list({});
  // The newest account comes first.
  expect(found[0]?.userId).toBe(newcomer.userId);
  expect(found.map(({ userId }) => userId)).not.toContain(child.userId);
  // Everybody fits on one page here, so the total must equal the length of the list.
  expect(totalUsers).toBe(found.length);

  // Leaving takes effect in the search at once, without another renewal.
  await leaveDirectory(db, { userId: newcomer.userId, purgeAfter: new Date() });
  expect((await list({ query: '新来的' })).users).toEqual([]);
});

test('a search goes by the form of its text; contacts are masked, and an address is not guessed by viewers', async () => {
  await service.db
    .insert(loginIdentities)
    .values({ userId: colleague.userId, kind: 'EMAIL', subject: 'zhou.ming@qinghe.cn' });
  await renewAllFacts(service.db);
  const only = [expect.objectContaining({ userId: colleague.userId, email: 'z****@qinghe.cn' })];
  const { phone, userId } = colleague;
  // The same number as people write it: with a space, and with the country code in several forms.
  const phones = [phone, `${phone.slice(0, 3)} ${phone.slice(3)}`, `+86${phone}`, `+86 ${phone}`, `0086-${phone}`];
  // `#` and a number means the user id. The last query is part of an address, in other letter
  // case.
  for (const query of ['周明', ...phones, `#${userId}`, 'Ming@qing']) {
    expect((await list({ query })).users, query).toEqual(only);
  }
  const { userId: foreigner } = await buildTeacher(service.db, { displayName: 'Anna 老师' });
  await renewAllFacts(service.db);
  expect((await list({ query: 'aNNa 老' })).users).toMatchObject([{ userId: foreigner }]);
  // A viewer finds an address only by its whole text. A part finds nothing, though it does for the
  // admin.
  expect((await list({ query: 'Ming@qing' }, viewer)).users).toEqual([]);
  expect((await list({ query: 'zhou.ming@qinghe.cn' }, viewer)).users).toEqual(only);
  // The percent sign is searched for as itself; as a wildcard it would match everybody.
  expect((await list({ query: '%' })).users).toEqual([]);
  // Unknown values must match nobody rather than be ignored. `toString` is a name that every plain
  // object inherits, so a careless lookup would find it.
  for (const filter of [{ plan: 'GOLD' }, { segment: 'toString' }, { activation: 'never' }]) {
    expect((await list(filter)).totalUsers).toBe(0);
  }
});

test('a whole contact is shown to who works with teachers, and noted once a day', async () => {
  expect((await detailOf(homeroom, viewer)).registrationLabel).toMatch(/^139\*{4}\d{4}$/);
  // Two looks by the admin leave one entry, and the viewer's masked look leaves none.
  await detailOf(homeroom);
  expect((await detailOf(homeroom)).registrationLabel).toBe(homeroom.phone);
  const looks = sql`action = 'platform.users.contact' and target = ${String(homeroom.userId)}`;
  expect(await service.db.$count(auditEvents, looks)).toBe(1);
});

test('the exported table opens as text, without numbers that people wrote into their names', async () => {
  await renewAllFacts(service.db);
  signInAs(service, admin);
  const columns = ['displayName', 'classCount'];
  const { blob, rowCount } = await exportPlatformUsersCsv({ query: String(homeroom.userId), columns });
  // Read as bytes, because `text()` of a blob would drop the byte order mark that the next line
  // expects.
  const bytes = Buffer.from(await blob.arrayBuffer());
  // The full-width sign has become a plain `=`, with an apostrophe before it so that a spreadsheet
  // doesn't take the name for a formula. The phone number in the name is replaced.
  expect(bytes.toString()).toBe('\ufeff"显示名","班级数"\r\n"\'=林晓 [已隐去]","1"');
  expect(rowCount).toBe(1);
});

test('tags of the same name are one; notes are added and never travel into the audit', async () => {
  const { userId } = homeroom;
  signInAs(service, admin);
  const first = await setPlatformUserTag({ userId, name: ' VIP ', enabled: true });
  expect(first).toMatchObject({ changed: true, tag: { name: 'VIP' } });
  // Case doesn't make a new tag: the answer is the first one with its spelling, and nothing
  // changed.
  expect(await setPlatformUserTag({ userId, name: 'vip', enabled: true })).toEqual({
    ...first,
    changed: false,
  });
  await addPlatformUserNote({ userId, note: ' 喜欢座位表 ' });
  expect(await detailOf(homeroom)).toMatchObject({
    manualTags: [{ name: 'VIP' }],
    notes: [{ note: '喜欢座位表', authorName: '何静' }],
  });

  // Asks with the viewer's cookie directly, so the admin stays signed in for the client.
  const read = async <Answer>(path: string) => {
    const answer = await fetch(`${service.origin}/api/kelvo/v1/platform/user-tags/${path}`, {
      headers: { cookie: viewer.cookie },
    });
    return (await answer.json()).data as Answer;
  };
  // The query narrows the items and the matched tags, while the totals still cover everything.
  const overview = await read<TagCoverageOverview>('overview?query=nothing');
  expect(overview).toMatchObject({ totals: { taggedUsers: 1, tags: 1 }, matchedTags: 0, items: [] });
  const [tag] = (await read<TagCoverageOverview>('overview')).items;
  expect(tag).toMatchObject({ name: 'VIP', users: 1 });
  expect((await read<TagUserList>(`users?scope=tag&tag=${tag?.key}`)).users).toMatchObject([{ userId }]);
  const untagged = await read<TagUserList>('users?scope=untagged');
  expect(untagged.users.map((user) => user.userId)).not.toContain(userId);

  signInAs(service, admin);
  expect(await setPlatformUserTag({ userId, name: 'Vip', enabled: false })).toMatchObject({ changed: true });
  // Removing a tag that doesn't exist changes nothing and is no error.
  expect(await setPlatformUserTag({ userId, name: '没有', enabled: false })).toEqual({ changed: false });
  // The whole audit table as text, so the note would be found in whichever column it stood.
  const noted = JSON.stringify(await service.db.select().from(auditEvents));
  expect(noted).not.toContain('喜欢座位表');
});

test('no answer holds a name of a pupil', async () => {
  const paths = [
    'users',
    `users/${homeroom.userId}`,
    'users/export?columns=displayName,studentCount',
    'user-tags/overview',
  ];
  // Each path must answer 200 first, since an error without the name would pass the check for
  // nothing.
  for (const path of [...paths, 'user-tags/users?scope=untagged', 'invitations/overview', 'invitations/links']) {
    const url = `${service.origin}/api/kelvo/v1/platform/${path}`;
    const answer = await fetch(url, { headers: { cookie: admin.cookie } });
    expect(answer.status, path).toBe(200);
    expect(await answer.text()).not.toContain('保密学生');
  }
});
