/*
 * Settles the honours of a class for chosen exams in two steps that share one `examHonours` row.
 * `draftSettlement` freezes the scores of the whole grade in the row, and `settleDraft` later
 * decides from those frozen scores and marks the row as finalized. The checks on the comparison
 * baseline and on shared exams run in both steps, because other settlements can change between
 * them. `finalizeSettlement` puts the right check and the audit entry around the second step. The
 * row locks guard what follows them only while `db` is one running transaction.
 */
import {
  and,
  arrayContained,
  arrayOverlaps,
  asc,
  eq,
  inArray,
  isNotNull,
  isNull,
  lt,
  ne,
  not,
  or,
  sql,
} from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { publishedScores } from '#grades/service/published-scores.ts';
import { exams } from '#grades/service/tables.ts';
import { classes } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import { keepNewest } from '#service/keep-newest.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import type { ExamHonourDraft, ExamHonourDraftRequest, FinalizedExamHonour } from '../../contract/achievements.ts';
import { decideHonours } from '../../model/exam-honours.ts';
import type { Cohort, FrozenScore } from '../../model/exam-results.ts';
import { examHonours } from '../tables.ts';
import { countByClass, readCohort } from './exam-setup.ts';

const DRAFT_DAYS = 7;

/** Freezes the scores of the whole grade, by which `finalizeSettlement` decides. */
export async function draftSettlement(
  db: Db,
  { user }: { user: { id: number } },
  {
    classId,
    title,
    examIds,
    passingRate,
    excellentRate,
    comparisonAssessmentId: comparisonId,
    supersedesAssessmentId: supersedesId,
  }: ExamHonourDraftRequest,
): Promise<ExamHonourDraft> {
  // Refusals come before `freezeScores`, so a request that cannot succeed takes no locks on exams.
  await demandBaseline(db, classId, comparisonId);
  await demandSettlement(db, classId, supersedesId, 'INVALIDATED', '要替换的结算已不是作废状态，请重新选择');
  await demandWholeSettlements(db, classId, examIds);
  const frozen = await freezeScores(db, classId, examIds);
  // `freezeScores` refuses a grade with gaps, so this count is the full grade and not just the
  // students who happened to have scores.
  const cohortSize = Object.keys(frozen.cohort).length;
  const id = await insertRow(db, examHonours, {
    ...frozen,
    classId,
    title,
    passingRate,
    excellentRate,
    comparisonId,
    supersedesId,
    cohortSize,
    createdBy: user.id,
  });
  // Asks for the missing `finalizedAt` and not for the status DRAFT, so drafts that were
  // invalidated before they were finalized are covered too.
  const isOpen = isNull(examHonours.finalizedAt);
  await keepNewest(db, examHonours, { maker: examHonours.createdBy, userId: user.id, isOpen });
  return { id, status: 'DRAFT', cohortSize, comparisonAssessmentId: comparisonId };
}

/**
 * A null id passes, since both references are optional. Otherwise the row must belong to this
 * class, have the wanted status and carry `finalizedAt`. The last condition matters for
 * INVALIDATED: a draft can get that status without ever having counted, and such a row cannot be
 * replaced.
 */
async function demandSettlement(
  db: Db,
  classId: string,
  id: string | null,
  status: 'FINALIZED' | 'INVALIDATED',
  refusal: string,
) {
  if (!id) return;
  const isThere = and(
    eq(examHonours.id, id),
    eq(examHonours.classId, classId),
    eq(examHonours.status, status),
    isNotNull(examHonours.finalizedAt),
  );
  if ((await db.$count(examHonours, isThere)) === 0) conflict(refusal);
}

const demandBaseline = (db: Db, classId: string, id: string | null) =>
  demandSettlement(db, classId, id, 'FINALIZED', '对比基线已不再有效，请重新选择');

