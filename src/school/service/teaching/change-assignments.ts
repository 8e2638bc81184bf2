/*
 * Creates and ends the relations by which a teacher teaches a subject in a class for a term. A new
 * relation passes three checks in turn: its parts belong to the account, its dates are in order,
 * and no equal relation is still open; then it is stored and audited. Ending takes an id that may
 * stand for a row of the class staff or for a teaching assignment, so the staff is searched first
 * and the work goes on along one of two paths.
 */
import { and, eq, isNull, sql } from 'drizzle-orm';
import { academicYears, subjects, teacherProfiles, terms } from '#core/service/tables.ts';
import { forgetGrants } from '#grades/service/checkin/collaborators.ts';
import { classStaff } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewTeachingAssignment } from '../../contract/teaching.ts';
import { holdClassStaff, removeMember } from '../collaboration/staff.ts';
import { teachingAssignments } from '../tables.ts';

export async function createAssignment(db: Db, ctx: AccountContext, { reason, ...given }: NewTeachingAssignment) {
  const accountId = ctx.account.id;
  // The class is held before the other checks, because the result gives both the account that it
  // belongs to and the day against which open relations are measured.
  const held = await holdClassStaff(db, given.classId);
  const lastDay = await lastDayOf(db, accountId, given);
  // Both failures share one answer: a class of another account, and a teacher, year, term or
  // subject for which lastDayOf finds no row.
  if (held.accountId !== accountId || !lastDay) {
    return fail(400, 'INVALID_INPUT', '教师、班级、学期或学科不属于本校，请刷新后重新选择');
  }
  // The dates are text in year-month-day form, so comparing strings compares days. A start of
  // 2020-09-01 with an end of 2020-08-31 is refused; equal days pass as a relation of one day.
  if (lastDay < given.startsOn) fail(400, 'INVALID_INPUT', '结束日期不能早于开始日期，未填写时以学期最后一天为准');

  // A relation blocks an equal one while it has not been ended by hand and its last day is today
  // or later. One still to begin therefore blocks too, while one whose term closed yesterday does
  // not.
  const [running] = await db
    .select({ id: teachingAssignments.id })
    .from(teachingAssignments)
    .innerJoin(terms, eq(terms.id, teachingAssignments.termId))
    .where(
      and(
        eq(teachingAssignments.teacherProfileId, given.teacherProfileId),
        eq(teachingAssignments.classId, given.classId),
        eq(teachingAssignments.termId, given.termId),
        eq(teachingAssignments.subjectId, given.subjectId),
        isNull(teachingAssignments.endedAt),
        sql`coalesce(${teachingAssignments.endsOn}, ${terms.endsOn}) >= ${held.today}`,
      ),
    );
  if (running) fail(409, 'DUPLICATE', '这位教师在该班级、学期和学科的任教关系已存在');
  const id = await insertRow(db, teachingAssignments, { ...given, accountId });
  await audit(db, ctx, { action: 'TEACHING_ASSIGNMENT_CREATED', target: id, reason, details: given });
  return { id };
}

/** The last day of the relation; undefined when something that it names is not the school's. */
async function lastDayOf(
  db: Db,
  accountId: string,
  { teacherProfileId, academicYearId, termId, subjectId, endsOn }: Omit<NewTeachingAssignment, 'reason'>,
) {
  // The teacher and the subject are joined by their ids alone, so the row exists only if all four
  // parts are found at once: an inactive teacher or a term of another year leaves none.
  const [found] = await db
    .select({ termEndsOn: terms.endsOn })
    .from(terms)
    .innerJoin(academicYears, eq(academicYears.id, terms.academicYearId))
    .innerJoin(teacherProfiles, and(eq(teacherProfiles.id, teacherProfileId), eq(teacherProfiles.status, 'ACTIVE')))
    .innerJoin(subjects, eq(subjects.id, subjectId))
    .where(
      and(
        eq(terms.id, termId),
        eq(academicYears.id, academicYearId),
        eq(terms.accountId, accountId),
        eq(teacherProfiles.accountId, accountId),
        eq(subjects.accountId, accountId),
      ),
    );
  // A given end goes before the last day of the term; without a row the result stays undefined.
  return found && (endsOn ?? found.termEndsOn);
}

/** Ends a relation at once. That of a homeroom teacher is her place in the class. */
export async function endAssignment(db: Db, ctx: AccountContext, id: string, expectedVersion: number, reason: string) {
  // The row is found by its id alone, so the account is compared after the class has been held.
  const [staff] = await db.select().from(classStaff).where(eq(classStaff.id, id));
  if (staff) {
    const { classId, role } = staff;
    const { accountId } = await holdClassStaff(db, classId);
    if (accountId !== ctx.account.id) return unknown();
    if (role === 'OWNER') conflict('请在“协作成员”中转交负责人');
    await removeMember(db, ctx, { classId, staffId: id }, expectedVersion, reason);
    return;
  }
  const [given] = await db
    .select({
      endedAt: teachingAssignments.endedAt,
      classId: teachingAssignments.classId,
      userId: teacherProfiles.principalId,
    })
    .from(teachingAssignments)
    .innerJoin(teacherProfiles, eq(teacherProfiles.id, teachingAssignments.teacherProfileId))
    .where(and(eq(teachingAssignments.id, id), eq(teachingAssignments.accountId, ctx.account.id)));
  if (!given) return unknown();
  // Only an end by hand counts here. A relation whose last day has passed can still be ended,
  // which also takes the grants below away.
  if (given.endedAt) conflict('任教关系已经结束');
  await updateVersioned(db, teachingAssignments, id, expectedVersion, { endedAt: new Date() });
  // Relations that run out by date never come this way, so their grants remain for a later term.
  await forgetGrants(db, given.userId, [given.classId]);
  await audit(db, ctx, { action: 'TEACHING_ASSIGNMENT_ENDED', target: id, reason });
}

const unknown = () => notFound('任教关系');
