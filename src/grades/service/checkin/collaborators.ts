import { and, eq, inArray, notInArray, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { type ClassRole, isTaught } from '#service/rights.ts';
import { classAccess } from '#service/tables.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { CheckinCollaborator, TaskAccess } from '../../contract/checkin.ts';
import { checkinGrants } from './tables.ts';
import { accessAs, roleName } from './task-access.ts';

/** The teachers of a class who may be given access to its tasks: all but its homeroom teachers, who have it. */
export async function listCollaborators(db: Db, classId: string): Promise<CheckinCollaborator[]> {
  const rows = await db
    .select({
      userId: classAccess.userId,
      name: users.displayName,
      roles: sql<ClassRole[]>`array_agg(${classAccess.role})`,
      duties: sql<ClassRole[]>`array_remove(array_agg(case when ${isTaught} then ${classAccess.role} end), null)`,
      grant: checkinGrants,
    })
    .from(classAccess)
    .innerJoin(users, eq(users.id, classAccess.userId))
    .leftJoin(
      checkinGrants,
      and(eq(checkinGrants.classId, classAccess.classId), eq(checkinGrants.userId, classAccess.userId)),
    )
    .where(eq(classAccess.classId, classId))
    .groupBy(classAccess.userId, users.displayName, checkinGrants.id);
  return rows
    .filter(({ duties }) => duties.length > 0 && !duties.includes('HOMEROOM'))
    .map(({ userId, name, roles, duties, grant }) => ({
      userId,
      name,
      role: roleName(duties),
      access: grant?.access ?? 'NONE',
      effectiveAccess: accessAs(roles, grant?.access ?? null),
      authorizationId: grant?.id ?? null,
      authorizationVersion: grant?.version ?? 0,
    }))
    .sort((a, b) => compareNames(a.name, b.name) || a.userId - b.userId);
}

interface GrantChange {
  classId: string;
  userId: number;
  access: TaskAccess;
  /** The grant that the change means to replace; null for none. */
  expected: { id: string | null; version: number };
}

export async function changeGrant(
  db: Db,
  ctx: AccountContext,
  { classId, userId, access, expected }: GrantChange,
): Promise<void> {
  const present = (await listCollaborators(db, classId)).find((collaborator) => collaborator.userId === userId);
  if (!present) fail(404, 'NOT_FOUND', '这位教师已不在当前班级，请刷新后重试');
  if (present?.authorizationId !== expected.id) versionConflict();
  if (expected.id) await updateVersioned(db, checkinGrants, expected.id, expected.version, { access });
  else {
    const [granted] = await db
      .insert(checkinGrants)
      .values({ classId, userId, access })
      .onConflictDoNothing()
      .returning();
    if (!granted) versionConflict();
  }
  await audit(db, ctx, { action: 'TASK_ACCESS_CHANGED', target: classId, details: { userId, access } });
}

/**
 * For a teacher whose work in these classes has been ended: where she teaches in no other way, she begins without a grant
 * if she comes back. Where only a last day has passed nobody calls this: her grant rests until the next term's relation.
 */
export async function forgetGrants(db: Db, userId: number, classIds: string[]) {
  const stillTaught = db
    .select({ id: classAccess.classId })
    .from(classAccess)
    .where(and(eq(classAccess.userId, userId), isTaught));
  await db
    .delete(checkinGrants)
    .where(
      and(
        eq(checkinGrants.userId, userId),
        inArray(checkinGrants.classId, classIds),
        notInArray(checkinGrants.classId, stillTaught),
      ),
    );
}
