/*
 * Runs the whole life of a student login against a test service: issued, used once, replaced by an
 * own password, reset, put to rest with an archived student and deleted. Teachers act through the
 * client functions, while the student's steps are posted to the local sign-in page. Before each
 * test a new teacher, class and student are built and the teacher is signed in.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { createSession } from '#core/service/sessions.ts';
import { loginIdentities, sessions, users } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { archiveStudent, permanentlyDeleteStudent } from '#roster/client/students.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { getStudentCredential, issueStudentCredential } from '../../client/student-credentials.ts';

const service = runTestService();
const PHONE = '138 0013 8000';
const OWN_PASSWORD = '自己的新密码123';
let teacher: BuiltTeacher;
let studentId: string;

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  const classId = await buildClass(service.db, teacher.accountId, teacher);
  studentId = await buildStudent(service.db, teacher.accountId, classId);
  signInAs(service, teacher);
});

/**
 * Gives back the status instead of throwing, so that refusals can be compared like successes. On a
 * refusal the tests count on data being absent.
 */
async function send(path: string, body: object) {
  const headers = { 'content-type': 'application/json' };
  const answer = await fetch(`/dev/student${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  return { status: answer.status, data: (await answer.json()).data };
}
async function userOf(alias: string) {
  const [found] = await service.db
    .select({ user: users })
    .from(loginIdentities)
    .innerJoin(users, eq(users.id, loginIdentities.userId))
    .where(eq(loginIdentities.subject, alias));
  return found?.user;
}
const signIn = (account: string, password: string) => send('', { account, password });

test('a temporary password works once; then the student’s own one does, until the next reset', async () => {
  expect(await getStudentCredential(studentId)).toEqual({ loginAlias: null, temporaryPasswordAvailable: false });
  // A malformed phone number is refused before a login is made.
  await expect(issueStudentCredential(studentId, '12345')).rejects.toThrow('请输入正确的手机号');
  const { loginAlias, temporaryPassword } = await issueStudentCredential(studentId, PHONE);
  expect(loginAlias).toMatch(/^stu\d{8}$/);
  expect(await getStudentCredential(studentId)).toEqual({ loginAlias, temporaryPasswordAvailable: true });
  const user = await userOf(loginAlias);
  const userId = user?.id as number;
  // The whole user row is searched, so the plain password may not turn up in any column.
  expect(JSON.stringify(user)).not.toContain(temporaryPassword);

  // Both requests may read the same hash before either uses it up. Only one can then clear it, and
  // the other gets 401. Either may win, hence the sorting.
  const tries = await Promise.all([signIn(loginAlias, temporaryPassword), signIn(loginAlias, temporaryPassword)]);
  expect(tries.map(({ status }) => status).sort()).toEqual([200, 401]);
  expect(await getStudentCredential(studentId)).toEqual({ loginAlias, temporaryPasswordAvailable: false });
  const token = tries.find(({ data }) => data)?.data.token;
  expect(await send('/password', { token, newPassword: OWN_PASSWORD })).toMatchObject({ status: 200 });
  expect(await signIn(loginAlias, OWN_PASSWORD)).toMatchObject({ status: 200, data: { token: null } });

  // Signing in on the local page opens no session, so one is made by hand for the reset to end.
  await createSession(service.db, userId, {});
  // A reset keeps the alias; only the password changes.
  expect(await issueStudentCredential(studentId, PHONE)).toMatchObject({ loginAlias });
  expect(await signIn(loginAlias, OWN_PASSWORD)).toMatchObject({ status: 401 });
  const open = await service.db.select().from(sessions).where(eq(sessions.userId, userId));
  expect(open.map(({ revokedAt }) => revokedAt)).toEqual([expect.any(Date)]);
});

test('the login of an archived student rests, and goes for good with the student', async () => {
  const { loginAlias, temporaryPassword } = await issueStudentCredential(studentId, PHONE);
  const userId = (await userOf(loginAlias))?.id ?? 0;
  await archiveStudent(studentId, { expectedStudentVersion: 1, reason: '转学' });
  // The password is right, so the answer is 403 and not 401: the student learns that the account
  // rests.
  expect(await signIn(loginAlias, temporaryPassword)).toMatchObject({ status: 403 });
  await expect(issueStudentCredential(studentId, PHONE)).rejects.toMatchObject({ status: 409 });
  // Archiving raised the student's version from 1 to 2.
  await permanentlyDeleteStudent(studentId, { expectedStudentVersion: 2, confirmationName: '陈思远' });
  expect(await service.db.select().from(users).where(eq(users.id, userId))).toEqual([]);
  // With the user gone the alias leads nowhere, and the answer is the same as for a wrong
  // password.
  expect(await signIn(loginAlias, temporaryPassword)).toMatchObject({ status: 401 });
});
