import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { enterScore, getScoreDetail, listExamScores, listScoreRevisions, reviseScore } from '../client/scores.ts';
import { TOTAL_ITEM } from '../contract/exams.ts';
import type { ScoreRevisionInput } from '../contract/scores.ts';
import { buildExam } from './testing.ts';

const service = runTestService();
let teacher: BuiltTeacher;
let classId: string;
let studentId: string;
let examId: string;

beforeEach(async () => {
  teacher = await buildTeacher(service.db);
  classId = await buildClass(service.db, teacher.accountId, teacher);
  studentId = await buildStudent(service.db, teacher.accountId, classId);
  signInAs(service, teacher);
  examId = await buildExam(service.db, teacher.accountId, teacher, { fullScore: 120 });
});

type Written = Omit<ScoreRevisionInput, 'expectedVersion'>;
const points = (raw: number | null, itemScore = raw): Written => ({
  status: 'PRESENT',
  scores: { raw, objective: null, subjective: null, standard: null },
  items: [{ code: TOTAL_ITEM, selectedOption: null, score: itemScore }],
  reason: '核对纸质成绩单',
});
const absent: Written = { ...points(null), status: 'ABSENT', items: [] };

const onlyRow = async () => (await listExamScores(examId))[0];

test('a score is entered once, then revised, and tells its past', async () => {
  const entry = { studentId, classGroupId: classId, expectedVersion: 0 as const };
  expect(await onlyRow()).toMatchObject({ id: null, scoreStatus: 'MISSING', canEnter: true, canCorrect: false });
  await enterScore(examId, { ...entry, ...points(0) });
  await expect(enterScore(examId, { ...entry, ...points(5) })).rejects.toMatchObject({ code: 'VERSION_CONFLICT' });
  const row = await onlyRow();
  expect(row).toMatchObject({ rawScore: 0, scoreStatus: 'PRESENT', canEnter: false, canCorrect: true });

  const scoreId = row?.id ?? '';
  expect(await getScoreDetail(scoreId)).toMatchObject({
    version: 1,
    rawScore: 0,
    classGroupId: classId,
    student: { id: studentId, fullName: '陈思远' },
    exam: { id: examId, fullScore: 120 },
    items: [{ code: TOTAL_ITEM, fullScore: 120, score: 0 }],
  });
  await reviseScore(scoreId, { expectedVersion: 1, ...points(90.5) });
  await expect(reviseScore(scoreId, { expectedVersion: 1, ...points(70) })).rejects.toMatchObject({
    code: 'VERSION_CONFLICT',
  });
  await reviseScore(scoreId, { expectedVersion: 2, ...absent, reason: '经核实为缺考' });
  expect(await getScoreDetail(scoreId)).toMatchObject({
    version: 3,
    status: 'ABSENT',
    rawScore: null,
    items: [{ score: null }],
  });
  expect((await listScoreRevisions(scoreId)).map((revision) => [revision.versionBefore, revision.reason])).toEqual([
    [2, '经核实为缺考'],
    [1, '核对纸质成绩单'],
    [0, '核对纸质成绩单'],
  ]);
});

test.each([
  [points(null), '请填写 0 至 120 之间的有效分数。'],
  [points(120.5), '请填写 0 至 120 之间的有效分数。'],
  [points(90, null), `请填写 ${TOTAL_ITEM} 的有效逐题分数。`],
  [points(90, 89.9), '逐题得分之和必须等于总分。'],
  [{ ...points(90), reason: '改 ' }, '请填写修订原因（至少 2 个字）。'],
])('the service refuses %o in the words of the dialog', async (written, message) => {
  const entry = { studentId, classGroupId: classId, expectedVersion: 0 as const, ...written };
  await expect(enterScore(examId, entry)).rejects.toMatchObject({ status: 400, message });
});
