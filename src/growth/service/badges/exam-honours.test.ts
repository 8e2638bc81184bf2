/*
 * Tests how published exam scores become honours, from draft to finalized settlement, and what
 * later changes do to them. The fixture is a grade of three students in two classes, because ranks
 * and completeness are judged over the whole grade and not just the class that settles. Helpers
 * sit exams, draft, settle and revise through the client, then read back badge names or settlement
 * states. Several tests run two requests at once to check that their outcome does not depend on
 * luck.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildTeacher, signInAs } from '#core/service/testing.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { publishExam, withdrawExam } from '#grades/client/exams.ts';
import { reviseScore } from '#grades/client/scores.ts';
import { TOTAL_ITEM } from '#grades/contract/exams.ts';
import { buildExam, buildScore } from '#grades/service/testing.ts';
import { createClass } from '#roster/service/classes.ts';
import { buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  createExamHonourDraft,
  fetchAchievementBook,
  fetchExamHonourSetup,
  finalizeExamHonour,
} from '../../client/achievements.ts';
import type { ExamHonourDraftRequest } from '../../contract/achievements.ts';
import { examHonours } from '../tables.ts';
import { forgetHonourDrafts } from './exam-honours.ts';

const service = runTestService();
let teacher: BuiltTeacher;
/** Two classes of one grade, and the students of the first. */
let classId: string;
let neighbourId: string;
let studentIds: string[];
let neighbour: string;
beforeEach(async () => {
  const { db } = service;
  teacher = await buildTeacher(db);
  const make = async (name: string) =>
    (await createClass(db, teacher, { name, code: `2025-${name}`, groupType: 'CLASS' })).id;
  // Both codes begin with the same year and both names with the same grade; the cohort of 3
  // expected below spans the two classes.
  [classId, neighbourId] = [await make('初二3班'), await make('初二5班')];
  const add = (studentNo: string) => buildStudent(db, teacher.accountId, classId, { studentNo });
  studentIds = [await add('1'), await add('2')];
  neighbour = await buildStudent(db, teacher.accountId, neighbourId, { studentNo: '3' });
  signInAs(service, teacher);
});

/** A published exam with the scores of the two students and, unless it is left out, of their neighbour. */
async function sit(subjectName: string, points: (number | 'EXEMPT')[]) {
  const exam = { subjectCode: subjectName, subjectName, occurredOn: shanghaiToday() };
  const examId = await buildExam(service.db, teacher.accountId, teacher, exam);
  const students = [...studentIds, neighbour];
  const scoreIds: string[] = [];
  // The first two scores belong to the tested class and the third to the neighbour. Passing just
  // two leaves the neighbour without a record.
  for (const [index, score] of points.entries()) {
    const own = index < 2 ? classId : neighbourId;
    scoreIds.push(await buildScore(service.db, examId, own, students[index] as string, score));
  }
  await publishExam(examId);
  return { examId, scoreIds };
}

/**
 * Fields in `change` come last and so replace the defaults, such as `supersedesAssessmentId`.
 */
const draft = (examIds: string[], change: Partial<ExamHonourDraftRequest> = {}) =>
  createExamHonourDraft({
    ...{ classId, title: '期中荣誉', examIds, passingRate: 0.6, excellentRate: 0.85 },
    ...{ comparisonAssessmentId: null, supersedesAssessmentId: null },
    ...change,
  });

const settle = async (...args: Parameters<typeof draft>) => (await finalizeExamHonour((await draft(...args)).id)).id;

/**
 * The fixed `expectedVersion` fits a score that has not been revised yet, so a test should call
 * this once for each score.
 */
const revise = (scoreId: string, raw: number) =>
  reviseScore(scoreId, {
    ...{ expectedVersion: 1, status: 'PRESENT', reason: '核对试卷后更正' },
    items: [{ code: TOTAL_ITEM, selectedOption: null, score: raw }],
    scores: { raw, objective: null, subjective: null, standard: null },
  });

