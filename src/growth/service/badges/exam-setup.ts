/*
 * Works out who belongs to the grade of a class and which published exams it can settle.
 * `readCohort` is the common base: the setup page judges exams by its students, and drafting
 * freezes the scores of the same students, so both agree on who must have a record.
 * `readExamSetup` goes through the obstacles in order, from no grade to no students to no exam
 * that covers all, and answers with the first one it meets or with the eligible exams.
 */
import { and, asc, desc, eq, isNotNull, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { termOf, todayIn } from '#core/service/catalogue.ts';
import { gradeLevels } from '#core/service/tables.ts';
import { addCalendarDays, shanghaiTimeOf } from '#core/time/school-dates.ts';
import { publishedExams, publishedScores } from '#grades/service/published-scores.ts';
import { classes, classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { can } from '#service/rights.ts';
import type { ExamHonourAssessment, ExamHonourSetup } from '../../contract/achievements.ts';
import { examHonours } from '../tables.ts';

/** Exams of the last year are settled. */
const DAYS_BACK = 365;

/**
 * A student with the class of their membership, which may be a parallel class and not the one that
 * was asked about.
 */
export interface CohortStudent {
  studentId: string;
  classId: string;
  className: string;
}

/** The class with all students of its grade: those of every standard class of the account that began in the same year. */
export async function readCohort(db: Db, classId: string) {
  // The left join keeps a class without a grade level in the result, so that it is told apart from
  // a class that does not exist.
  const [found] = await db
    .select({ ofClass: classes, gradeLevel: gradeLevels.name })
    .from(classes)
    .leftJoin(gradeLevels, eq(gradeLevels.id, classes.gradeLevelId))
    .where(eq(classes.id, classId));
  if (!found) return notFound('班级');
  const { ofClass, gradeLevel } = found;
  const { name: className, type, gradeLevelId } = ofClass;
  // A club or a class without a level has no grade to compare with. The null `gradeLevel` tells
  // callers so, while an empty list with a level means that nobody is enrolled.
  if (type === 'CLUB' || !gradeLevelId) return { className, type, gradeLevel: null, students: [] };
  // Only active memberships in active classes count. The academic year is compared with `is not
  // distinct from` because a plain `=` is never true for two nulls and would leave classes without
  // a year with no students, not even their own.
  const students: CohortStudent[] = await db
    .select({ studentId: classMemberships.studentId, classId: classes.id, className: classes.name })
    .from(classMemberships)
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .where(
      and(
        eq(classes.accountId, ofClass.accountId),
        eq(classes.type, 'CLASS'),
        eq(classes.status, 'ACTIVE'),
        eq(classes.gradeLevelId, gradeLevelId),
        sql`${classes.academicYearId} is not distinct from ${ofClass.academicYearId}`,
        eq(classMemberships.status, 'ACTIVE'),
      ),
    )
    .orderBy(asc(classMemberships.studentId));
  return { className, type, gradeLevel, students };
}

/** Which exams the class can be honoured for; when there is none, why. */
export async function readExamSetup(db: Db, ctx: AccountContext, classId: string): Promise<ExamHonourSetup> {
  const { account } = ctx;
  const today = todayIn(account.timeZone);
  const { className, type, gradeLevel, students } = await readCohort(db, classId);
  // Shared by every answer, so earlier settlements stay visible even when no new one is possible.
  // `cohortSize` is null without a grade, but 0 for a grade without students.
  const head = {
    classId,
    className,
    canManage: await can(db, ctx, 'GROWTH_MANAGE', { classId }),
    academicYear: (await termOf(db, account.id, today))?.year.name ?? null,
    gradeLevel,
    cohortSize: gradeLevel ? students.length : null,
    priorAssessments: await listSettlements(db, classId),
  };
  const unable = (state: ExamHonourSetup['state'], unavailableReason: string) => ({
    ...head,
    state,
    unavailableReason,
    eligibleExams: [],
  });
  if (!gradeLevel) {
    return unable(
      'GRADE_CONFIGURATION_REQUIRED',
      type === 'CLUB'
        ? `「${className}」是社团：考试荣誉按同届成绩评定，请选择行政班。`
        : `「${className}」还没有年级：考试荣誉按同届成绩评定，只用于名称带年级的行政班。请先把班级名称改为“初二3班”这样的形式。`,
    );
  }
  if (students.length === 0) return unable('COHORT_UNAVAILABLE', '班级还没有学生，暂时不能结算考试荣誉。');

  const studentIds = students.map(({ studentId }) => studentId);
  const exams = await publishedExams(db, studentIds, addCalendarDays(today, -DAYS_BACK));
  // An exam counts only if its score count equals the size of the grade: with 90 students, one
  // with 89 records is not eligible.
  const covering = exams.filter(({ scoreCount }) => scoreCount === students.length);
  // Sorts a copy, since `sort` works in place and `exams` should keep its order.
  const [closest] = [...exams].sort((a, b) => b.scoreCount - a.scoreCount);
  if (closest && covering.length === 0) {
    // Scores are fetched for the closest exam alone, to name the classes where records are
    // missing.
    const scored = new Set((await publishedScores(db, studentIds, [closest.id])).map(({ studentId }) => studentId));
    const missing = students.filter(({ studentId }) => !scored.has(studentId));
    return unable(
      'COHORT_UNAVAILABLE',
      `已发布的考试都没有覆盖同届全部学生。最接近的「${closest.title} · ${closest.subjectName}」还缺 ${missing.length} 名学生的记录：${countByClass(missing)}。补录成绩，或登记为缺考、免考后即可结算。`,
    );
  }
  // `scoreCount` goes out as `cohortSize`, which is correct because the two are equal for covering
  // exams. `subjectCode` is taken out and dropped.
  return {
    ...head,
    state: 'READY',
    unavailableReason: null,
    eligibleExams: covering.map(({ academicYear, subjectCode: _, scoreCount: cohortSize, ...exam }) => ({
      ...exam,
      termId: `${academicYear} ${exam.termName}`,
      cohortSize,
    })),
  };
}

/** As "初二1班 2 名、初二5班 1 名". */
export function countByClass(students: readonly CohortStudent[]): string {
  // Students of 初二5班, 初二1班 and 初二1班 give the counts 1 and 2. Sorting by class name then puts 初二1班
  // first, whatever the order of the students.
  const counts = new Map<string, number>();
  for (const { className } of students) counts.set(className, (counts.get(className) ?? 0) + 1);
  return [...counts]
    .sort(([a], [b]) => compareNames(a, b))
    .map(([className, count]) => `${className} ${count} 名`)
    .join('、');
}

/**
 * Lists what was ever finalized, newest first, including settlements that were superseded or
 * invalidated since. Only those still FINALIZED are current.
 */
async function listSettlements(db: Db, classId: string): Promise<ExamHonourAssessment[]> {
  const rows = await db
    .select({
      id: examHonours.id,
      title: examHonours.title,
      status: examHonours.status,
      finalizedAt: examHonours.finalizedAt,
      cohortSize: examHonours.cohortSize,
      comparisonAssessmentId: examHonours.comparisonId,
    })
    .from(examHonours)
    .where(and(eq(examHonours.classId, classId), isNotNull(examHonours.finalizedAt)))
    .orderBy(desc(examHonours.finalizedAt));
  return rows.map(({ finalizedAt, status, ...row }) => ({
    ...row,
    status: status as ExamHonourAssessment['status'],
    finalizedAt: finalizedAt && shanghaiTimeOf(finalizedAt),
    isCurrent: status === 'FINALIZED',
  }));
}
