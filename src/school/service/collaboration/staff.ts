import { and, asc, eq, or, sql } from 'drizzle-orm';
import { academicYears, accounts, loginIdentities, subjects, terms, users } from '#core/service/tables.ts';
import { forgetGrants } from '#grades/service/checkin/collaborators.ts';
import { classes, classStaff } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { allowedActions } from '#service/rights.ts';
import { classAccess, unitAccess } from '#service/tables.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { AccessLeft, MemberPatch } from '../../contract/collaboration.ts';

const STALE = '成员信息已在别处更新，请刷新后重试';

/** The day that it is now where the class's account lies. */
const today = sql<string>`(now() at time zone ${accounts.timeZone})::date::text`;
const isOver = sql<boolean>`coalesce(${classStaff.validUntil}::text < ${today}, false)`;

/**
 * Holds a class until the transaction ends, so that of two changes to those who work in it the second sees the first.
 */
export async function holdClassStaff(db: Db, classId: string) {
  const [held] = await db
    .select({ accountId: classes.accountId, today })
    .from(classes)
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .where(and(eq(classes.id, classId), eq(classes.status, 'ACTIVE')))
    .for('no key update', { of: classes });
  return held ?? conflict('班级已归档或删除，请刷新后重试');
}

/** Everybody who works in the class, has or will, the one in charge first. */
export const staffOf = (db: Db, classId: string) =>
  db
    .select({
      staff: classStaff,
      displayName: users.displayName,
      email: loginIdentities.subject,
      isOver,
      hasBegun: sql<boolean>`${classStaff.validFrom}::text <= ${today}`,
    })
    .from(classStaff)
    .innerJoin(users, eq(users.id, classStaff.userId))
    .innerJoin(classes, eq(classes.id, classStaff.classId))
    .innerJoin(accounts, eq(accounts.id, classes.accountId))
    .leftJoin(loginIdentities, and(eq(loginIdentities.userId, users.id), eq(loginIdentities.kind, 'EMAIL')))
    .where(and(eq(classStaff.classId, classId), eq(classStaff.status, 'ACTIVE')))
    .orderBy(sql`${classStaff.role} = 'OWNER' desc`, asc(classStaff.createdAt), asc(classStaff.id));

/**
 * The one in charge hands the class on, or an administrator does. Where neither is left, whoever leads the class names
 * the next.
 */
export async function mayHandOn(db: Db, ctx: AccountContext, classId: string) {
  const allowed = await allowedActions(db, ctx, classId);
  if (allowed.includes('CLASS_HAND_ON')) return true;
  const [owner] = await db
    .select({ userId: classStaff.userId })
    .from(classStaff)
    .where(and(eq(classStaff.classId, classId), eq(classStaff.role, 'OWNER'), eq(classStaff.status, 'ACTIVE')));
  const isUpToHer = owner ? owner.userId === ctx.user.id : ctx.account.kind === 'PERSONAL';
  return allowed.includes('STAFF_MANAGE') && isUpToHer;
}

/** A member of the class, refused when it is the one in charge: nobody changes or removes her. */
async function ordinaryMember(db: Db, classId: string, staffId: string) {
  const [member] = await db
    .select()
    .from(classStaff)
    .where(and(eq(classStaff.id, staffId), eq(classStaff.classId, classId), eq(classStaff.status, 'ACTIVE')));
  if (!member) return fail(404, 'NOT_FOUND', '成员不存在，可能已被移除，请刷新后重试');
  if (member.role === 'OWNER') {
    return conflict('班级负责人不能被调整或移除，请先转交负责人');
  }
  return member;
}

export async function changeMember(
  db: Db,
  ctx: AccountContext,
  { classId, staffId }: { classId: string; staffId: string },
  expectedVersion: number,
  { reason, ...patch }: MemberPatch & { reason: string },
) {
  const { accountId, today } = await holdClassStaff(db, classId);
  await ordinaryMember(db, classId, staffId);
  const { duty, validFrom, validUntil } = patch;
  if (duty === 'SUBJECT' && !patch.subjectId) fail(400, 'INVALID_INPUT', '科任教师必须选择学科。');
  if (!patch.academicYearId !== !patch.termId) fail(400, 'INVALID_INPUT', '学年和学期需要同时选择。');
  if (validUntil && validUntil < validFrom) fail(400, 'INVALID_INPUT', '结束日期不能早于开始日期');
  if (validUntil && validUntil < today) fail(400, 'INVALID_INPUT', '结束日期已经过去。要立即结束协作，请移除成员。');
  const scope = await scopeIn(db, accountId, patch);
  await updateVersioned(db, classStaff, staffId, expectedVersion, { duty, validFrom, validUntil, ...scope }, STALE);
  await audit(db, ctx, { action: 'CLASS_MEMBER_CHANGED', target: staffId, reason, details: { classId, duty } });
}

