import { and, eq, inArray, ne, type SQL, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { Leaver } from './account-deletion.ts';
import { isLastAdministrator } from './operators.ts';
import { consoleMembers, organizationMembers, organizations, teacherProfiles } from './tables.ts';

/** Nobody leaves colleagues at a school, or the operators' console, without an administrator. */
export async function leaveSchools(db: Db, { userId }: Leaver) {
  await closeEmptySchools(db, userId);
  if (await isLastAdministrator(db, userId)) refuse('平台后台');
  await db.update(consoleMembers).set({ status: 'disabled' }).where(eq(consoleMembers.userId, userId));
  await db.update(teacherProfiles).set({ status: 'INACTIVE' }).where(eq(teacherProfiles.principalId, userId));
  await db
    .update(organizationMembers)
    .set({ status: 'LEFT', leftAt: new Date() })
    .where(eq(organizationMembers.userId, userId));
}

const refuse = (place: string) =>
  fail(409, 'LAST_ADMIN', `你是${place}唯一的管理员。请先把其他成员设为管理员，再删除账号。`);

/**
 * The administrators of schools, or of circles, held until the transaction ends: of two who leave or lose the role at once
 * neither may count on the other.
 */
export const holdAdministrators = (db: Db, isMeant: SQL, kind: 'SCHOOL' | 'CIRCLE' = 'SCHOOL') =>
  db
    .select({ userId: organizationMembers.userId, school: organizations.name, schoolId: organizations.id })
    .from(organizationMembers)
    .innerJoin(organizations, eq(organizations.id, organizationMembers.organizationId))
    .where(
      and(
        isMeant,
        eq(organizationMembers.status, 'ACTIVE'),
        sql`'organization_admin' = any (${organizationMembers.roleCodes})`,
        eq(organizations.kind, kind),
      ),
    )
    .orderBy(organizationMembers.id)
    .for('update', { of: organizationMembers });

/** A school that has nobody else ends with its only teacher; its name in addresses is free again. */
async function closeEmptySchools(db: Db, userId: number) {
  const own = db
    .select({ id: organizationMembers.organizationId })
    .from(organizationMembers)
    .where(eq(organizationMembers.userId, userId));
  const admins = await holdAdministrators(db, inArray(organizationMembers.organizationId, own));
  const others = admins.filter((admin) => admin.userId !== userId).map(({ schoolId }) => schoolId);
  for (const { school, schoolId } of admins.filter((admin) => !others.includes(admin.schoolId))) {
    // Closed first: a colleague who is just joining is waited for, and then counted.
    const closed = { status: 'CLOSED', slug: null, closedWithUserId: userId };
    await db.update(organizations).set(closed).where(eq(organizations.id, schoolId));
    const colleagues = and(
      eq(organizationMembers.organizationId, schoolId),
      eq(organizationMembers.status, 'ACTIVE'),
      ne(organizationMembers.userId, userId),
    );
    if ((await db.$count(organizationMembers, colleagues)) > 0) refuse(`「${school}」`);
  }
}
