/*
 * Gives, changes, revokes and lists the rights that students hold as class cadres. Creating and
 * changing take the same steps: hold the student's row, let checked() turn the draft into what is
 * stored, write, audit, and read the grant back with its names. The hold has to come before the
 * check, or two equal requests could both count zero duplicates. Revoking sets a time instead of
 * deleting, so a grant can still be listed afterwards. Changes and revocations are refused when
 * the version is no longer the expected one.
 */
import { and, asc, eq, gt, isNull, ne, or, sql } from 'drizzle-orm';
import { subjects } from '#core/service/tables.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { holdInClass, isInClass } from '#roster/service/in-class.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { CadreGrant, CadreGrantChange, CadreGrantRevocation, NewCadreGrant } from '../../contract/cadre-grants.ts';
import { cadreGrants } from '../tables.ts';

/**
 * The part of a grant that a create and a change have in common; class and student are fixed once
 * it exists.
 */
type Granted = Pick<NewCadreGrant, 'role' | 'subjectId' | 'abilities' | 'expiresAt'>;

/** A grant counts until it is revoked or has expired, and while its student is in the class. */
const counts = () =>
  and(isNull(cadreGrants.revokedAt), or(isNull(cadreGrants.expiresAt), gt(cadreGrants.expiresAt, new Date())));

/**
 * The membership is joined so that the caller's condition can ask for its status. As a left join
 * it doesn't drop a grant that has no matching membership, so one just written can be read back by
 * its id.
 */
async function readGrants(db: Db, where: ReturnType<typeof and>): Promise<CadreGrant[]> {
  const rows = await db
    .select({
      id: cadreGrants.id,
      studentId: cadreGrants.studentId,
      studentName: students.fullName,
      studentNo: students.studentNo,
      role: cadreGrants.role,
      subjectId: cadreGrants.subjectId,
      subjectName: sql<string>`coalesce(${subjects.name}, '')`,
      abilities: cadreGrants.abilities,
      expiresAt: cadreGrants.expiresAt,
      version: cadreGrants.version,
    })
    .from(cadreGrants)
    .innerJoin(students, eq(students.id, cadreGrants.studentId))
    .leftJoin(subjects, eq(subjects.id, cadreGrants.subjectId))
    .leftJoin(
      classMemberships,
      and(isInClass(cadreGrants.classId), eq(classMemberships.studentId, cadreGrants.studentId)),
    )
    .where(where)
    .orderBy(asc(cadreGrants.createdAt), asc(cadreGrants.id));
  // A grant without an end keeps null.
  return rows.map((row) => ({ ...row, expiresAt: row.expiresAt && shanghaiTimeOf(row.expiresAt) }));
}

export function listGrants(db: Db, classId: string, includeRevoked: boolean): Promise<CadreGrant[]> {
  const areOfClass = eq(cadreGrants.classId, classId);
  // counts() looks at revocation and expiry alone, and the condition on the membership is added
  // here. With includeRevoked neither applies, so expired grants and those of students who have
  // left are listed too.
  return readGrants(db, includeRevoked ? areOfClass : and(areOfClass, counts(), eq(classMemberships.status, 'ACTIVE')));
}

export async function createGrant(
  db: Db,
  ctx: AccountContext,
  classId: string,
  { studentId, ...draft }: NewCadreGrant,
) {
  // Refuses a student who is no longer in the class, and makes a second request for the same
  // student wait until this one is done.
  await holdInClass(db, { classId, studentId });
  const granted = await checked(db, ctx, { classId, studentId }, draft);
  const id = await insertRow(db, cadreGrants, { classId, studentId, ...granted, grantedBy: ctx.user.id });
  await audit(db, ctx, { action: 'CADRE_GRANT_CREATED', target: id });
  // Read back rather than put together here, because the answer also carries the names of student
  // and subject.
  return (await readGrants(db, eq(cadreGrants.id, id)))[0];
}

