/*
 * Builders that tests use to put a circle, its members and its resources into a database.
 * `buildCircle` comes first, because `buildResource` needs the circle id it returns. Both write
 * real rows through the given `db`, and the counter `made` is shared by all calls within the
 * loaded module.
 */
import { eq } from 'drizzle-orm';
import { organizationMembers, users } from '#core/service/tables.ts';
import { type BuiltTeacher, buildTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { createCircle } from './circles/circles.ts';
import { circleResources } from './tables.ts';

/**
 * Numbers the circles so that their names differ: built one after the other, the first ends in 1
 * and the second in 2.
 */
let made = 0;

/** A circle with its founder, `members` who teach there, and `managers`. */
export async function buildCircle(
  db: Db,
  { members = [], managers = [] }: { members?: BuiltTeacher[]; managers?: BuiltTeacher[] } = {},
) {
  made += 1;
  const owner = await buildTeacher(db, { displayName: '圈主' });
  const place = { province: '江苏省', city: '苏州市', district: null };
  const { organization } = await createCircle(db, owner.userId, { name: `试验小学${made}`, ...place });
  // Takes the role first and returns the mapper for members, so one function serves both lists
  // below.
  const join = (code: string) => (member: BuiltTeacher) => ({
    organizationId: organization.id,
    userId: member.userId,
    roleCodes: [code],
    status: 'ACTIVE' as const,
    joinedAt: new Date(),
  });
  const rows = [...members.map(join('organization_teacher')), ...managers.map(join('organization_admin'))];
  // Drizzle throws on an empty list of values, so a circle with the founder alone must skip the
  // insert.
  if (rows.length > 0) await db.insert(organizationMembers).values(rows);
  return { owner, circleId: organization.id, name: organization.name };
}

export async function publicIdOf(db: Db, { userId }: { userId: number }) {
  const [user] = await db.select({ publicId: users.publicId }).from(users).where(eq(users.id, userId));
  // An unknown user gives an empty string instead of an error.
  return user?.publicId ?? '';
}

/**
 * Title and category are defaults that `more` may replace, while circle and author come last and
 * cannot be replaced. Without a status in `more` the resource is a DRAFT.
 */
export async function buildResource(
  db: Db,
  circleId: string,
  author: { userId: number },
  more: Partial<typeof circleResources.$inferInsert> = {},
) {
  return insertRow(db, circleResources, {
    title: '分数练习',
    category: 'WORKSHEET',
    ...more,
    circleId,
    authorUserId: author.userId,
  });
}
