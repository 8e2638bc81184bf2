/*
 * Lets a user see a student's ID card number, health and guardian only after confirming it on a
 * second device. askForAccess issues a token and stores a row under the id of its grant. The other
 * device confirms with that token, the first one can follow the status, and privateDetail then
 * accepts the token. The grant says for whom and how long, while the row says whether and by whom
 * it was confirmed, and also feeds the log of a class.
 */
import { and, desc, eq, gt, isNotNull, ne, or } from 'drizzle-orm';
import { integer, pgTable, uuid } from 'drizzle-orm/pg-core';
import type { FastifyRequest } from 'fastify';
import { users } from '#core/service/tables.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext, SessionContext } from '#service/request-context.ts';
import {
  askSecondDevice,
  CONFIRMATION_SECONDS,
  demandAsked,
  demandSecondDevice,
  findAsked,
} from '#service/second-device.ts';
import type { ProfileAccessLogEntry } from '../contract/private-profile.ts';
import { keepsFile } from './student-rights.ts';
import { classMemberships, students } from './tables.ts';

const GRANT = 'PROFILE_ACCESS';
const LONGEST_LOG = 200;

/**
 * A row begins with both confirmed columns null, and confirmAccess sets them together. Whether
 * access is open is read from confirmedAt alone.
 */
const profileAccess = pgTable('profile_access', {
  /** The id of the grant. */
  id: uuid('id').primaryKey(),
  studentId: uuid('student_id').notNull(),
  askedBy: integer('asked_by').notNull(),
  askedAt: instant('asked_at').notNull().defaultNow(),
  confirmedBy: integer('confirmed_by'),
  confirmedAt: instant('confirmed_at'),
});

export async function askForAccess(db: Db, ctx: AccountContext, studentId: string) {
  const grant = { kind: GRANT, target: studentId, data: { accountId: ctx.account.id } };
  const { id, token } = await askSecondDevice(db, ctx, grant);
  // Taking over the id of the grant is what links the two: from a token the grant is found, and
  // from its id the row that holds the confirmation.
  await db.insert(profileAccess).values({ id, studentId, askedBy: ctx.user.id });
  return { token };
}

async function isConfirmed(db: Db, grantId: string): Promise<boolean> {
  const [access] = await db
    .select({ confirmedAt: profileAccess.confirmedAt })
    .from(profileAccess)
    .where(eq(profileAccess.id, grantId));
  return Boolean(access?.confirmedAt);
}

export async function accessStatus(db: Db, ctx: SessionContext, token: string) {
  const grant = await findAsked(db, ctx, GRANT, token);
  // An expired token is an ordinary answer here, because a page that waits asks again and again.
  // confirmAccess and privateDetail fail on it instead.
  if (!grant) return { status: 'EXPIRED' };
  return { status: (await isConfirmed(db, grant.id)) ? 'CONFIRMED' : 'WAITING' };
}

export async function confirmAccess(db: Db, ctx: SessionContext, token: string, request: FastifyRequest) {
  const grant = await demandAsked(db, ctx, GRANT, token);
  // Asked before the device is checked, so confirming twice gives the same answer and keeps the
  // time and user of the first confirmation.
  if (await isConfirmed(db, grant.id)) return { status: 'CONFIRMED' };
  // Has to come before the update. It stops a confirmation from the very browser that asked, and
  // then the row stays unconfirmed.
  demandSecondDevice(grant, ctx, request);
  await db
    .update(profileAccess)
    .set({ confirmedBy: ctx.user.id, confirmedAt: new Date() })
    .where(eq(profileAccess.id, grant.id));
  return { status: 'CONFIRMED' };
}

/** What is kept apart from the student's record. */
interface PrivateDetail {
  idCardNumber?: unknown;
  health?: Record<string, unknown>;
}

const detailPlace = (studentId: string) => ({ kind: 'STUDENT_PRIVATE_DETAIL', scopeId: studentId });

export async function changePrivateDetail(db: Db, ctx: DocumentContext, studentId: string, change: PrivateDetail) {
  // The merge goes one level deep. A change with only an ID card number keeps the stored health,
  // but a change with health replaces the whole health object, so the caller has to send all of
  // it.
  const { body } = await getDocument<PrivateDetail>(db, ctx, detailPlace(studentId));
  await putDocument(db, ctx, detailPlace(studentId), { ...body, ...change });
}

export async function privateDetail(db: Db, ctx: AccountContext, studentId: string, token: string) {
  const grant = await findAsked(db, ctx, GRANT, token);
  // The target is compared as well, so a token confirmed for one student doesn't open the details
  // of another.
  if (grant?.target !== studentId || !(await isConfirmed(db, grant.id))) {
    return fail(410, 'GRANT_EXPIRED', '授权未确认或已过期，请重新生成二维码');
  }
  const [student] = await db
    .select({
      extendedInfo: students.extendedInfo,
      nationalStudentId: students.nationalStudentId,
      guardianName: students.guardianName,
      guardianRelation: students.guardianRelation,
      guardianPhone: students.guardianPhone,
    })
    .from(students)
    .where(eq(students.id, studentId));
  const { body } = await getDocument<PrivateDetail>(db, ctx, detailPlace(studentId));
  // The ID card number is put back into extendedInfo, beside the fields that the student's own row
  // holds there. It is null and health is empty when nothing was stored.
  return {
    ...student,
    extendedInfo: { ...student?.extendedInfo, idCardNumber: body?.idCardNumber ?? null },
    health: body?.health ?? {},
  };
}

/**
 * Whose details were looked at among the students whose file a class keeps, the latest first. Requests that nobody has
 * confirmed are among them as long as somebody can.
 */
export async function accessLog(db: Db, classId: string): Promise<ProfileAccessLogEntry[]> {
  const stillOpenSince = new Date(Date.now() - CONFIRMATION_SECONDS * 1000);
  // The users are joined from the left because an unconfirmed request has no confirmedBy, and an
  // inner join would drop it. Requests made at the same moment are ordered by id, so the list
  // keeps a steady order.
  const rows = await db
    .select({
      id: profileAccess.id,
      confirmByName: users.displayName,
      studentName: students.fullName,
      confirmAt: profileAccess.confirmedAt,
    })
    .from(profileAccess)
    .innerJoin(students, eq(students.id, profileAccess.studentId))
    .innerJoin(
      classMemberships,
      and(
        eq(classMemberships.studentId, students.id),
        eq(classMemberships.classId, classId),
        ne(classMemberships.status, 'LEFT'),
        keepsFile,
      ),
    )
    .leftJoin(users, eq(users.id, profileAccess.confirmedBy))
    .where(or(isNotNull(profileAccess.confirmedAt), gt(profileAccess.askedAt, stillOpenSince)))
    .orderBy(desc(profileAccess.askedAt), profileAccess.id)
    .limit(LONGEST_LOG);
  return rows.map((row) => ({ ...row, confirmAt: row.confirmAt?.toISOString() ?? null }));
}