/** A settlement replaces the earlier ones that share an exam, so it must not leave out others of theirs. */
async function demandWholeSettlements(db: Db, classId: string, examIds: string[]) {
  // Looks for a finalized settlement that shares an exam with the choice but is not contained in
  // it. If A and B were settled together, choosing A and C is refused because B would be left
  // behind, while A, B and C, or C alone, pass.
  const [torn] = await db
    .select({ title: examHonours.title, exams: examHonours.exams })
    .from(examHonours)
    .where(
      and(
        eq(examHonours.classId, classId),
        eq(examHonours.status, 'FINALIZED'),
        arrayOverlaps(examHonours.examIds, examIds),
        not(arrayContained(examHonours.examIds, examIds)),
      ),
    );
  if (!torn) return;
  // Names the subjects that still have to be selected, here B's.
  const left = torn.exams.filter(({ id }) => !examIds.includes(id)).map(({ subjectName }) => subjectName);
  const message = `所选考试已在「${torn.title}」中结算；要重新结算，请把其中的${left.join('、')}也一并选上`;
  fail(400, 'INVALID_INPUT', message);
}

/**
 * Collects what the draft stores, or refuses the whole choice. The exam rows are locked in
 * ascending id order, so two drafts that share exams wait for each other instead of deadlocking.
 */
async function freezeScores(db: Db, classId: string, examIds: string[]) {
  // Until the draft is stored no score of these exams changes and none is withdrawn: later changes find the draft.
  await db
    .select({ id: exams.id })
    .from(exams)
    .where(inArray(exams.id, examIds))
    .orderBy(asc(exams.id))
    .for('no key update');
  const { students } = await readCohort(db, classId);
  const scores = await publishedScores(
    db,
    students.map(({ studentId }) => studentId),
    examIds,
  );
  // One score stands for its whole exam, and `undefined` marks an exam without any. With three ids
  // and one such gap, `known` holds 2 of 3 and the choice is refused.
  const chosen = examIds.map((id) => scores.find(({ examId }) => examId === id));
  const known = chosen.filter((exam) => exam !== undefined);
  if (known.length < chosen.length) conflict('所选考试已撤回或没有本届学生的成绩，请重新选择');
  // An exam id that is given twice is refused here as well, because its subject then occurs twice
  // in `known`.
  if (new Set(known.map(({ subjectId }) => subjectId)).size < known.length) {
    fail(400, 'INVALID_INPUT', '每个学科最多选一场考试');
  }
  if (new Set(known.map(({ academicYear }) => academicYear)).size > 1) {
    fail(400, 'INVALID_INPUT', '请选择同一学年的考试');
  }

  const scoreOf = new Map(scores.map((score) => [`${score.examId} ${score.studentId}`, score]));
  const cohort: Cohort = {};
  for (const { studentId, ...student } of students) {
    // Follows the order of `examIds`, as `known` does, so position i in a student's scores, in
    // `exams` and in `examIds` means the same exam. Reordering one of them alone would assign
    // scores to the wrong subject.
    const own = examIds.map((id) => scoreOf.get(`${id} ${studentId}`));
    if (own.every((score) => score !== undefined)) {
      // A raw score of 0 is kept as 0. Only a missing one gives way to the status, so each place
      // holds either a number or the reason why there is none.
      const frozen = own.map(({ rawScore, status }) => rawScore ?? (status as Exclude<FrozenScore, number>));
      cohort[studentId] = { classId: student.classId, scores: frozen };
    }
  }
  const missing = students.filter(({ studentId }) => !cohort[studentId]);
  if (missing.length > 0) {
    const message = `所选考试还缺 ${missing.length} 名同届学生的记录：${countByClass(missing)}。请补录成绩，或登记为缺考、免考。`;
    fail(400, 'COHORT_UNAVAILABLE', message);
  }
  const frozenExams = known.map(({ examId: id, subjectId, subjectName, fullScore }) => ({
    ...{ id, subjectId, subjectName, fullScore },
  }));
  return { examIds, exams: frozenExams, cohort };
}

