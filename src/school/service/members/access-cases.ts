/*
 * Pairs each member endpoint with the access that its case expects, and makes the ids for the
 * placeholders in its path. The keys of the table are method and route as one string, so they have
 * to follow the routes as they are registered. memberIds works on the school of the class it is
 * given.
 */
import { eq } from 'drizzle-orm';
import { joinSchool } from '#core/service/schools.ts';
import { accounts, users } from '#core/service/tables.ts';
import { buildTeacher } from '#core/service/testing.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';

const MEMBERS = '/api/kelvo/v2/org/organizations/:organizationId/members';

export const memberAccess: AccessCases = {
  [`GET ${MEMBERS}`]: { for: 'MEMBERS', inEveryRole: true },
  [`PATCH ${MEMBERS}/:organizationMemberId/role`]: { for: 'SCHOOL', body: { roleCode: 'organization_admin' } },
  [`DELETE ${MEMBERS}/:organizationMemberId`]: { for: 'SCHOOL' },
};

export async function memberIds(db: Db, { accountId }: MadeClass) {
  const [account] = await db.select().from(accounts).where(eq(accounts.id, accountId));
  const organizationId = account?.organizationId as string;
  const { userId } = await buildTeacher(db);
  // Role change and removal look for an active membership and answer 404 without one, so the new
  // teacher has to join first.
  await joinSchool(db, { organizationId, accountId }, userId);
  const [user] = await db.select({ publicId: users.publicId }).from(users).where(eq(users.id, userId));
  // The path takes her public id, the numeric one stays inside the database.
  return { organizationId, organizationMemberId: user?.publicId as string };
}