export async function changeGrant(
  db: Db,
  ctx: AccountContext,
  grantId: string,
  { expectedVersion, reason, ...draft }: CadreGrantChange,
) {
  const grant = await grantInForce(db, ctx, grantId);
  await holdInClass(db, grant);
  // The grant's own id is passed along so that it isn't counted as its own duplicate.
  const granted = await checked(db, ctx, grant, draft, grantId);
  // The version is compared only now, so a draft that is both invalid and out of date is refused
  // for its content first.
  await updateVersioned(db, cadreGrants, grantId, expectedVersion, granted);
  await audit(db, ctx, { action: 'CADRE_GRANT_CHANGED', target: grantId, reason });
  return (await readGrants(db, eq(cadreGrants.id, grantId)))[0];
}

export async function revokeGrant(
  db: Db,
  ctx: AccountContext,
  grantId: string,
  { expectedVersion, reason }: CadreGrantRevocation,
) {
  // No hold on the student is needed, as ending a grant can't create a duplicate.
  await grantInForce(db, ctx, grantId);
  await updateVersioned(db, cadreGrants, grantId, expectedVersion, { revokedAt: new Date() });
  await audit(db, ctx, { action: 'CADRE_GRANT_REVOKED', target: grantId, reason });
}

/**
 * Despite its name it lets an expired grant through and refuses only a revoked one. An expired
 * grant can therefore be given a new end by changeGrant, provided no equal one has been granted
 * since.
 */
async function grantInForce(db: Db, ctx: AccountContext, grantId: string) {
  const [grant] = await db.select().from(cadreGrants).where(eq(cadreGrants.id, grantId));
  if (!grant) return fail(404, 'NOT_FOUND', '没有找到这项班干部权限');
  await demand(db, ctx, 'CLASS_WORK_MANAGE', grant);
  if (grant.revokedAt) conflict('这项班干部权限已经撤销，请刷新后查看');
  return grant;
}

/** What is stored of a draft. The student's row is held, so that two of the same can't pass at once. */
async function checked(
  db: Db,
  ctx: AccountContext,
  { classId, studentId }: { classId: string; studentId: string },
  { role, abilities, expiresAt, ...draft }: Granted,
  grantId?: string,
) {
  // Other roles have no subject: a MONITOR sent with a subjectId is stored with null.
  const subjectId = role === 'COURSE_REP' ? draft.subjectId : null;
  if (role === 'COURSE_REP') {
    if (!subjectId) return fail(400, 'INVALID_INPUT', '科代表需要选择学科。');
    // Counting within the account makes a subject of another account look the same as one that
    // doesn't exist.
    const isOfAccount = and(eq(subjects.id, subjectId), eq(subjects.accountId, ctx.account.id));
    if ((await db.$count(subjects, isOfAccount)) === 0) fail(400, 'INVALID_INPUT', '没有找到这个学科，请重新选择');
  }
  if (expiresAt && new Date(expiresAt) <= new Date()) fail(400, 'INVALID_INPUT', '有效期需要晚于现在');
  // and() leaves out conditions that are undefined. A second MONITOR grant thus matches on class,
  // student and role and is refused, while a COURSE_REP grant must also have the same subject to
  // match. Through counts() a revoked or expired grant doesn't stand in the way.
  const isSame = and(
    eq(cadreGrants.classId, classId),
    eq(cadreGrants.studentId, studentId),
    eq(cadreGrants.role, role),
    subjectId ? eq(cadreGrants.subjectId, subjectId) : undefined,
    grantId ? ne(cadreGrants.id, grantId) : undefined,
    counts(),
  );
  if ((await db.$count(cadreGrants, isSame)) > 0) fail(409, 'DUPLICATE', '这名学生已有相同的班干部权限');
  // Abilities named twice are stored once, in the order of their first mention.
  return { role, subjectId, abilities: [...new Set(abilities)], expiresAt: expiresAt ? new Date(expiresAt) : null };
}
