import { and, desc, eq, inArray, ne, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { gradeLevels } from '#core/service/tables.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { goInto } from '#service/rights.ts';
import { subjectKeyOf } from '../model/statistics/related-exams.ts';
import { listItems, type ReachedExam } from './exams.ts';
import { classesFor, ownDuties } from './grade-duties.ts';
import { exams, scoreItems, scoreRevisions, scores } from './tables.ts';

/** Who joined the class within so many days of an exam may still have to sit it. */
const DAYS_TO_JOIN = 30;

/**
 * Every score of the user's classes, those that their present students brought along, and a row without an id for each
 * student of the exam's classes who has none. One row a student, in one order over all pages.
 *
 * Classes have their present name: last year's 初二3班 may be another one by now.
 *
 * Who came to the class later isn't missing in the exam. A school that begins with the workbench enters old exams after
 * its students, so these came after the first score of the class was entered, too.
 */
export async function listScores(
  db: Db,
  exam: ReachedExam,
  { limit, offset }: { limit: number; offset: number },
): Promise<Record<string, unknown>[]> {
  const own = [...exam.ownClasses];
  const concerned = own.filter((classId) => exam.concerned.has(classId));
  const inOrder = await sortClasses(db, [...own, ...exam.seen.keys()]); // a deleted class keeps its place
  const isOpen = exam.status !== 'ARCHIVED';
  const tooLate = sql`(${exam.occurredOn}::date + ${DAYS_TO_JOIN + 1}::int)::timestamp at time zone 'Asia/Shanghai'`;
  const { rows } = await db.execute<Record<string, unknown>>(sql`
    with begun as materialized (
      select class_id, min(created_at) as at from scores where exam_id = ${exam.id} group by class_id
    ), rows as (
      select id, student_id, class_id, class_name, status as score_status, raw_score, null as joined_at
      from scores
      where exam_id = ${exam.id} and (class_id = any(${sql.param(own)}::uuid[]) or student_id in (
        select student_id from class_memberships where class_id = any(${sql.param(own)}::uuid[]) and status = 'ACTIVE'))
      union all
      select null, member.student_id, classes.id, classes.name, 'MISSING', null, member.joined_at
      from class_memberships member
      join classes on classes.id = member.class_id
      where member.class_id = any(${sql.param(concerned)}::uuid[]) and member.status = 'ACTIVE'
    ), listed as (
      -- A student's score stands before the row without one. Right after an import the planner expects few scores: asked for
      -- students without one, it would compare all with all.
      select distinct on (student_id) * from rows order by student_id, id nulls last
    )
    select listed.id, student_id, student_no, full_name, gender, class_id as class_group_id,
      coalesce(classes.name, class_name) as class_name, score_status, raw_score, ${isOpen} and listed.id is null as can_enter, ${isOpen} and listed.id is not null as can_correct,
      listed.id is null and joined_at > ${tooLate} and exists (
        select from begun where begun.class_id = listed.class_id and not exists (
          select from class_memberships member
          where member.student_id = listed.student_id and member.class_id = listed.class_id
            and member.joined_at <= greatest(begun.at, ${tooLate}))) as came_later
    from listed
    join students on students.id = student_id
    left join classes on classes.id = class_id
    order by array_position(${sql.param(inOrder)}::uuid[], class_id),
      length(student_no), student_no, full_name, student_id
    limit ${limit} offset ${offset}`);
  return rows;
}

/** By grade, then by name. */
async function sortClasses(db: Db, classIds: string[]): Promise<string[]> {
  const named = await db
    .select({ id: classes.id, name: classes.name, grade: gradeLevels.sequence })
    .from(classes)
    .leftJoin(gradeLevels, eq(gradeLevels.id, classes.gradeLevelId))
    .where(inArray(classes.id, classIds));
  return named
    .sort((a, b) => (a.grade ?? Infinity) - (b.grade ?? Infinity) || compareNames(a.name, b.name))
    .map(({ id }) => id);
}

/** Whether the user sees a score: as teacher of the class of that day, or of the student's present one. */
async function demandScore(db: Db, ctx: AccountContext, scoreId: string) {
  const [found] = await db
    .select({ score: scores, exam: exams })
    .from(scores)
    .innerJoin(exams, eq(exams.id, scores.examId))
    .where(eq(scores.id, scoreId));
  if (found) await goInto(db, ctx, found.exam.accountId);
  if (found?.exam.accountId !== ctx.account.id) return fail(404, 'SCORE_NOT_FOUND', '没有找到这条成绩，可能已被删除');
  const own = classesFor(await ownDuties(db, ctx), found.exam.subjectName);
  const places = [found.score.classId, await presentClassOf(db, found.score.studentId)];
  if (!places.some((classId) => classId && own.has(classId))) fail(403, 'FORBIDDEN', '当前账号没有这条成绩的权限');
  return found;
}

async function presentClassOf(db: Db, studentId: string): Promise<string | undefined> {
  const [home] = await db
    .select({ classId: classMemberships.classId })
    .from(classMemberships)
    .where(
      and(
        eq(classMemberships.studentId, studentId),
        eq(classMemberships.classType, 'CLASS'),
        ne(classMemberships.status, 'LEFT'),
      ),
    )
    .orderBy(classMemberships.status); // ACTIVE before ARCHIVED
  return home?.classId;
}

export async function scoreDetail(db: Db, ctx: AccountContext, scoreId: string) {
  const { score, exam } = await demandScore(db, ctx, scoreId);
  const [student] = await db.select().from(students).where(eq(students.id, score.studentId));
  const given = await db.select().from(scoreItems).where(eq(scoreItems.scoreId, scoreId));
  const items = (await listItems(db, exam.id)).map((item) => {
    const { selectedOption = null, score: itemScore = null } = given.find(({ code }) => code === item.code) ?? {};
    return { ...item, selectedOption, score: itemScore };
  });
  return {
    id: score.id,
    version: score.version,
    status: score.status,
    scores: { raw: score.rawScore },
    student: { id: score.studentId, fullName: student?.fullName, studentNo: student?.studentNo },
    class: { id: score.classId, name: score.className },
    exam: { id: exam.id, title: exam.title, fullScore: exam.fullScore },
    items,
  };
}

/** The newest first. */
export async function listRevisions(db: Db, ctx: AccountContext, scoreId: string) {
  await demandScore(db, ctx, scoreId);
  const rows = await db
    .select({
      id: scoreRevisions.id,
      versionBefore: scoreRevisions.versionBefore,
      versionAfter: scoreRevisions.versionAfter,
      reason: scoreRevisions.reason,
      createdAt: scoreRevisions.createdAt,
    })
    .from(scoreRevisions)
    .where(eq(scoreRevisions.scoreId, scoreId))
    .orderBy(desc(scoreRevisions.versionAfter));
  return rows.map((row) => ({ ...row, createdAt: shanghaiTimeOf(row.createdAt) }));
}

/** All scores of a student that the user may see, the newest exam first; archived exams are part of it. */
export async function studentHistory(db: Db, ctx: AccountContext, studentId: string) {
  const [student] = await db.select({ accountId: students.accountId }).from(students).where(eq(students.id, studentId));
  if (student) await goInto(db, ctx, student.accountId);
  if (student?.accountId !== ctx.account.id) fail(404, 'STUDENT_NOT_FOUND', '没有找到这名学生，可能已被删除');
  const duties = await ownDuties(db, ctx);
  const home = await presentClassOf(db, studentId);
  const rows = await db
    .select({
      scoreId: scores.id,
      scoreVersion: scores.version,
      examId: exams.id,
      examTitle: exams.title,
      academicYear: exams.academicYear,
      termName: exams.termName,
      subjectCode: exams.subjectCode,
      subjectName: exams.subjectName,
      occurredOn: exams.occurredOn,
      fullScore: exams.fullScore,
      examStatus: exams.status,
      publishedAt: exams.publishedAt,
      classGroupId: scores.classId,
      className: scores.className,
      scoreStatus: scores.status,
      rawScore: scores.rawScore,
    })
    .from(scores)
    .innerJoin(exams, eq(exams.id, scores.examId))
    .where(eq(scores.studentId, studentId))
    .orderBy(desc(exams.occurredOn), exams.id);
  const visible = rows.filter(({ subjectName, classGroupId }) => {
    const own = classesFor(duties, subjectName);
    return own.has(classGroupId) || (home !== undefined && own.has(home));
  });
  if (visible.length === 0 && !duties.some(({ classId }) => classId === home)) {
    fail(403, 'FORBIDDEN', '当前账号没有这名学生的成绩权限');
  }
  return visible.map(({ subjectCode, ...row }) => ({
    ...row,
    subjectId: subjectKeyOf({ subjectCode, subjectName: row.subjectName }),
  }));
}