/** Makes the draft count, and answers when. */
export async function finalizeSettlement(db: Db, ctx: AccountContext, id: string): Promise<FinalizedExamHonour> {
  // The class comes from the stored row and not from the caller, so the right is checked for the
  // class that the draft really belongs to.
  const [draft] = await db
    .select({ classId: examHonours.classId, title: examHonours.title })
    .from(examHonours)
    .where(eq(examHonours.id, id));
  if (!draft) return fail(404, 'NOT_FOUND', '结算草稿不存在，可能已过期，请重新建立');
  await demand(db, ctx, 'GROWTH_MANAGE', draft);
  const settled = await settleDraft(db, id, draft.classId);
  await audit(db, ctx, { action: 'EXAM_HONOURS_SETTLED', target: id, details: draft });
  return settled;
}

/** Decides by the frozen scores and books the honours of the class. An exam counts in one settlement of a class, the last. */
export async function settleDraft(db: Db, id: string, classId: string): Promise<FinalizedExamHonour> {
  // One at a time: of two that share an exam the second has to find the first.
  await db.select({ id: classes.id }).from(classes).where(eq(classes.id, classId)).for('no key update');
  // Read again under a lock: a second call for the same draft waits here, then sees FINALIZED and
  // is refused below.
  const [draft] = await db.select().from(examHonours).where(eq(examHonours.id, id)).for('update');
  if (draft?.status === 'INVALIDATED') {
    conflict('建立草稿后有成绩被更正或撤回，请重新建立结算草稿');
  }
  if (draft?.status !== 'DRAFT') return conflict('这次结算已经完成');
  const { comparisonId, supersedesId, examIds, cohortSize } = draft;
  // Since the draft was made, the baseline may have been superseded, or another settlement that
  // shares only some of its exams may have been finalized.
  await demandBaseline(db, classId, comparisonId);
  await demandWholeSettlements(db, classId, examIds);

  // The baseline contributes its own frozen scores, so later corrections do not shift the
  // comparison. Without a baseline `before` is null.
  const [before = null] = comparisonId
    ? await db
        .select({ exams: examHonours.exams, cohort: examHonours.cohort })
        .from(examHonours)
        .where(eq(examHonours.id, comparisonId))
    : [];
  const lines = { passing: draft.passingRate, excellent: draft.excellentRate };
  const finalizedAt = new Date();
  await db
    .update(examHonours)
    .set({ status: 'FINALIZED', finalizedAt, honours: decideHonours(classId, draft, lines, before) })
    .where(eq(examHonours.id, id));
  // Retires what this settlement replaces, leaving out the row itself. Overlap is enough here
  // because the check above made sure that finalized settlements are contained whole: {A, B} gives
  // way to {A, B, C}. Invalidated rows that once counted are retired as well. Without
  // `supersedesId` the second condition drops out.
  await db
    .update(examHonours)
    .set({ status: 'SUPERSEDED' })
    .where(
      and(
        eq(examHonours.classId, classId),
        ne(examHonours.id, id),
        isNotNull(examHonours.finalizedAt),
        or(arrayOverlaps(examHonours.examIds, examIds), supersedesId ? eq(examHonours.id, supersedesId) : undefined),
      ),
    );
  return { id, status: 'FINALIZED', cohortSize, finalizedAt: shanghaiTimeOf(finalizedAt) };
}

/** Those that were never finalised. */
export async function forgetHonourDrafts(db: Db) {
  // The age is measured by the database clock. Since `finalizedAt` decides, an invalidated draft
  // goes as well, while a settlement that once counted stays.
  const isOld = lt(examHonours.createdAt, sql`now() - make_interval(days => ${DRAFT_DAYS}::int)`);
  await db.delete(examHonours).where(and(isNull(examHonours.finalizedAt), isOld));
}
