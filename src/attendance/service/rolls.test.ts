/*
 * Tests rolls through the client's functions against a running test service, and goes to the
 * database itself where a student or a membership has to change. Each test starts with a new
 * teacher and a class of three, kept in the variables that the helpers below read. Versions tell
 * the story in most tests: 0 means no record yet, and each stored change adds one.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { buildClass, buildStudents } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { fetchAttendanceSession, submitAttendanceBatch, voidAttendanceRecord } from '../client/attendance-session.ts';
import type { MarkableStatus } from '../model/attendance-status.ts';
import { attendanceRecords } from './tables.ts';

const service = runTestService();
const TODAY = shanghaiToday();
let teacher: BuiltTeacher;
let classId: string;
/**
 * In the order of the names given to buildStudents, which is also the order of the rows in a roll:
 * ids[0] belongs to the first row.
 */
let ids: string[];

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  signInAs(service, teacher);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  ids = await buildStudents(service.db, teacher.accountId, classId, ['陈思远', '孙逸', '李希文']);
});

const readRoll = (sessionKey = 'morning', date = TODAY) => fetchAttendanceSession(classId, date, sessionKey);
const statusesOf = async (...roll: Parameters<typeof readRoll>) =>
  (await readRoll(...roll)).map(({ status }) => status);

/**
 * Without a version a mark is sent with 0, as for a student who has no record yet.
 */
type Mark = [studentId: string | undefined, status: MarkableStatus, expectedVersion?: number, note?: string];
/**
 * Each call draws a new key and so counts as a new request. Pass a key to send the same request
 * twice.
 */
const save = (marks: Mark[], { sessionKey = 'morning', date = TODAY, key = randomUuidV4() } = {}) =>
  submitAttendanceBatch(
    {
      classId,
      date,
      sessionKey,
      rows: marks.map(([studentId = '', status, expectedVersion = 0, note]) => ({
        studentId,
        status,
        expectedVersion,
        note,
      })),
    },
    key,
  );
const everybody = (status: MarkableStatus, expectedVersion = 0) => ids.map((id): Mark => [id, status, expectedVersion]);

test('a roll that nobody has called lists the class; once called it keeps who was there, as they were then', async () => {
  const { db } = service;
  // Without a record the roll shows the student's present enrollment status, so this must be set
  // before the first read and before the save that copies it.
  await db
    .update(students)
    .set({ enrollmentStatus: 'LONG_LEAVE' })
    .where(eq(students.id, ids[1] as string));
  expect(await readRoll()).toMatchObject([
    { fullName: '陈思远', recordId: null, status: 'UNKNOWN', version: 0, note: '' },
    { fullName: '孙逸', enrollmentStatus: 'LONG_LEAVE', note: '长期请假' },
    { fullName: '李希文' },
  ]);
  const past = { date: '2026-03-02' };
  // The note goes out with spaces around it and is expected back without them.
  await save(
    [
      [ids[0], 'LATE', 0, ' 堵车 '],
      [ids[1], 'LEAVE'],
    ],
    past,
  ); // the third has joined since, or wasn't expected then
  // Both changes come after the save. The past roll must show neither: the long leave was copied
  // into the record, and a record is listed even when its student is no longer a member.
  await db
    .update(students)
    .set({ enrollmentStatus: 'ATTENDING' })
    .where(eq(students.id, ids[1] as string));
  await db
    .update(classMemberships)
    .set({ status: 'LEFT' })
    .where(eq(classMemberships.studentId, ids[0] as string));

  expect(await readRoll('morning', past.date)).toMatchObject([
    { fullName: '陈思远', status: 'LATE', version: 1, note: '堵车' },
    { fullName: '孙逸', status: 'LEAVE', enrollmentStatus: 'LONG_LEAVE' },
  ]);
  // Nobody called that afternoon, so the present members are listed: two, since the first student
  // has left.
  expect(await statusesOf('afternoon', past.date)).toEqual(['UNKNOWN', 'UNKNOWN']);
});

test('a save replaces what it has seen, touches no other session and leaves equal marks alone', async () => {
  await save(everybody('PRESENT'));
  await save(everybody('ABSENT'), { sessionKey: 'evening' });
  // The count is that of the rows sent, not of those written. The second mark equals the stored
  // one and keeps version 1.
  expect(
    await save([
      [ids[0], 'LATE', 1],
      [ids[1], 'PRESENT', 1],
    ]),
  ).toEqual({ count: 2 });
  expect(await readRoll()).toMatchObject([
    { status: 'LATE', version: 2 },
    { status: 'PRESENT', version: 1 },
    { status: 'PRESENT', version: 1 },
  ]);
  expect(await statusesOf('evening')).toEqual(['ABSENT', 'ABSENT', 'ABSENT']);
});

test('a save that meets the change of another stores nothing', async () => {
  await save(everybody('PRESENT'));
  // Plays the other teacher: the third record is now at version 2, so the next save has the right
  // version for its first row and an old one for its second.
  await save([[ids[2], 'LEAVE', 1]]);
  await expect(
    save([
      [ids[0], 'LATE', 1],
      [ids[2], 'PRESENT', 1],
    ]),
  ).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  // At noon there is no record, which counts as version 0, so 7 can't match and nothing is
  // inserted.
  await expect(save([[ids[0], 'LATE', 7]], { sessionKey: 'noon' })).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  expect(await statusesOf()).toEqual(['PRESENT', 'PRESENT', 'LEAVE']);
});