/** The exam badges of a book, as "EARNED 单科第一 2". */
async function honoursOf(studentId?: string) {
  const { badges } = await fetchAchievementBook(classId, studentId);
  return badges
    .filter(({ family }) => family.startsWith('exam-'))
    .map(({ status, name, earnedCount }) => `${status} ${name} ${earnedCount}`);
}

/**
 * Newest settlement first; drafts do not appear.
 */
const states = async () => (await fetchExamHonourSetup(classId)).priorAssessments.map(({ id, status }) => [id, status]);

test('an exam is settled when the whole grade has a record; until then the words say who lacks one', async () => {
  expect(await fetchExamHonourSetup(classId)).toMatchObject({ state: 'READY', cohortSize: 3, eligibleExams: [] });
  const { examId } = await sit('数学', [90, 70]);
  expect(await fetchExamHonourSetup(classId)).toMatchObject({
    state: 'COHORT_UNAVAILABLE',
    unavailableReason: expect.stringContaining('初二5班 1 名'),
    eligibleExams: [],
  });
  // Drafting is refused for the same reason that the setup reports, so calling it directly does
  // not get round the check.
  await expect(draft([examId])).rejects.toThrow('初二5班 1 名');
  // An exemption counts as a record, which completes the grade without a score.
  await buildScore(service.db, examId, neighbourId, neighbour, 'EXEMPT');
  expect(await fetchExamHonourSetup(classId)).toMatchObject({
    ...{ state: 'READY', canManage: true, gradeLevel: '八年级' },
    eligibleExams: [{ id: examId, subjectName: '数学', fullScore: 100, cohortSize: 3 }],
  });
  expect(await draft([examId])).toMatchObject({ status: 'DRAFT', cohortSize: 3 });

  // A club belongs to no grade, so there is no cohort to compare with.
  const { id: club } = await createClass(service.db, teacher, { name: '合唱团', code: 'CHOIR', groupType: 'CLUB' });
  expect(await fetchExamHonourSetup(club)).toMatchObject({ state: 'GRADE_CONFIGURATION_REQUIRED', cohortSize: null });
});

test('published scores become badges, which wait when one is corrected until the exams are settled again', async () => {
  // The totals are 170, 140 and 165. The first student leads the grade, is second in maths behind
  // 95 and first in Chinese, and reaches the excellent rate exactly with 170 of 200, or 0.85.
  const [math, chinese] = [await sit('数学', [90, 90, 95]), await sit('语文', [80, 50, 70])];
  const examIds = [math.examId, chinese.examId];
  const first = await settle(examIds);
  const [top = '', low = ''] = studentIds;
  expect(await honoursOf(top)).toEqual([
    'EARNED 同届第一 1',
    'EARNED 单科第一 1',
    'EARNED 单科三甲 1',
    'EARNED 总分优秀 1',
    'EARNED 单科优秀 1',
    'EARNED 单科合格 1',
    'EARNED 科科合格 1',
  ]);
  // A total of 140 of 200 is 0.7 and passes, but 50 in Chinese does not, so the badge for passing
  // every subject is missing. Two places among the top three make the count of 2.
  expect(await honoursOf(low)).toEqual([
    'EARNED 同届三甲 1',
    'EARNED 单科三甲 2',
    'EARNED 单科优秀 1',
    'EARNED 总分合格 1',
  ]);
  // Both totals pass. In single subjects the whole class passes just in maths, hence the counts of
  // 1.
  expect(await honoursOf()).toEqual(['EARNED 总分全员合格 1', 'EARNED 单科全员合格 1', 'EARNED 单科优秀班 1']);

  await revise(chinese.scoreIds[1] as string, 50); // nothing has changed
  expect(await states()).toEqual([[first, 'FINALIZED']]);
  // The corrected score is the neighbour's, yet it invalidates this class's settlement. The
  // neighbour's total rises from 165 to 180, above the 170 that led the grade.
  await revise(chinese.scoreIds[2] as string, 85);
  expect(await states()).toEqual([[first, 'INVALIDATED']]);
  expect((await honoursOf(top))[0]).toBe('UNAVAILABLE 同届第一 0');

  // The new settlement names the one it replaces, which then becomes `SUPERSEDED` and no longer
  // supplies badges.
  const second = await settle(examIds, { supersedesAssessmentId: first });
  expect(await states()).toEqual([
    [second, 'FINALIZED'],
    [first, 'SUPERSEDED'],
  ]);
  expect(await honoursOf(top)).not.toContain('EARNED 同届第一 1');
  // Withdrawing an exam invalidates a settlement just as a corrected score does.
  await withdrawExam(math.examId);
  expect((await states())[0]).toEqual([second, 'INVALIDATED']);
});

