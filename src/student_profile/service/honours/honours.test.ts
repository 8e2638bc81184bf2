/*
 * Drives the honours, keywords and growth targets through the client functions against a running
 * test service. Every test starts with its own teacher, class and student, and mostly checks what
 * happens on repeated, simultaneous or outdated requests.
 */
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  addStudentKeyword,
  archiveStudentHonor,
  createStudentHonor,
  getStudentProfile360,
  removeStudentKeyword,
  setGrowthDimensionTarget,
} from '../../client/student-profile.ts';
import { MOST_KEYWORDS } from '../../contract.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentId: string;

// The order matters: the class needs the teacher and the student needs the class.
beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  studentId = await buildStudent(service.db, teacher.accountId, classId);
  signInAs(service, teacher);
});

const read = () => getStudentProfile360(studentId, { academicYear: '2026-2027', termName: '第一学期' });

test('an honour whose answer was lost is entered once, and leaves the profile when it is archived', async () => {
  const honour = {
    ...{ title: '学习之星', level: 'CLASS' as const, awardedOn: '2026-11-10', issuer: null, description: null },
    reason: '记录学生荣誉',
  };
  // The same key is sent twice, one after the other, as a client does that never got its first
  // answer.
  for (const key of ['same-honour', 'same-honour']) await createStudentHonor(studentId, honour, key);
  const items = (await read()).honors.data?.items ?? [];
  // Matching against an array also compares its length, so a second entry would fail here.
  expect(items).toMatchObject([{ title: '学习之星', awardedOn: '2026-11-10', version: 1 }]);

  const removal = { expectedVersion: 1, reason: '归档学生荣誉' };
  const id = items[0]?.id ?? '';
  // The other student is in the same class, so the teacher has the same rights there and the 404
  // comes from the honour not being that student's.
  const otherId = await buildStudent(service.db, teacher.accountId, classId, { studentNo: '2' });
  await expect(archiveStudentHonor(otherId, id, removal)).rejects.toMatchObject({ status: 404 });
  // Still version 1: the refused attempt must have left the honour untouched.
  await archiveStudentHonor(studentId, id, removal);
  expect((await read()).honors.data?.items ?? []).toEqual([]);
});

test('of keywords there are never more than fit, whoever enters them', async () => {
  const add = (keyword: string) => addStudentKeyword(studentId, { keyword, reason: '维护学生关键词' });
  // All are sent without waiting for one another, three more than fit. allSettled gathers the
  // refusals, where Promise.all would reject at the first.
  const added = await Promise.allSettled(Array.from({ length: MOST_KEYWORDS + 3 }, (_, n) => add(`词${n}`)));
  expect(added.filter(({ status }) => status === 'fulfilled')).toHaveLength(MOST_KEYWORDS);
  const [first] = (await read()).keywords.data?.items ?? [];
  // Removing one frees exactly one place: the next keyword fits and the one after it is refused,
  // so removed keywords do not count.
  await removeStudentKeyword(studentId, first?.id ?? '', { expectedVersion: 1, reason: '移除学生关键词' });
  await add('细心');
  await expect(add('乐于助人')).rejects.toThrow(`最多保留 ${MOST_KEYWORDS} 个关键词`);
});

test('a target that is already so counts as done; another teacher’s is never replaced unseen', async () => {
  const set = (targetValue: number, expectedVersion: number | null) =>
    setGrowthDimensionTarget(classId, {
      ...{ dimensionKey: 'MORAL', targetValue, expectedVersion, reason: '维护班级五育目标' },
    });
  expect(await set(50, null)).toEqual({ version: 1 });
  // The repeat still says null although the target now exists, and the version stays at 1.
  expect(await set(50, null)).toEqual({ version: 1 });
  await expect(set(60, null)).rejects.toMatchObject({ status: 409, code: 'VERSION_CONFLICT' });
  expect(await set(60, 1)).toEqual({ version: 2 });
  // Version 2 is the right one here, so the refusal is due to the value alone.
  await expect(set(1_000_001, 2)).rejects.toMatchObject({ status: 400 });
});
