/*
 * Runs account deletion from the request to the purge against a running test service and its
 * database. Teachers, classes and schools are built directly in the database, and the deletion
 * itself is asked for over HTTP. Time is never waited for: tests move `purge_after` into the past
 * and then run the clearing job through the real job runner. What is left is read back with SQL or
 * through the browser of somebody who stays.
 */
import { sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { buildClass, buildStaff, buildStudent } from '#roster/service/testing.ts';
import { runDueJobs } from '#service/jobs.ts';
import { runTestService } from '#service/testing.ts';
import { jobs } from '#start/service/areas.ts';
import { startChallenge, verifyChallenge } from './reauthentication.ts';
import { consoleMembers } from './tables.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, lastCode, openBrowser } from './testing.ts';

const service = runTestService();

/**
 * With a cookie the browser starts out signed in; without one it is a stranger until a login gives
 * it a session, which it keeps for its later requests.
 */
const browser = (cookie?: string) => openBrowser(service.origin, cookie);

/**
 * Starts and verifies the challenge by direct calls, so no code has to be sent or read. The
 * deletion then goes over HTTP with the teacher's own cookie. With `isVerified` false the
 * challenge exists but was never proven, which the endpoint answers with 403.
 */
async function askDeletion({ userId, cookie }: BuiltTeacher, confirmation = '删除账号', isVerified = true) {
  const challenge = await startChallenge(service.db, userId, 'SMS');
  if (isVerified) await verifyChallenge(service.db, challenge.challengeId);
  return browser(cookie)('POST', '/api/me/deletion', { confirmation, ...challenge });
}

const classesOf = async (page: ReturnType<typeof browser>) =>
  (await page('GET', '/api/kelvo/v1/roster/classes')).body.data.map(({ name }: { name: string }) => name);

test('who deletes her account is signed out everywhere; her phone comes back as somebody new, who finds nothing', async () => {
  const lin = await buildTeacher(service.db);
  await buildClass(service.db, lin.accountId, lin, { name: '高一3班' });
  // A second session beside `lin.cookie`, so that the test can tell signing out everywhere from
  // signing out the browser that asked.
  const phone = browser();
  const signIn = async () => {
    await phone('POST', '/api/kelvo/v1/auth/phone/send-code', { phone: lin.phone });
    const code = await lastCode(service.db, lin.phone);
    expect((await phone('POST', '/api/kelvo/v1/auth/phone/login', { phone: lin.phone, code })).status).toBe(200);
    return (await phone('GET', '/api/me')).body.user;
  };
  expect((await signIn()).id).toBe(lin.userId);

  // The blank at the end matters: the schema takes the literal text and trims nothing, so this
  // fails with 400 before the handler touches the challenge.
  expect((await askDeletion(lin, '删除账号 ')).status).toBe(400);
  expect((await askDeletion(lin, '删除账号', false)).status).toBe(403);
  // Neither refusal may have done anything: the session still works and the class is still listed.
  expect(await classesOf(browser(lin.cookie))).toEqual(['高一3班']);
  const deleted = await askDeletion(lin);
  // `purgeAfter` was reckoned a moment before this line, so the quotient is a little under 60,
  // such as 59.99999, and has to be rounded.
  const days = (Date.parse(deleted.body.data.purgeAfter) - Date.now()) / 86_400_000;
  expect(Math.round(days)).toBe(60);
  expect((await browser(lin.cookie)('GET', '/api/me')).status).toBe(401);
  expect((await phone('GET', '/api/me')).status).toBe(401);

  // Makes the codes sent so far an hour old, so that the next sign-in does not ask for a code
  // right after the last one.
  await service.db.execute(sql`update codes set sent_at = now() - interval '1 hour'`);
  // The login identity went with the deletion, so the same phone number no longer leads to the old
  // user and gets a new one.
  expect((await signIn()).id).not.toBe(lin.userId);
  expect(await classesOf(phone)).toEqual([]);
});

test('nobody leaves a school, the console or colleagues without saying who takes over', async () => {
  const [lin, zhou] = [await buildTeacher(service.db), await buildTeacher(service.db)];
  // A deletion that goes through has no `error`, so `toMatchObject` fails on undefined when a
  // refusal is missing.
  const refusal = async (teacher: BuiltTeacher) => (await askDeletion(teacher)).body.error;

  const classId = await buildClass(service.db, lin.accountId, lin, { name: '初二5班' });
  await buildStaff(service.db, classId, zhou, 'SUBJECT');
  expect(await refusal(lin)).toMatchObject({ code: 'CLASS_SHARED', message: expect.stringContaining('初二5班') });

  // `zhou` is now the one admin of a school where `lin` teaches, and is refused for the school
  // rather than for the class.
  await buildSchool(service.db, { admin: zhou, teachers: [lin], name: '青禾学校' });
  expect(await refusal(zhou)).toMatchObject({ code: 'LAST_ADMIN', message: expect.stringContaining('青禾学校') });

  const operator = await buildTeacher(service.db);
  await service.db.insert(consoleMembers).values({ userId: operator.userId, role: 'admin' });
  expect(await refusal(operator)).toMatchObject({ code: 'LAST_ADMIN', message: expect.stringContaining('平台后台') });
  // With a second admin in the console the same request succeeds, which shows that being the last
  // one was what held the operator back.
  await service.db.insert(consoleMembers).values({ userId: zhou.userId, role: 'admin' });
  expect((await askDeletion(operator)).status).toBe(200);
  // `lin` was refused above, so her session must have outlived the attempt.
  expect((await browser(lin.cookie)('GET', '/api/me')).status).toBe(200);
});

/**
 * Empties the queue first, so that no other job runs and no "clear" row of an earlier call is in
 * the way. The new row lies a minute in the past and is therefore due at once.
 */
async function clear() {
  await service.db.execute(sql`delete from jobs`);
  await service.db.execute(
    sql`insert into jobs (key, kind, run_at) values ('clear', 'CLEAR_DELETED_ACCOUNTS', now() - interval '1 minute')`,
  );
  await runDueJobs(service.db, jobs);
}

test('after 60 days everything of hers is gone, and what she did for a school stays without her name', async () => {
  const { db } = service;
  const [lin, zhou] = [await buildTeacher(db), await buildTeacher(db)];
  const school = await buildSchool(db, { admin: zhou, teachers: [lin] });
  const schoolClass = await buildClass(db, school.accountId, lin, { name: '学校的班' });
  const ownClass = await buildClass(db, lin.accountId, lin, { name: '自己的班' });
  await buildStudent(db, lin.accountId, ownClass, { fullName: '王小雨' });
  // Makes a staff row of her own class name a subject of the same account. Such a row would hold
  // the account back, so this covers why the purge deletes classes before accounts.
  await db.execute(sql`
    update class_staff set subject_id = (select id from subjects where account_id = ${lin.accountId} limit 1)
    where class_id = ${ownClass}`);
  const page = browser(lin.cookie);
  const set = { key: 'personal.commonComments', value: ['上课认真'] };
  expect((await page('PUT', '/api/kelvo/v1/preferences', set)).status).toBe(200);
  expect((await askDeletion(lin)).status).toBe(200);

  // Students are counted by name across all accounts, so no other test here may use that name.
  // `accounts` counts what she owns herself and leaves out the school. The casts to int make the
  // counts plain numbers, as `toEqual` compares them.
  const left = async () => {
    const { rows } = await db.execute(sql`
      select display_name as name,
        (select count(*)::int from accounts where owner_user_id = users.id) as accounts,
        (select count(*)::int from students where full_name = '王小雨') as students,
        (select count(*)::int from preferences where user_id = users.id) as preferences,
        (select count(*)::int from classes where id in (${schoolClass}, ${ownClass})) as classes
      from users where id = ${lin.userId}`);
    return rows[0];
  };
  // Her account is deleted but the 60 days are not over, so this run must leave everything, her
  // name included.
  await clear();
  expect(await left()).toEqual({ name: '林晓', accounts: 1, students: 1, preferences: 1, classes: 2 });
  await db.execute(sql`update users set purge_after = now() - interval '1 minute' where id = ${lin.userId}`);
  await clear();
  // The user's row is still found, now under the substitute name. Classes fall from 2 to 1: her
  // own is gone, the school's stays.
  expect(await left()).toEqual({ name: '已注销用户', accounts: 0, students: 0, preferences: 0, classes: 1 });
});

test('a school in which nobody else is ends with her', async () => {
  const { db } = service;
  const [lin, zhou] = [await buildTeacher(db), await buildTeacher(db)];
  // Both founders ask for the same `slug`, so the status tells whether the school still holds it:
  // 409 while it does, 200 once it is free.
  const found = (founder: BuiltTeacher) =>
    browser(founder.cookie)('POST', '/api/kelvo/v2/org/organizations', { name: '山岚小学', slug: 'shanlan' });
  const { id } = (await found(lin)).body.data.organization;
  const { rows } = await db.execute<{ id: string }>(sql`select id from accounts where organization_id = ${id}`);
  const accountId = rows[0]?.id as string;
  const classId = await buildClass(db, accountId, lin, { name: '三年级1班' });
  await buildStudent(db, accountId, classId, { fullName: '周小禾' });
  // `zhou` joins the class from another account, which makes it shared and is enough to refuse the
  // founder.
  await buildStaff(db, classId, zhou, 'SUBJECT', zhou.accountId);
  expect((await askDeletion(lin)).body.error).toMatchObject({
    code: 'CLASS_SHARED',
    message: expect.stringContaining('三年级1班'),
  });
  expect((await found(zhou)).status).toBe(409); // the refusal has left the school as it was

  await db.execute(sql`update class_staff set status = 'REMOVED' where user_id = ${zhou.userId}`);
  expect((await askDeletion(lin)).status).toBe(200);
  // The slug is free as soon as the deletion is accepted, although the school's data is kept until
  // the purge below.
  expect((await found(zhou)).status).toBe(200);
  await db.execute(sql`update users set purge_after = now() - interval '1 minute' where id = ${lin.userId}`);
  await clear();
  const left = await db.execute(sql`select full_name from students where full_name = '周小禾'`);
  expect(left.rows).toEqual([]);
  expect(await classesOf(browser(zhou.cookie))).toEqual([]);
});

test('a class that she has handed on stays with its new teacher', async () => {
  const { db } = service;
  const [lin, zhou] = [await buildTeacher(db), await buildTeacher(db)];
  const classId = await buildClass(db, lin.accountId, lin, { name: '交接的班' });
  await buildStaff(db, classId, zhou, 'SUBJECT', zhou.accountId);
  // The roles are swapped, but the class still lies in `lin`'s personal account. That account
  // would end with her; the purge passes it over because somebody still has access to a class in
  // it.
  await db.execute(sql`update class_staff set role = 'MEMBER' where class_id = ${classId} and user_id = ${lin.userId}`);
  await db.execute(sql`update class_staff set role = 'OWNER' where class_id = ${classId} and user_id = ${zhou.userId}`);
  expect((await askDeletion(lin)).status).toBe(200);
  await db.execute(sql`update users set purge_after = now() - interval '1 minute' where id = ${lin.userId}`);
  await clear();
  expect(await classesOf(browser(zhou.cookie))).toEqual(['交接的班']);
});

// The purge deletes the account's row and leaves the rest to the database. This looks in the
// Postgres catalog for foreign keys to `accounts` that do not cascade, so a new table with a plain
// reference fails here by name.
test('every table that belongs to an account goes with it', async () => {
  const { rows } = await service.db.execute(sql`
    select conrelid::regclass::text as name from pg_constraint
    where contype = 'f' and confrelid = 'accounts'::regclass and confdeltype <> 'c'`);
  expect(rows, 'references accounts on delete cascade').toEqual([]);
});
