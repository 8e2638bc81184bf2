/*
 * Runs the client functions against a test service to show who gets to see protected data and who
 * is refused. Each test starts with a new school in which the homeroom teacher, who is signed in,
 * has a class with one student. The tests change persons with signInAs, whose effect lasts until
 * the next call, so the order of the lines matters. Where time has to pass, or the client offers
 * no way, they write to the database directly.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeEach, expect, test, vi } from 'vitest';
import { createSession, SESSION_COOKIE } from '#core/service/sessions.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { grants } from '#service/tables.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import {
  confirmProfileAccess,
  createProfileAccessRequest,
  getClassProfileAccessLog,
  getProfileAccessStatus,
  getSeatingProfileSnapshot,
  getStudentPrivateDetail,
  getStudentPrivateProfile,
  getStudentProfileSummary,
  saveStudentPrivateProfile,
  unlockSeatingProfile,
  unlockStudentProfile,
} from '../client/private-profile.ts';
import { getSeatingPlan, saveSeatingPlan } from '../client/seating-plan.ts';
import { getStudentRecord, updateStudentBasicInfo } from '../client/students.ts';
import { classMemberships, students } from './tables.ts';
import { buildClass, buildSeatPlan, buildStudent } from './testing.ts';

// Here, where one browser may do both, nothing would be left to test.
vi.mock('#service/this-machine.ts', async (original) => ({
  ...(await original<object>()),
  // The rest of the module stays as it is. Only this answer is fixed, so that the browser that
  // asked for access doesn't also count as the second device.
  seemsOnThisMachine: () => false,
}));

const service = runTestService();
let homeroom: BuiltTeacher;
let administrator: BuiltTeacher;
let colleague: BuiltTeacher;
let accountId: string;
let classId: string;
let studentId: string;
// Building everything anew lets each test begin with expectedVersion 0. The sign-in comes last
// because it needs the account made above.
beforeEach(async () => {
  const { db } = service;
  [homeroom, administrator] = [await buildTeacher(db, { displayName: '林晓' }), await buildTeacher(db)];
  colleague = await buildTeacher(db);
  ({ accountId } = await buildSchool(db, { admin: administrator, teachers: [homeroom, colleague] }));
  classId = await buildClass(db, accountId, homeroom);
  studentId = await buildStudent(db, accountId, classId);
  signInAs(service, homeroom, accountId);
});

const unlock = () => unlockStudentProfile(studentId, { purpose: '安排座位', confirmation: 'VIEW_PRIVATE_PROFILE' });
const observedAt = '2026-09-01T08:00:00.000Z';

test('a private profile opens to the one who unlocked it, and only for a while', async () => {
  const { grantToken } = await unlock();
  const height = { dimensionKey: 'height_cm' as const, value: 152.5, observedAt, confidence: null };
  const change = { expectedVersion: 0, reason: '开学测量', observations: [height] };
  // Only the idempotency key differs between calls, while the change goes on naming version 0.
  const save = (key: string) => saveStudentPrivateProfile(studentId, grantToken, change, key);
  // The first save raises the version from 0 to 1. Repeating the key gives the same result marked
  // as a replay, although version 0 is outdated by then. A new key makes it a new save, which is
  // refused with 409 because the document is at 1.
  expect(await save('save-height-1')).toMatchObject({ version: 1, idempotentReplay: false });
  expect(await save('save-height-1')).toMatchObject({ version: 1, idempotentReplay: true });
  await expect(save('save-height-2')).rejects.toMatchObject({ status: 409 });

  const { dimensions } = await getStudentPrivateProfile(studentId, grantToken);
  // Only the height was saved, so the other two dimensions appear with null for both value and
  // version.
  expect(dimensions.map(({ value, version }) => [value, version])).toEqual([
    [152.5, 1],
    [null, null],
    [null, null],
  ]);
  expect(await getStudentProfileSummary(studentId)).toMatchObject({ completeness: { completed: 1, total: 3 } });

  signInAs(service, administrator, accountId); // may unlock it too, but not with somebody else's grant
  await expect(getStudentPrivateProfile(studentId, grantToken)).rejects.toMatchObject({ status: 410 });
  signInAs(service, homeroom, accountId);
  // Ends the grant at once instead of waiting five minutes. The user and the token are the same
  // that worked above, so only the time can be the reason for the refusal.
  await service.db.update(grants).set({ expiresAt: new Date() }).where(eq(grants.target, studentId));
  await expect(getStudentPrivateProfile(studentId, grantToken)).rejects.toMatchObject({ status: 410 });
});

test('sensitive details wait for the confirmation of the same person, and leave a trace', async () => {
  await updateStudentBasicInfo(studentId, 1, {
    extendedInfo: { idCardNumber: '330106201203180000', nativePlace: '杭州' },
  });
  // Searches the whole answer as text, so the number may not turn up under any field at all.
  expect(JSON.stringify(await getStudentRecord(studentId))).not.toContain('330106');

  const { token } = await createProfileAccessRequest(studentId);
  expect(await getProfileAccessStatus(token)).toEqual({ status: 'WAITING' });
  await expect(getStudentPrivateDetail(studentId, token)).rejects.toMatchObject({ status: 410 });
  // Even an administrator can't confirm for somebody else: the token belongs to the user who
  // asked.
  signInAs(service, administrator);
  await expect(confirmProfileAccess(token)).rejects.toMatchObject({ status: 410 });

  signInAs(service, homeroom);
  // This is the right person but still the browser that asked, so the refusal comes from the
  // device check and not from the token.
  await expect(confirmProfileAccess(token)).rejects.toThrow('还没有收到手机上的确认');
  // A second session of the same user stands for the phone.
  const { token: phoneSession } = await createSession(service.db, homeroom.userId, {});
  signInAs(service, { ...homeroom, cookie: `${SESSION_COOKIE}=${phoneSession}` }); // it names no account
  await confirmProfileAccess(token);
  signInAs(service, homeroom, accountId);
  expect(await getStudentPrivateDetail(studentId, token)).toMatchObject({
    extendedInfo: { idCardNumber: '330106201203180000', nativePlace: '杭州' },
  });
  // The token is confirmed and still valid here, so only the other student can be the reason for
  // the refusal.
  const otherId = await buildStudent(service.db, accountId, classId);
  await expect(getStudentPrivateDetail(otherId, token)).rejects.toMatchObject({ status: 410 });

  // This second request is never confirmed. It leads the log as the latest, with neither name nor
  // time.
  await createProfileAccessRequest(studentId);
  const confirmed = { confirmByName: '林晓', studentName: '陈思远', confirmAt: expect.any(String) };
  expect(await getClassProfileAccessLog(classId)).toMatchObject([{ confirmByName: null, confirmAt: null }, confirmed]);
  // Makes both requests six minutes older. The unconfirmed one drops out because nobody can
  // confirm it any more, while the confirmed one stays in the log whatever its age.
  await service.db.execute(sql`update profile_access set asked_at = asked_at - interval '6 minutes'`);
  expect(await getClassProfileAccessLog(classId)).toMatchObject([confirmed]);
});

test('seating reads the whole class at once', async () => {
  // This student has no observations and is there to show that the coverage counts the whole
  // class.
  await buildStudent(service.db, accountId, classId, { studentNo: '2' });
  const { grantToken: own } = await unlock();
  const talking = { dimensionKey: 'talking_tendency' as const, value: 'HIGH' as const, observedAt, confidence: 0.8 };
  const change = { expectedVersion: 0, reason: '课堂观察', observations: [talking] };
  await saveStudentPrivateProfile(studentId, own, change, 'save-talking-1');

  const purpose = '为当前班级生成排座建议';
  const { grantToken } = await unlockSeatingProfile(classId, {
    purpose,
    confirmation: 'OKZ_VZKFNUR_CGRONWH_UIT_TABFEYJ',
  });
  const { coverage, students, expiresAt } = await getSeatingProfileSnapshot(classId, grantToken);
  expect(Date.parse(expiresAt) - Date.now()).toBeGreaterThan(60 * 60 * 1000); // whoever works on the seats has time
  // Two students with three dimensions each make 6 possible values, of which the one talking
  // tendency is present.
  expect(coverage).toEqual({ studentsTotal: 2, studentsWithProfile: 1, valuesPresent: 1, valuesPossible: 6 });
  expect(students[0]).toEqual({
    studentId,
    features: { heightCm: null, frontSeatNeed: null, talkingTendency: 'HIGH' },
  });
});

test('who founds a club and lists a colleague’s student learns the name and nothing else', async () => {
  const { db } = service;
  await db.update(students).set({ dormitory: '3号楼 412' }).where(eq(students.id, studentId));
  const avatar = `/api/kelvo/v1/roster/students/${studentId}/avatar`;
  const bytes = { 'content-type': 'application/octet-stream' };
  await fetch(`${avatar}/content`, { method: 'PUT', headers: bytes, body: PIXEL });
  const { grantToken: own } = await unlock();
  const height = { dimensionKey: 'height_cm' as const, value: 152.5, observedAt, confidence: null };
  const change = { expectedVersion: 0, reason: '开学测量', observations: [height] };
  await saveStudentPrivateProfile(studentId, own, change, 'height-of-one');
  // Gives the height that the snapshot shows for the student, and the number of values in the
  // whole snapshot. The second shows that nothing is given away through the coverage either.
  const heightIn = async (openedId: string) => {
    const confirmation = 'OKZ_VZKFNUR_CGRONWH_UIT_TABFEYJ';
    const { grantToken } = await unlockSeatingProfile(openedId, { purpose: '为当前班级生成排座建议', confirmation });
    const { students: listed, coverage } = await getSeatingProfileSnapshot(openedId, grantToken);
    return [listed.find((student) => student.studentId === studentId)?.features.heightCm, coverage.valuesPresent];
  };

  // The same student joins two clubs that differ only in their founder. The colleague gets the
  // name alone, while the homeroom teacher, whose class the student belongs to, sees everything in
  // the club too.
  for (const founder of [colleague, homeroom]) {
    const known = founder === homeroom;
    const clubId = await buildClass(db, accountId, founder, { name: `合唱团${known}`, type: 'CLUB' });
    // Written directly, and in addition to the membership in the homeroom class, which stays.
    await db.insert(classMemberships).values({ classId: clubId, classType: 'CLUB', studentId });
    signInAs(service, founder, accountId);
    expect(await heightIn(clubId)).toEqual(known ? [152.5, 1] : [null, 0]);
    expect(await getStudentRecord(studentId)).toMatchObject({
      fullName: '陈思远',
      dormitory: known ? '3号楼 412' : null,
    });
    expect((await (await fetch(avatar)).json()).data).toMatchObject({ hasCustomAvatar: known, useRealAvatar: known });
    expect((await fetch(`${avatar}/content`)).status).toBe(known ? 200 : 403);
  }
});

test('of two seating plans saved at the same time one is refused', async () => {
  expect(await getSeatingPlan(classId)).toEqual({ classId, version: 0, plan: null });
  const plan = buildSeatPlan([studentId]);
  // Different keys make these two separate saves, not a repetition of one. Both name version 0, so
  // whichever comes second finds version 1 and is refused. Which one that is isn't fixed, hence
  // the sorting below.
  const saves = await Promise.allSettled(
    ['plan-save-a', 'plan-save-b'].map((key) => saveSeatingPlan(classId, { expectedVersion: 0, plan }, key)),
  );
  expect(saves.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const saved = await getSeatingPlan(classId);
  expect(saved).toMatchObject({ version: 1, plan });
  // Saving again raises the version but keeps the id of the plan. The check for id is for the
  // type, since the answer for a class without a plan has none.
  const next = await saveSeatingPlan(classId, { expectedVersion: 1, plan }, 'plan-save-c');
  expect(next).toMatchObject({ version: 2, id: 'id' in saved && saved.id });
});
