import { and, asc, count, desc, eq, gte, inArray, max, ne } from 'drizzle-orm';
import { guardianLinks } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { subjectKeyOf } from '../model/statistics/related-exams.ts';
import { studentHistory } from './scores.ts';
import { exams, scores } from './tables.ts';

const isPublishedOf = (studentIds: string[], examIds?: string[]) =>
  and(
    inArray(scores.studentId, studentIds),
    examIds && inArray(exams.id, examIds),
    eq(exams.status, 'PUBLISHED'),
    ne(scores.status, 'MISSING'),
  );

/**
 * The published scores of some students, as of a grade, the newest exam first; what is withdrawn or archived is not among
 * them. It asks for no right: whoever calls it has judged that, by subject too.
 */
export async function publishedScores(db: Db, studentIds: string[], examIds?: string[]) {
  const rows = await db
    .select({
      examId: exams.id,
      title: exams.title,
      academicYear: exams.academicYear,
      termName: exams.termName,
      occurredOn: exams.occurredOn,
      subjectCode: exams.subjectCode,
      subjectName: exams.subjectName,
      fullScore: exams.fullScore,
      scoreId: scores.id,
      version: scores.version,
      studentId: scores.studentId,
      classId: scores.classId,
      className: scores.className,
      status: scores.status,
      rawScore: scores.rawScore,
    })
    .from(scores)
    .innerJoin(exams, eq(exams.id, scores.examId))
    .where(isPublishedOf(studentIds, examIds))
    .orderBy(desc(exams.occurredOn), asc(exams.subjectName), exams.id);
  return rows.map((row) => ({ ...row, subjectId: subjectKeyOf(row) }));
}

/** The exams that these scores belong to, since a day, with how many of the students have one. */
export async function publishedExams(db: Db, studentIds: string[], since: string) {
  const rows = await db
    .select({
      id: exams.id,
      title: exams.title,
      academicYear: exams.academicYear,
      termName: exams.termName,
      occurredOn: exams.occurredOn,
      subjectCode: exams.subjectCode,
      subjectName: exams.subjectName,
      fullScore: exams.fullScore,
      scoreCount: count(),
    })
    .from(scores)
    .innerJoin(exams, eq(exams.id, scores.examId))
    .where(and(isPublishedOf(studentIds), gte(exams.occurredOn, since)))
    .groupBy(exams.id)
    .orderBy(desc(exams.occurredOn), asc(exams.subjectName), exams.id);
  return rows.map((row) => ({ ...row, subjectId: subjectKeyOf(row) }));
}

/** How many exams a student has a published score of, and when the last one was. */
export async function examSummary(db: Db, studentId: string) {
  const [summary] = await db
    .select({ examCount: count(), latestExamOn: max(exams.occurredOn) })
    .from(scores)
    .innerJoin(exams, eq(exams.id, scores.examId))
    .where(isPublishedOf([studentId]));
  return summary ?? null;
}

/** Those of one student for a page: in the subjects that the user may see, and refused to whoever sees none. */
export async function visiblePublishedScores(db: Db, ctx: AccountContext, studentId: string) {
  const rows = await studentHistory(db, ctx, studentId);
  return rows.filter(({ examStatus, scoreStatus }) => examStatus === 'PUBLISHED' && scoreStatus !== 'MISSING');
}

/** What a child's own program shows, or that of a guardian: nothing when the link does not show grades. */
export async function familyScores(db: Db, studentId: string, guardianLinkId?: string) {
  if (guardianLinkId) {
    const isOfChild = and(eq(guardianLinks.id, guardianLinkId), eq(guardianLinks.studentId, studentId));
    const [link] = await db
      .select({ visibleScopes: guardianLinks.visibleScopes })
      .from(guardianLinks)
      .where(and(isOfChild, eq(guardianLinks.status, 'ACTIVE')));
    if (!link?.visibleScopes.includes('grades')) return [];
  }
  return publishedScores(db, [studentId]);
}
