import { and, eq, inArray, ne, notInArray } from 'drizzle-orm';
import { accountsEndingWith, type Leaver } from '#core/service/account-deletion.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { classAccess } from '#service/tables.ts';
import { classes, classStaff } from './tables.ts';

/**
 * For a teacher who deletes her account. Her own classes lie in the recycle bin until her data is deleted, unless
 * colleagues still work in one of them; those that she has handed on stay where they are.
 */
export async function leaveClasses(db: Db, { userId, purgeAfter }: Leaver) {
  const ending = accountsEndingWith(db, userId);
  const handedOn = db
    .select({ id: classStaff.classId })
    .from(classStaff)
    .where(and(eq(classStaff.role, 'OWNER'), eq(classStaff.status, 'ACTIVE'), ne(classStaff.userId, userId)));
  const [shared] = await db
    .select({ name: classAccess.className })
    .from(classAccess)
    .where(
      and(
        inArray(classAccess.accountId, ending),
        ne(classAccess.userId, userId),
        notInArray(classAccess.classId, handedOn),
      ),
    )
    .orderBy(classAccess.className)
    .limit(1);
  if (shared) {
    fail(
      409,
      'CLASS_SHARED',
      `「${shared.name}」还有其他教师任教。请先在“教师协作”中把其他教师设为负责人，或移除协作教师，再删除账号。`,
    );
  }
  await db.update(classStaff).set({ status: 'REMOVED' }).where(eq(classStaff.userId, userId));
  await db
    .update(classes)
    .set({ status: 'RECYCLED', deletedAt: new Date(), purgeAfter, deleteReason: '账号已删除' })
    .where(and(inArray(classes.accountId, ending), ne(classes.status, 'RECYCLED'), notInArray(classes.id, handedOn)));
}
