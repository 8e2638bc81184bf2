/*
 * Answers who somebody is in a circle and turns that into the checks that other circle code calls
 * first. `standingIn` reads circle and membership in one query; `demandMember` and `demandManager`
 * build on it and either return the standing or fail with 403. A circle that is closed or unknown
 * is a 404 for all three. The rest translates public user ids and decides which name of a person
 * is shown.
 */
import { and, eq } from 'drizzle-orm';
import { organizationMembers, organizations, users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { CircleRole } from '../../contract/circles.ts';

/** Who somebody is in a circle. Only who is in it has a role: a row keeps the codes of whoever has left. */
export interface Standing {
  role: CircleRole | 'none';
  /**
   * Null means that she has no row in this circle at all.
   */
  status: 'ACTIVE' | 'APPLIED' | 'REJECTED' | 'LEFT' | null;
}

export const isCircle = (circleId: string) =>
  and(eq(organizations.id, circleId), eq(organizations.kind, 'CIRCLE'), eq(organizations.status, 'ACTIVE'));

export async function standingIn(db: Db, circleId: string, userId: number): Promise<Standing> {
  // The left join keeps the circle's row when she has no membership, so an empty result can only
  // mean that there is no such active circle.
  const [found] = await db
    .select({
      creatorUserId: organizations.creatorUserId,
      status: organizationMembers.status,
      roleCodes: organizationMembers.roleCodes,
    })
    .from(organizations)
    .leftJoin(
      organizationMembers,
      and(eq(organizationMembers.organizationId, organizations.id), eq(organizationMembers.userId, userId)),
    )
    .where(isCircle(circleId));
  if (!found) return fail(404, 'NOT_FOUND', '圈子不存在，可能已关闭');
  const { creatorUserId, status, roleCodes } = found;
  // Stands before the test for the creator, so a creator whose membership is not active has no
  // role either.
  if (status !== 'ACTIVE') return { role: 'none', status };
  if (creatorUserId === userId) return { role: 'OWNER', status };
  return { role: roleCodes?.includes('organization_admin') ? 'ADMIN' : 'TEACHER', status };
}

export const isManager = ({ role }: Standing) => role === 'OWNER' || role === 'ADMIN';

export async function demandMember(db: Db, circleId: string, userId: number): Promise<Standing> {
  const standing = await standingIn(db, circleId, userId);
  return standing.role === 'none' ? fail(403, 'FORBIDDEN', '只有圈内成员可以使用这里的资源') : standing;
}

export async function demandManager(db: Db, circleId: string, userId: number): Promise<Standing> {
  const standing = await standingIn(db, circleId, userId);
  return isManager(standing) ? standing : fail(403, 'FORBIDDEN', '只有圈子的创建人和管理员可以执行此操作');
}

/** The name by which a circle knows somebody; who has deleted her account has none. */
const NO_NAME = '已注销用户';
export const nameOf = ({ status, displayName }: Pick<typeof users.$inferSelect, 'status' | 'displayName'>) =>
  status === 'DELETED' ? NO_NAME : displayName;

/** Without its beginning, as everybody may see it: 王小明 is *小明. */
export function maskedName(user: Pick<typeof users.$inferSelect, 'status' | 'displayName'>): string {
  const name = nameOf(user);
  // `Array.from` splits by code points, so a rare character outside the basic plane is not cut in
  // half. A name of one character has no rest and is shown as it is.
  const [, ...rest] = Array.from(name);
  return name === NO_NAME || rest.length === 0 ? name : `*${rest.join('')}`;
}

export async function userOf(db: Db, publicId: string): Promise<number> {
  const [user] = await db.select({ id: users.id }).from(users).where(eq(users.publicId, publicId));
  return user?.id ?? fail(404, 'NOT_FOUND', '这位教师不在圈子里，请刷新后查看');
}