/**
 * Subject, year and term as the class's account has them. An invited colleague who leads the class chooses among those of
 * her own account: what has the same code there is meant.
 */
async function scopeIn(db: Db, accountId: string, { duty, subjectId, academicYearId, termId }: MemberPatch) {
  const meant = async (table: typeof subjects | typeof academicYears | typeof terms, id: string | null) => {
    if (!id) return null;
    const code = db.select({ code: table.code }).from(table).where(eq(table.id, id));
    const [found] = await db
      .select({ id: table.id })
      .from(table)
      .where(and(eq(table.accountId, accountId), or(eq(table.id, id), sql`${table.code} = ${code}`)))
      .orderBy(sql`${table.id} = ${id} desc`)
      .limit(1);
    return found?.id ?? fail(400, 'INVALID_INPUT', '所选学科、学年或学期不属于这个班级，请刷新后重新选择');
  };
  return {
    subjectId: await meant(subjects, duty === 'SUBJECT' ? subjectId : null),
    academicYearId: await meant(academicYears, academicYearId),
    termId: await meant(terms, termId),
  };
}

export async function removeMember(
  db: Db,
  ctx: AccountContext,
  { classId, staffId }: { classId: string; staffId: string },
  expectedVersion: number,
  reason: string,
) {
  await holdClassStaff(db, classId);
  const { userId } = await ordinaryMember(db, classId, staffId);
  await updateVersioned(db, classStaff, staffId, expectedVersion, { status: 'REMOVED' }, STALE);
  await forgetGrants(db, userId, [classId]);
  await audit(db, ctx, { action: 'CLASS_MEMBER_REMOVED', target: staffId, reason, details: { classId } });
  return { accessLeft: await accessLeft(db, classId, userId) };
}

/** By what somebody still opens the class who is no member of it any more. */
async function accessLeft(db: Db, classId: string, userId: number): Promise<AccessLeft> {
  const rows = await db
    .select({ source: classAccess.source, subjectName: subjects.name, unitName: unitAccess.unitName })
    .from(classAccess)
    .leftJoin(subjects, eq(subjects.id, classAccess.subjectId))
    .leftJoin(unitAccess, eq(unitAccess.sourceId, classAccess.sourceId))
    .where(and(eq(classAccess.classId, classId), eq(classAccess.userId, userId)))
    .orderBy(asc(subjects.sequence), asc(unitAccess.unitName));
  const taught = rows.filter(({ source }) => source === 'TEACHING_ASSIGNMENT');
  return {
    subjects: [...new Set(taught.map(({ subjectName }) => subjectName ?? '未命名学科'))],
    units: rows.flatMap(({ unitName }) => unitName ?? []),
    isAdministrator: rows.some(({ source }) => source === 'ORGANIZATION_MEMBER'),
  };
}

/** The former one in charge stays as a homeroom teacher. */
export async function handOnClass(
  db: Db,
  ctx: AccountContext,
  { classId, staffId }: { classId: string; staffId: string },
  expectedVersion: number,
  reason: string,
) {
  const { today } = await holdClassStaff(db, classId);
  // Asked only now: another may have been put in charge a moment ago.
  if (!(await mayHandOn(db, ctx, classId))) fail(403, 'FORBIDDEN', '只有班级负责人或学校管理员可以转交班级');
  const { validFrom, validUntil } = await ordinaryMember(db, classId, staffId);
  if (validFrom > today || (validUntil && validUntil < today)) {
    conflict('对方目前不在协作有效期内，不能设为负责人');
  }
  await db
    .update(classStaff)
    .set({ role: 'MEMBER', duty: 'HOMEROOM', version: sql`${classStaff.version} + 1` })
    .where(and(eq(classStaff.classId, classId), eq(classStaff.role, 'OWNER'), eq(classStaff.status, 'ACTIVE')));
  const inCharge = { role: 'OWNER', duty: 'HOMEROOM', subjectId: null, validUntil: null } as const;
  await updateVersioned(db, classStaff, staffId, expectedVersion, inCharge, STALE);
  await audit(db, ctx, { action: 'CLASS_OWNER_CHANGED', target: classId, reason, details: { staffId } });
}

/** The place of a user in the class, unless her last day there is over. */
export async function placeOf(db: Db, classId: string, userId: number) {
  const staff = (await staffOf(db, classId)).find((row) => row.staff.userId === userId && !row.isOver);
  return staff?.staff;
}
