/*
 * Writes single scores that a teacher types, either a first entry or a revision of one on record.
 * Both paths hold the exam, pass the input through checkedScore, store the score with its items,
 * and add a revision that keeps the reason and the resulting state. A first entry relies on the
 * insert to notice a rival one, a revision on the version that the user last saw.
 */
import { and, eq } from 'drizzle-orm';
import { isInClass } from '#roster/service/in-class.ts';
import { classes, classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { ScoreEntryInput, ScoreRevisionInput } from '../contract/scores.ts';
import { itemsProblem, reasonProblem, totalProblem } from '../model/score-check.ts';
import { holdExam, listItems, type ReachedExam } from './exams.ts';
import { scoreDetail } from './scores.ts';
import { scoreItems, scoreRevisions, scores } from './tables.ts';

type WrittenScore = Pick<ScoreRevisionInput, 'status' | 'scores' | 'items' | 'reason'>;

/** What is stored of a score that someone typed; refused in the words of the dialogs. */
async function checkedScore(db: Db, exam: ReachedExam, { status, scores: sent, items, reason }: WrittenScore) {
  // Does nothing for null, so the checks below can be written as a plain sequence in which the
  // first problem ends the request.
  const refuse = (problem: string | null) => problem && fail(400, 'INVALID_SCORE', problem);
  refuse(reasonProblem(reason));
  // Points and items sent along with such a status are dropped without complaint. The reason has
  // been checked by then, so an absence needs one as well.
  if (status !== 'PRESENT') return { status, rawScore: null, items: [] };
  refuse(totalProblem(sent.raw, exam.fullScore));
  const total = sent.raw ?? 0;
  // The exam's own items lead: a sent item with an unknown code is ignored, and one that was not
  // sent gets null.
  const checked = (await listItems(db, exam.id)).map(({ code, fullScore }) => {
    const { score = null, selectedOption = null } = items.find((item) => item.code === code) ?? {};
    return { code, fullScore, score, selectedOption };
  });
  refuse(itemsProblem(checked, total));
  // Nulls become 0 only after itemsProblem has seen them, so that check can still tell an empty
  // item from a zero.
  const given = checked.map(({ code, selectedOption, score }) => ({ code, selectedOption, score: score ?? 0 }));
  return { status, rawScore: total, items: given };
}

/** The first score of a student in an exam. */
export async function enterScore(
  db: Db,
  ctx: AccountContext,
  examId: string,
  { studentId, classGroupId: classId, ...written }: ScoreEntryInput,
) {
  const exam = await holdExam(db, ctx, examId);
  // Asked before the membership is read, so nobody learns from the answer who is in a class that
  // is not theirs.
  if (!exam.ownClasses.has(classId)) fail(403, 'FORBIDDEN', '当前账号没有这个班级的成绩权限');
  const [member] = await db
    .select({ className: classes.name })
    .from(classMemberships)
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(and(eq(classMemberships.studentId, studentId), isInClass(classId)));
  if (!member) return conflict('学生已不在这个班级，请关闭后在列表中核对');
  const { items, ...state } = await checkedScore(db, exam, written);
  const [made] = await db
    .insert(scores)
    .values({ ...state, ...member, examId, studentId, classId })
    .onConflictDoNothing()
    .returning({ id: scores.id });
  // The insert skips a clash instead of failing, and then returns no row. That is how an entry
  // made in the meantime shows up, and its score stays as it is.
  if (!made) return fail(409, 'VERSION_CONFLICT', '这名学生刚刚已有成绩录入，请关闭后在列表中核对');
  // Drizzle throws when given an empty list of values, and a score that is not PRESENT has no
  // items.
  if (items.length > 0) await db.insert(scoreItems).values(items.map((item) => ({ ...item, scoreId: made.id })));
  await db.insert(scoreRevisions).values({
    scoreId: made.id,
    versionBefore: 0,
    versionAfter: 1,
    stateAfter: { ...state, items },
    reason: written.reason,
    revisedBy: ctx.user.id,
  });
}

export async function reviseScore(
  db: Db,
  ctx: AccountContext,
  scoreId: string,
  { expectedVersion, ...written }: ScoreRevisionInput,
) {
  const before = await scoreDetail(db, ctx, scoreId);
  // Ends early on an outdated version. The same number goes to updateVersioned too, since another
  // save can come between this read and the write.
  if (before.version !== expectedVersion) versionConflict();
  const exam = await holdExam(db, ctx, before.exam.id);
  const { items, ...state } = await checkedScore(db, exam, written);
  const { version } = await updateVersioned(db, scores, scoreId, expectedVersion, { ...state, updatedAt: new Date() });
  // Items are replaced as a whole, so a score changed from PRESENT to ABSENT keeps none of its old
  // ones.
  await db.delete(scoreItems).where(eq(scoreItems.scoreId, scoreId));
  if (items.length > 0) await db.insert(scoreItems).values(items.map((item) => ({ ...item, scoreId })));
  // The state before comes from the detail read at the top, as the stored row and items have been
  // overwritten by now.
  await db.insert(scoreRevisions).values({
    scoreId,
    versionBefore: expectedVersion,
    versionAfter: version,
    stateBefore: { status: before.status, rawScore: before.scores.raw, items: before.items },
    stateAfter: { ...state, items },
    reason: written.reason,
    revisedBy: ctx.user.id,
  });
}