test('a withdrawn record stays as it is, and whoever has left the class gets no new mark', async () => {
  await save(everybody('PRESENT'));
  const [record] = await readRoll();
  await voidAttendanceRecord(record?.recordId ?? '', 1, '记错了人', randomUuidV4());
  expect(await statusesOf()).toEqual(['VOID', 'PRESENT', 'PRESENT']);
  const closed = { status: 409, code: 'RESOURCE_STATE_CONFLICT' };
  // Refused for its state and not its version, since voidRecord looks for VOID before it compares
  // versions.
  await expect(voidAttendanceRecord(record?.recordId ?? '', 2, '再来一次', randomUuidV4())).rejects.toMatchObject(
    closed,
  );
  await expect(save([[ids[0], 'LATE', 2]])).rejects.toMatchObject(closed);

  await service.db
    .update(classMemberships)
    .set({ status: 'LEFT' })
    .where(eq(classMemberships.studentId, ids[1] as string));
  // Version 1 is the current one, so the missing membership alone causes the refusal.
  await expect(save([[ids[1], 'LATE', 1]])).rejects.toMatchObject(closed);
  expect((await readRoll()).map(({ hasLeft }) => hasLeft)).toEqual([false, true, false]);
  // The first of these students has left, but the mark is equal to the stored one, and saveRoll
  // looks for closed records only among marks that differ.
  await save([
    [ids[1], 'PRESENT', 1],
    [ids[2], 'LATE', 1],
  ]); // what stands already may be sent along
  expect(await statusesOf()).toEqual(['VOID', 'PRESENT', 'LATE']);
});

test.each([
  ['a roll that nobody has called', 0],
  ['a roll that stands', 1],
])('twenty saves at once of %s: one is stored whole, the others are told', async (_, version) => {
  // The version also selects the case: with 0 the saves race to insert, with 1 they race to update
  // records stored here.
  if (version) await save(everybody('PRESENT'));
  const choices: MarkableStatus[] = ['LATE', 'LEAVE', 'ABSENT'];
  const notes = Array.from({ length: 20 }, (_, teacher) => `教师${teacher}`);
  const results = await Promise.allSettled(
    notes.map((note, teacher) => {
      // Each teacher has a note of their own, so no two saves are equal and a loser can't pass as
      // a repeat. Teacher 4 gives the second student choices[(4 + 1) % 3], which is ABSENT.
      const marks = ids.map((id, place): Mark => [id, choices[(teacher + place) % 3] as MarkableStatus, version, note]);
      // Half of the saves send their rows backwards, which could make them wait for each other if
      // saveRoll didn't sort them.
      return save(teacher % 2 ? marks : marks.reverse());
    }),
  );
  // Results keep the order of the calls, so this index is also the number of the teacher whose
  // marks and note must be found in all three rows.
  const winner = results.findIndex(({ status }) => status === 'fulfilled');
  const refusals = results.filter((result) => result.status === 'rejected').map(({ reason }) => reason.code);
  expect(refusals).toEqual(Array(19).fill('VERSION_CONFLICT'));
  expect(await readRoll()).toMatchObject(
    ids.map((studentId, place) => ({
      studentId,
      status: choices[(winner + place) % 3],
      note: notes[winner],
      version: version + 1,
    })),
  );
});

test('a save whose answer was lost can be sent again, with its key or as a new one', async () => {
  const key = randomUuidV4();
  const marks: Mark[] = [
    [ids[0], 'ABSENT'],
    [ids[1], 'PRESENT'],
    [ids[2], 'PRESENT'],
  ];
  await save(marks, { key });
  expect(await save(marks, { key })).toEqual({ count: 3 });
  // A new key makes saveRoll compare again. Version 0 is out of date by now, but equal marks are
  // accepted whatever version they bring.
  expect(await save(marks)).toEqual({ count: 3 });
  await expect(save([[ids[0], 'LATE']], { key })).rejects.toMatchObject({ code: 'IDEMPOTENCY_KEY_REUSED' });
  const stored = await service.db.select().from(attendanceRecords).where(eq(attendanceRecords.classId, classId));
  // Still version 1 everywhere: neither repeat has written anything.
  expect(stored.map(({ version }) => version)).toEqual([1, 1, 1]);
});

/**
 * The student is added when the request is built, the same one for every row, so two of these make
 * a duplicate.
 */
const mark = { expectedVersion: 0, status: 'LATE' };
test.each<[string, object, object[]?]>([
  ['no mark at all', {}, []],
  ['one student twice', {}, [mark, mark]],
  ['a status that nobody can mark', {}, [{ ...mark, status: 'VOID' }]],
  ['a note without end', {}, [{ ...mark, note: '长'.repeat(501) }]],
  ['a day that does not exist', { date: '2026-02-30' }],
  ['a session without a name', { sessionKey: '  ' }],
])('%s is refused', async (_, roll, rows = [mark]) => {
  // The address has one colon where the route is registered with two. The fields of the case come
  // after the defaults and replace them.
  const answer = await fetch('/api/kelvo/v1/daily-work/attendance:batch', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      classId,
      date: TODAY,
      sessionKey: 'morning',
      ...roll,
      rows: rows.map((row) => ({ ...row, studentId: ids[0] })),
    }),
  });
  expect(answer.status).toBe(400);
});
