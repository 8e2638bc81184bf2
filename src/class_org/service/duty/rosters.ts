/*
 * Reads, creates and changes the one duty roster that a class can have. Creation leaves it to the
 * database to refuse a second roster, and a roster from a template takes the same path once the
 * template is read. Grid saves, renames and applied snapshots all go through changeDutyRoster,
 * which stamps the user and time and compares versions. That function demands no right, so its
 * callers have to see to it first.
 */
import { and, eq, inArray } from 'drizzle-orm';
import { readDutyTemplate } from '#console/service/public-resources/duty-template.ts';
import { listStudents } from '#roster/service/students.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import {
  type DutyAssignment,
  type DutyLayout,
  type DutyRosterContext,
  type DutyRosterGrid,
  LONGEST_DUTY_NAME,
  type NewDutyRoster,
  type NewDutyRosterFromResource,
} from '../../contract/duty-roster.ts';
import { dutyRosters } from '../tables.ts';

const CONFLICT = '值日表已在别处更新，请刷新后重试';

/** Everything that the page shows of a class. */
export async function readDutyContext(db: Db, classId: string): Promise<DutyRosterContext> {
  const [found] = await db.select({ id: classes.id, name: classes.name }).from(classes).where(eq(classes.id, classId));
  const [row] = await db.select().from(dutyRosters).where(eq(dutyRosters.classId, classId));
  // A class without a roster goes on with an empty list, so the page gets roster null and its
  // students all the same.
  const assignments = (row?.assignments ?? []) as DutyAssignment[];
  const names = await namesInClass(db, classId, assignments);
  const members = await listStudents(db, classId, 'ACTIVE');
  return {
    class: found ?? fail(404, 'NOT_FOUND', '没有找到这个班级'),
    roster: row
      ? {
          id: row.id,
          name: row.name,
          cycleDays: row.cycleDays,
          version: row.version,
          layout: row.layout as DutyLayout | null,
        }
      : null,
    assignments: assignments.map((duty) => ({ ...duty, fullName: names.get(duty.studentId) ?? '' })),
    students: members.map(({ id, fullName, studentNo }) => ({ id, fullName, studentNo })),
  };
}

/** Of those who are or were in the class. An id from elsewhere tells no name. */
async function namesInClass(db: Db, classId: string, assignments: DutyAssignment[]) {
  // A student with several duties is looked up once.
  const ids = [...new Set(assignments.map(({ studentId }) => studentId))];
  const rows = await db
    .select({ id: students.id, fullName: students.fullName })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(and(eq(classMemberships.classId, classId), inArray(students.id, ids)));
  return new Map(rows.map(({ id, fullName }) => [id, fullName]));
}

/**
 * Nothing is checked beforehand: the insert itself does nothing when the class already has a
 * roster, and then returns no row, which becomes the conflict. Of two requests at the same time
 * one thus gets through. The ctx must belong to someone whose right was checked by the caller.
 */
export async function createDutyRoster(
  db: Db,
  { user }: AccountContext,
  draft: NewDutyRoster & { layout?: DutyLayout },
) {
  const [made] = await db
    .insert(dutyRosters)
    .values({ ...draft, updatedBy: user.id })
    .onConflictDoNothing({ target: dutyRosters.classId })
    .returning({ id: dutyRosters.id, version: dutyRosters.version });
  return made ?? conflict('当前班级已有生效值日表，请刷新后继续编辑');
}

/** Begins with the template that a published revision of a public resource holds. */
export async function createDutyRosterFromResource(
  db: Db,
  ctx: AccountContext,
  { resourceId, revisionId, ...draft }: NewDutyRosterFromResource,
) {
  // The two ids are split off, so they don't reach the insert. The template's fields are spread
  // last and win over fields of the same name in the draft. If the template can't be read, nothing
  // is inserted.
  return createDutyRoster(db, ctx, { ...draft, ...(await readDutyTemplate(db, { resourceId, revisionId })) });
}

export async function saveDutyGrid(
  db: Db,
  ctx: AccountContext,
  rosterId: string,
  expectedVersion: number,
  grid: DutyRosterGrid,
) {
  // The request names only the roster, so its class has to be read before the right can be
  // demanded for it.
  const [roster] = await db
    .select({ classId: dutyRosters.classId })
    .from(dutyRosters)
    .where(eq(dutyRosters.id, rosterId));
  if (!roster) return fail(404, 'NOT_FOUND', '没有找到这张值日表，请刷新后重试');
  await demand(db, ctx, 'CLASS_WORK_MANAGE', roster);
  return changeDutyRoster(db, ctx, rosterId, expectedVersion, grid);
}

/** A save of an older version is refused, with a hint how to keep one's own changes. */
export async function changeDutyRoster(
  db: Db,
  { user }: AccountContext,
  rosterId: string,
  expectedVersion: number,
  change: Partial<DutyRosterGrid>,
) {
  // Fields that are missing from the change keep their stored value; an applied snapshot relies on
  // this to leave the title alone.
  const stamped = { ...change, updatedBy: user.id, updatedAt: new Date() };
  const { version } = await updateVersioned(db, dutyRosters, rosterId, expectedVersion, stamped, CONFLICT);
  return { version };
}

/**
 * The row is locked while its name is read, so the version passed on is still the current one at
 * the write. The lock lasts until the end of the transaction, so this has to run inside one. The
 * caller gives the new title as a function of the old one.
 */
export async function renameDutyRoster(db: Db, ctx: AccountContext, classId: string, rename: (text: string) => string) {
  const [roster] = await db.select().from(dutyRosters).where(eq(dutyRosters.classId, classId)).for('update');
  // A title that grows too long through the rename is cut at the limit, not refused.
  const name = roster && rename(roster.name).slice(0, LONGEST_DUTY_NAME);
  // An unchanged title writes nothing, so the version stays and open editors can still save. A
  // class without a roster is passed over in silence.
  if (roster && name !== roster.name) await changeDutyRoster(db, ctx, roster.id, roster.version, { name });
}