test('what changes between the draft and its end is noticed; an exam counts in one settlement alone', async () => {
  const [math, chinese] = [await sit('数学', [90, 80, 70]), await sit('语文', [80, 50, 70])];
  const outdated = await draft([math.examId]);
  // The correction runs beside a new draft of the same exam. Whatever their order, the earlier
  // draft no longer matches the scores and cannot be finalized.
  await Promise.all([revise(math.scoreIds[0] as string, 60), draft([math.examId])]);
  await expect(finalizeExamHonour(outdated.id)).rejects.toThrow('重新建立结算草稿');
  expect(await states()).toEqual([]);

  const both = [math.examId, chinese.examId];
  // Neither draft names the other as replaced. Finalized together, one must still supersede the
  // other, or the same exams would count twice.
  const drafts = [await draft(both), await draft(both)];
  await Promise.all(drafts.map(({ id }) => finalizeExamHonour(id)));
  expect((await states()).map(([, status]) => status)).toEqual(['FINALIZED', 'SUPERSEDED']);
  // Maths is already settled together with Chinese, so a new settlement has to take in both.
  await expect(draft([math.examId])).rejects.toThrow('把其中的语文也一并选上');
  await expect(draft([...both, (await sit('数学', [1, 2, 3])).examId])).rejects.toThrow('每个学科最多选一场');
});

test('of a score corrected while honours are settled by it, one is always told', async () => {
  const { examId, scoreIds } = await sit('数学', [90, 80, 70]);
  const { id } = await draft([examId]);
  // Either request may win, so both outcomes are awaited without throwing, and just the second is
  // kept.
  const [, finalized] = await Promise.allSettled([revise(scoreIds[0] as string, 60), finalizeExamHonour(id)]);
  // If finalizing succeeded, the correction must have invalidated the settlement. If it was
  // refused, no settlement may be listed.
  expect(await states()).toEqual(finalized.status === 'fulfilled' ? [[id, 'INVALIDATED']] : []);
});

test('a draft is forgotten after a week, a settlement never', async () => {
  const { db } = service;
  const { examId } = await sit('数学', [90, 80, 70]);
  // One settlement and one draft are to survive; they are aged 400 and 6 days below, while the
  // third row, a draft, is aged 8.
  const kept = [await settle([examId]), (await draft([examId])).id];
  const old = await draft([examId]);
  const daysAgo = (days: number) => ({ createdAt: new Date(Date.now() - days * 86_400_000) });
  await db
    .update(examHonours)
    .set(daysAgo(400))
    .where(eq(examHonours.id, kept[0] as string));
  await db
    .update(examHonours)
    .set(daysAgo(6))
    .where(eq(examHonours.id, kept[1] as string));
  await db.update(examHonours).set(daysAgo(8)).where(eq(examHonours.id, old.id));
  await forgetHonourDrafts(db);
  const left = await db.select({ id: examHonours.id }).from(examHonours).where(eq(examHonours.classId, classId));
  // Both lists are sorted because the query sets no order.
  expect(left.map((row) => row.id).sort()).toEqual(kept.sort());
});
