/*
 * Inserts classes, staff, students and guardians into a test database and puts together a seating
 * plan in memory. A class comes first, because students and staff are inserted with its id;
 * buildClass adds the homeroom teacher itself. The builders fill in defaults, and those that make
 * records return the new ids for the test to use.
 */
import { randomUUID } from 'node:crypto';
import type { BuiltTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { SeatPlanRecord } from '../contract/seating-plan.ts';
import { classes, classMemberships, classStaff, guardianInvites, guardianLinks, students } from './tables.ts';

// Classes and students for tests; people and schools are built by #core/service/testing.ts.

export async function buildClass(
  db: Db,
  accountId: string,
  homeroom: BuiltTeacher,
  { name = '初二3班', type = 'CLASS' as 'CLASS' | 'CLUB' } = {},
): Promise<string> {
  // The code follows from the name, 2026-初二3班 by default, so two classes of the same name also
  // share a code.
  const classId = await insertRow(db, classes, { accountId, name, type, code: `2026-${name}` });
  await buildStaff(db, classId, homeroom, 'HOMEROOM');
  return classId;
}

/** `joinedAccountId`: that of a colleague who was invited from elsewhere. */
export async function buildStaff(
  db: Db,
  classId: string,
  { userId }: BuiltTeacher,
  duty: 'HOMEROOM' | 'SUBJECT',
  joinedAccountId?: string,
) {
  // The homeroom teacher owns the class; a SUBJECT teacher is a MEMBER.
  const role = duty === 'HOMEROOM' ? 'OWNER' : 'MEMBER';
  await db.insert(classStaff).values({ classId, userId, duty, role, joinedAccountId });
}

export async function buildStudent(
  db: Db,
  accountId: string,
  classId: string,
  student: Partial<typeof students.$inferInsert> & { type?: 'CLASS' | 'CLUB' } = {},
): Promise<string> {
  // The type belongs to the membership, as students has no such column. It is not looked up from
  // the class: for a club the test must pass CLUB itself.
  const { type: classType = 'CLASS', ...fields } = student;
  // The order of the spread matters: given fields replace the default name and number, while
  // accountId comes last and cannot be replaced.
  const studentId = await insertRow(db, students, { fullName: '陈思远', studentNo: '1', ...fields, accountId });
  await db.insert(classMemberships).values({ classId, classType, studentId });
  return studentId;
}

/** A student for each name, numbered from 1. */
export async function buildStudents(db: Db, accountId: string, classId: string, fullNames: readonly string[]) {
  const ids: string[] = [];
  // One after the other, so the ids come back in the order of the names: the third name gets the
  // number 3 and stands at ids[2].
  for (const [index, fullName] of fullNames.entries()) {
    ids.push(await buildStudent(db, accountId, classId, { fullName, studentNo: `${index + 1}` }));
  }
  return ids;
}

/** A code that waits for a guardian, and a link that one has accepted. */
export async function buildGuardians(db: Db, accountId: string, studentId: string, { userId }: BuiltTeacher) {
  // The same student, relation and scopes for both rows. The user serves as the inviter of the one
  // and as the guardian of the other.
  const visible = { studentId, relation: '母亲', visibleScopes: ['attendance' as const] };
  // Stays PENDING by the default of the table and expires in an hour, 3,600,000 ms from now. The
  // link below is not entered as its acceptedLinkId.
  const inviteId = await insertRow(db, guardianInvites, {
    ...visible,
    accountId,
    invitedBy: userId,
    codeHash: randomUUID(),
    expiresAt: new Date(Date.now() + 3_600_000),
  });
  const linkId = await insertRow(db, guardianLinks, { ...visible, guardianUserId: userId });
  return { inviteId, linkId };
}

/** The students side by side in one row. */
export function buildSeatPlan(studentIds: string[]): SeatPlanRecord {
  // x counts from 0 and column from 1: the third student sits on S2 with x 2 and column 3.
  const seats = studentIds.map((_, x) => ({
    seatId: `S${x}`,
    x,
    y: 0,
    row: 1,
    column: x + 1,
    active: true,
    orientation: 'front' as const,
    zone: 'main',
    groupId: null,
  }));
  // The assignments build seatId from the index just as the seats do; the two must change
  // together, or students point to seats that do not exist.
  return {
    contractVersion: 'class-seating-plan-v1',
    layout: { layoutVersionId: 'v1', width: studentIds.length, height: 1, seats },
    generation: {
      seed: 1,
      strategy: { id: 'manual', version: '1' },
      solverVersion: 'manual-v1',
      profileSnapshotId: null,
      assignments: studentIds.map((studentId, x) => ({
        studentId,
        seatId: `S${x}`,
        locked: false,
        source: 'fixed-seat' as const,
      })),
      satisfiedConstraints: [],
      softViolations: [],
      explanations: [],
    },
  };
}
