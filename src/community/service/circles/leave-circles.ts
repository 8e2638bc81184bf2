/*
 * Takes a person out of the circles she manages before her account goes: it loads the active
 * members of those circles, closes a circle in which she is alone, and refuses with 409 when
 * others would stay without a manager. Her resources come last, so a refusal stops the run before
 * they are touched. The row locks, and the undoing of circles closed before a refusal, need the
 * caller to pass a transaction as `db`.
 */
import { and, eq, inArray, sql } from 'drizzle-orm';
import type { Leaver } from '#core/service/account-deletion.ts';
import { organizationMembers, organizations } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { circleResources } from '../tables.ts';

/**
 * Nobody leaves the members of a circle without a manager; one without members is closed. What she has published stays,
 * the rest goes.
 */
export async function leaveCircles(db: Db, { userId }: Leaver) {
  const managed = db
    .select({ id: organizationMembers.organizationId })
    .from(organizationMembers)
    .where(
      and(
        eq(organizationMembers.userId, userId),
        eq(organizationMembers.status, 'ACTIVE'),
        sql`'organization_admin' = any (${organizationMembers.roleCodes})`,
      ),
    );
  // Rows are locked in id order, so that two calls that want the same members wait for each other
  // instead of deadlocking.
  const members = await db
    .select({
      circleId: organizations.id,
      circle: organizations.name,
      userId: organizationMembers.userId,
      roleCodes: organizationMembers.roleCodes,
    })
    .from(organizationMembers)
    .innerJoin(organizations, eq(organizations.id, organizationMembers.organizationId))
    .where(
      and(
        inArray(organizations.id, managed),
        eq(organizations.kind, 'CIRCLE'),
        eq(organizations.status, 'ACTIVE'),
        eq(organizationMembers.status, 'ACTIVE'),
      ),
    )
    .orderBy(organizationMembers.id)
    .for('update', { of: organizationMembers });
  // Her own row stands once for each circle she manages.
  for (const { circleId, circle } of members.filter((member) => member.userId === userId)) {
    const others = members.filter((member) => member.circleId === circleId && member.userId !== userId);
    if (others.length === 0) {
      await db.update(organizations).set({ status: 'CLOSED' }).where(eq(organizations.id, circleId));
    } else if (!others.some(({ roleCodes }) => roleCodes.includes('organization_admin'))) {
      fail(409, 'LAST_ADMIN', `你是“${circle}”唯一的管理员。请先把其他成员设为管理员，再删除账号。`);
    }
  }
  // Published resources have none of these states and so keep theirs.
  await db
    .update(circleResources)
    .set({ status: 'WITHDRAWN', closedAt: new Date() })
    .where(
      and(
        eq(circleResources.authorUserId, userId),
        inArray(circleResources.status, ['DRAFT', 'REJECTED', 'PENDING_REVIEW']),
      ),
    );
}
