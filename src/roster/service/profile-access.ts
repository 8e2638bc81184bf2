import { and, desc, eq, gt, isNotNull, ne, or } from 'drizzle-orm';
import { integer, pgTable, uuid } from 'drizzle-orm/pg-core';
import type { FastifyRequest } from 'fastify';
import { users } from '#core/service/tables.ts';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import { findGrant, issueGrant } from '#service/grants.ts';
import type { AccountContext, SessionContext } from '#service/request-context.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';
import { keepsFile } from './student-rights.ts';
import { classMemberships, students } from './tables.ts';

const GRANT = 'PROFILE_ACCESS';
const GRANT_SECONDS = 300;
const LONGEST_LOG = 200;

const profileAccess = pgTable('profile_access', {
  /** The id of the grant. */
  id: uuid('id').primaryKey(),
  studentId: uuid('student_id').notNull(),
  askedBy: integer('asked_by').notNull(),
  askedAt: instant('asked_at').notNull().defaultNow(),
  confirmedBy: integer('confirmed_by'),
  confirmedAt: instant('confirmed_at'),
});

interface GrantState {
  /** The session that asked: the confirmation comes from another device. */
  sessionId: string;
  /** The account in which the student is looked at. */
  accountId: string;
}

/** The token travels to a second device, where the same person confirms. */
export async function askForAccess(db: Db, ctx: AccountContext, studentId: string) {
  const data: GrantState = { sessionId: ctx.sessionId, accountId: ctx.account.id };
  const grant = { kind: GRANT, target: studentId, userId: ctx.user.id, data, lifeSeconds: GRANT_SECONDS };
  const { id, token } = await issueGrant(db, grant);
  await db.insert(profileAccess).values({ id, studentId, askedBy: ctx.user.id });
  return { token };
}

async function ownGrant(db: Db, ctx: SessionContext, token: string) {
  const grant = await findGrant(db, GRANT, token);
  const { accountId } = (grant?.data ?? {}) as Partial<GrantState>;
  return grant?.userId === ctx.user.id && (!ctx.confinedTo || ctx.confinedTo === accountId) ? grant : undefined;
}

async function isConfirmed(db: Db, grantId: string): Promise<boolean> {
  const [access] = await db
    .select({ confirmedAt: profileAccess.confirmedAt })
    .from(profileAccess)
    .where(eq(profileAccess.id, grantId));
  return Boolean(access?.confirmedAt);
}

export async function accessStatus(db: Db, ctx: SessionContext, token: string) {
  const grant = await ownGrant(db, ctx, token);
  if (!grant) return { status: 'EXPIRED' };
  return { status: (await isConfirmed(db, grant.id)) ? 'CONFIRMED' : 'WAITING' };
}

export async function confirmAccess(db: Db, ctx: SessionContext, token: string, request: FastifyRequest) {
  const grant = await ownGrant(db, ctx, token);
  if (!grant) return fail(410, 'GRANT_EXPIRED', '授权已过期，请重新生成二维码');
  if (await isConfirmed(db, grant.id)) return { status: 'CONFIRMED' };
  // The confirmation has to come from another device: at an unlocked classroom computer one press would open
  // everything. Only on the service's own machine, where people try the workbench, one browser may do both.
  // has one browser for both.
  const { sessionId } = grant.data as GrantState;
  if (sessionId === ctx.sessionId && !seemsOnThisMachine(request)) {
    return fail(409, 'SAME_DEVICE', '还没有收到手机上的确认，请先用手机扫码确认');
  }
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
  const { body } = await getDocument<PrivateDetail>(db, ctx, detailPlace(studentId));
  await putDocument(db, ctx, detailPlace(studentId), { ...body, ...change });
}

export async function privateDetail(db: Db, ctx: AccountContext, studentId: string, token: string) {
  const grant = await ownGrant(db, ctx, token);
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
export async function accessLog(db: Db, classId: string) {
  const stillOpenSince = new Date(Date.now() - GRANT_SECONDS * 1000);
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
