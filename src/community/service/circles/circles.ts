/*
 * Searches, founds and reads circles, which are rows of `organizations` with the kind `CIRCLE`;
 * their people are rows of `organizationMembers`. Founding leaves uniqueness to the database and
 * looks for the reason only after a refusal. Reading first finds the caller's standing, because it
 * decides whether applications are fetched at all.
 */
import { randomBytes } from 'node:crypto';
import { and, asc, desc, eq, inArray, sql } from 'drizzle-orm';
import { organizationMembers, organizations, users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { NewCircle } from '../../contract/circles.ts';
import { isCircle, isManager, maskedName, standingIn } from './standing.ts';

interface Search {
  keyword: string;
  province?: string;
  city?: string;
  district?: string;
}

/**
 * Limits the rows by rank, but exact matches are returned beyond it.
 */
const MOST_FOUND = 50;

/**
 * Circles, and the schools founded here that have none: first those of just this name, then those that begin with it.
 * However many are found, none of the same name is left out; `hasMore` tells whether others are.
 */
export async function searchCircles(db: Db, { keyword, ...region }: Search) {
  // An empty string is contained in any name, so without this check the query would match all
  // places.
  if (!keyword) return { results: [], hasMore: false };
  // Column names come from this fixed list, while the values are bound as parameters. A level that
  // is missing or empty sets no condition.
  const isThere = (['province', 'city', 'district'] as const)
    .filter((level) => region[level])
    .map((level) => sql`${sql.identifier(level)} = ${region[level]}`);
  // `places` joins active circles with schools that have none of the same name and region; `is not
  // distinct from` lets two missing levels count as equal, which `=` would not. `found` ranks an
  // exact name 0, a beginning 1 and any other occurrence 2. Only the containing test ignores case,
  // so `abc` finds `ABC` with rank 2. `ordered` numbers and counts all hits before the cut,
  // putting circles ahead of schools within a rank.
  const { rows } = await db.execute<{
    organizationId: string | null;
    schoolName: string;
    province: string | null;
    city: string | null;
    district: string | null;
    hasOrganization: boolean;
    /**
     * The number of hits before the cut, repeated on each row.
     */
    total: number;
  }>(sql`
    with places as (
      select id, name, province, city, district from organizations where kind = 'CIRCLE' and status = 'ACTIVE'
      union all
      select distinct null::uuid, coalesce(school_name, name), province, city, district from organizations school
      where kind = 'SCHOOL' and status = 'ACTIVE' and not exists (
        select from organizations circle
        where circle.kind = 'CIRCLE' and circle.status = 'ACTIVE'
          and circle.name = coalesce(school.school_name, school.name)
          and (circle.province, circle.city, circle.district)
            is not distinct from (school.province, school.city, school.district))
    ), found as (
      select *, case when name = ${keyword} then 0 when starts_with(name, ${keyword}) then 1 else 2 end as distance
      from places
      where ${sql.join([sql`position(lower(${keyword}) in lower(name)) > 0`, ...isThere], sql` and `)}
    ), ordered as (
      select *, row_number() over (order by distance, id is null, length(name), name, province, city, district) as place,
        (count(*) over ())::int as total
      from found
    )
    select id as "organizationId", name as "schoolName", province, city, district, id is not null as "hasOrganization",
      total
    from ordered where place <= ${MOST_FOUND} or distance = 0 order by place`);
  // With 60 hits, 3 of them exact, 50 rows come back and `hasMore` is true. Without hits there is
  // no first row, and 0 < 0 gives false.
  return { results: rows.map(({ total: _, ...row }) => row), hasMore: rows.length < (rows[0]?.total ?? 0) };
}

/** Circles are for teachers: students and parents have accounts, too. */
export async function demandTeacher(db: Db, userId: number) {
  const isTeacher = and(eq(users.id, userId), eq(users.kind, 'TEACHER'));
  // An unknown user counts as 0 and is refused as well. Callers check no result, so this guard
  // depends on `fail` throwing.
  if ((await db.$count(users, isTeacher)) === 0) fail(403, 'FORBIDDEN', '学校圈只对教师开放');
}

/** A school has one circle, and each teacher founds one at most, also when several requests come at once. */
export async function createCircle(db: Db, userId: number, circle: NewCircle) {
  await demandTeacher(db, userId);
  // Nothing is counted beforehand, since simultaneous requests could all pass such a check. On a
  // conflict with a unique index the insert returns no row.
  const [founded] = await db
    .insert(organizations)
    .values({ ...circle, kind: 'CIRCLE', slug: `circle-${randomBytes(5).toString('hex')}`, creatorUserId: userId })
    .onConflictDoNothing()
    .returning({ id: organizations.id, name: organizations.name, slug: organizations.slug });
  if (!founded) {
    const isOwn = and(
      eq(organizations.kind, 'CIRCLE'),
      eq(organizations.status, 'ACTIVE'),
      eq(organizations.creatorUserId, userId),
    );
    // Chooses the message only: if the teacher has an active circle of her own, that is named even
    // when the school is taken too.
    const hasOne = (await db.$count(organizations, isOwn)) > 0;
    return fail(409, 'DUPLICATE', hasOne ? '每人限创建一个团队' : '该学校已有团队，是否加入？');
  }
  // The founder becomes an active manager at once; without this row the new circle would have
  // nobody to approve applications.
  await db.insert(organizationMembers).values({
    organizationId: founded.id,
    userId,
    roleCodes: ['organization_admin'],
    status: 'ACTIVE',
    joinedAt: new Date(),
  });
  return { organization: founded };
}

/** Everybody who is signed in sees a circle; who would like to join is for its managers alone. */
export async function readCircle(db: Db, circleId: string, userId: number) {
  const mine = await standingIn(db, circleId, userId);
  const [circle] = await db.select().from(organizations).where(isCircle(circleId));
  if (!circle) return fail(404, 'NOT_FOUND', '圈子不存在，可能已关闭');
  // Applications are left out in the query itself unless the caller is a manager. The founder
  // sorts first, as `desc` puts true before false; the others follow by the time they joined, with
  // the id settling ties.
  const rows = await db
    .select({
      id: users.id,
      userId: users.publicId,
      avatar: users.avatarUrl,
      displayName: users.displayName,
      userStatus: users.status,
      status: organizationMembers.status,
      roleCodes: organizationMembers.roleCodes,
      joinedAt: organizationMembers.joinedAt,
    })
    .from(organizationMembers)
    .innerJoin(users, eq(users.id, organizationMembers.userId))
    .where(
      and(
        eq(organizationMembers.organizationId, circleId),
        inArray(organizationMembers.status, isManager(mine) ? ['ACTIVE', 'APPLIED'] : ['ACTIVE']),
      ),
    )
    .orderBy(
      desc(eq(organizationMembers.userId, circle.creatorUserId ?? 0)),
      asc(organizationMembers.joinedAt),
      asc(organizationMembers.createdAt),
      asc(organizationMembers.id),
    );
  // The numeric id and the full name are dropped here, so that only the masked name goes out.
  // `userStatus` is the account's state, apart from the `status` of the membership.
  const people = rows.map(({ id: _, displayName, userStatus, ...row }) => ({
    ...row,
    maskedName: maskedName({ displayName, status: userStatus }),
  }));
  const members = people.filter(({ status }) => status === 'ACTIVE');
  // Looked up apart from the members, because a founder who has left the circle is not among them.
  const [creator] = await db
    .select()
    .from(users)
    .where(eq(users.id, circle.creatorUserId ?? 0));
  const { id, name, slug, status, createdAt, province, city, district } = circle;
  // `memberCount` covers active members only, so managers and others get the same number. For
  // others `applications` is empty, since no such rows were read.
  return {
    circle: { id, name, slug, status, createdAt, region: { province, city, district } },
    memberCount: members.length,
    creator: creator && { userId: creator.publicId, maskedName: maskedName(creator), avatar: creator.avatarUrl },
    members,
    applications: people.filter((person) => person.status === 'APPLIED'),
    myRole: mine.role,
    myMembershipStatus: mine.status,
    sources: { organizations: [] },
  };
}
