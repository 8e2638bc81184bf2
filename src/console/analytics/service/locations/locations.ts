/*
 * Reads the stored locations of teachers for the console: totals by province and city, a paged
 * list, one user, and the places of invited colleagues. The list, the single user and the totals
 * are tied to the teacher facts, so a location without such a row does not appear in them.
 * Addresses leave through one function that decides by the operator's role whether to show or mark
 * them.
 */
import { and, asc, count, eq, inArray, type SQL, sql } from 'drizzle-orm';
import { referrals } from '#core/service/referrals.ts';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import { markOf } from '#service/sealed.ts';
import { keptAnswer } from '../../../service/kept-answers.ts';
import { contactLabel, contactsOf, masked } from '../../../service/people/contacts.ts';
import { teacherFacts } from '../../../service/people/facts.ts';
import type {
  LocationFilter,
  LocationRegion,
  LocationUserDetail,
  LocationUserPage,
  ObservedLocation,
  ProvinceUsers,
  UserLocationOverview,
} from '../../contract/locations.ts';
import { userLocations } from './tables.ts';

/**
 * For a teacher never seen, the joined columns are null and none of these conditions holds. Such
 * teachers are therefore missing from every region, also from unresolved.
 */
const isIn: Record<LocationRegion, SQL> = {
  domestic: sql`${userLocations.province} <> ''`,
  overseas: sql`${userLocations.regionCategory} = 'OVERSEAS'`,
  unresolved: sql`${userLocations.province} = '' and ${userLocations.regionCategory} <> 'OVERSEAS'`,
};

export const locationOverview = (db: Db): Promise<UserLocationOverview> =>
  keptAnswer(db, 'locations', async () => {
    const { province, city, regionCategory } = userLocations;
    // The 3 and 4 are positions in this select: isAbroad and the count. Moving a field would
    // change the grouping or the order.
    const places = await db
      .select({ province, city, isAbroad: sql<boolean>`${regionCategory} = 'OVERSEAS'`, users: count() })
      .from(userLocations)
      .innerJoin(teacherFacts, eq(teacherFacts.userId, userLocations.userId))
      .groupBy(province, city, sql`3`)
      .orderBy(sql`4 desc`, province, city);
    const regions = new Map<string, ProvinceUsers>();
    const overview = { totalUsers: 0, domesticUsers: 0, overseasUsers: 0, unresolvedUsers: 0 };
    for (const { province, city, isAbroad, users } of places) {
      overview.totalUsers += users;
      // A province decides first, and only without one does it matter whether the place is abroad.
      // Each row goes into exactly one of the three counts, so they add up to the total.
      overview[province ? 'domesticUsers' : isAbroad ? 'overseasUsers' : 'unresolvedUsers'] += users;
      if (!province) continue;
      const region = regions.get(province) ?? { province, users: 0, cities: [] };
      regions.set(province, region);
      region.users += users;
      // Users without a known city count for the province alone, so its cities may add up to less
      // than its users. The cities arrive largest first from the query.
      if (city) region.cities.push({ city, users });
    }
    // The provinces need a sort of their own: two cities with 3 users each outweigh a single city
    // with 5, though that one came first.
    return { ...overview, regions: [...regions.values()].sort((one, other) => other.users - one.users) };
  });

/** In the order of their numbers: who registers meanwhile moves nobody to the next page. */
export async function locationUsers(
  db: Db,
  ctx: ConsoleContext,
  { limit, offset, province, city, region }: LocationFilter & { limit: number; offset: number },
): Promise<LocationUserPage> {
  // A province takes precedence over a region, and a city is looked at only together with its
  // province. With neither province nor region there is no condition, and everyone is listed.
  const where = province
    ? and(eq(userLocations.province, province), city ? eq(userLocations.city, city) : undefined)
    : region && isIn[region];
  const located = eq(userLocations.userId, teacherFacts.userId);
  // The second count skips nulls and so tells how many of the same people have a location.
  const [counted] = await db
    .select({ totalUsers: count(), observedUsers: count(userLocations.userId) })
    .from(teacherFacts)
    .leftJoin(userLocations, located)
    .where(where);
  // Found before anything is joined to them: a page far behind would read everybody before it.
  const found = db
    .select({ userId: teacherFacts.userId })
    .from(teacherFacts)
    .leftJoin(userLocations, located)
    .where(where)
    .orderBy(asc(teacherFacts.userId))
    .limit(limit + 1)
    .offset(offset)
    .as('found');
  // Sorted once more, because a join need not keep the order of the inner query.
  const rows = await db
    .select({ user: users, location: userLocations })
    .from(found)
    .innerJoin(users, eq(users.id, found.userId))
    .leftJoin(userLocations, eq(userLocations.userId, found.userId))
    .orderBy(asc(found.userId));
  // One row more than the limit was asked for. It is not shown and only tells whether there is a
  // next page.
  const shown = rows.slice(0, limit);
  // Asked once for the whole page instead of once for each user.
  const contacts = await contactsOf(
    db,
    shown.map(({ user }) => user.id),
  );
  return {
    users: await Promise.all(
      shown.map(async ({ user, location }) => ({
        userId: user.id,
        displayName: user.displayName,
        email: contactLabel(masked(contacts.get(user.id)), user.registrationMethod),
        ...(location ? await shownTo(ctx, location) : NOWHERE),
      })),
    ),
    offset,
    limit,
    totalUsers: counted?.totalUsers ?? 0,
    observedUsers: counted?.observedUsers ?? 0,
    hasMore: rows.length > limit,
  };
}

/**
 * Starts from the teacher facts, so a number that exists only among the users also ends in the
 * 404. For a teacher never seen the location as a whole is null, unlike in the list, where its
 * fields are.
 */
export async function locationUser(db: Db, ctx: ConsoleContext, userId: number): Promise<LocationUserDetail> {
  const [row] = await db
    .select({ user: users, location: userLocations })
    .from(teacherFacts)
    .innerJoin(users, eq(users.id, teacherFacts.userId))
    .leftJoin(userLocations, eq(userLocations.userId, teacherFacts.userId))
    .where(eq(teacherFacts.userId, userId));
  if (!row) return fail(404, 'NOT_FOUND', '没有找到这位用户，可能已注销');
  const { user, location } = row;
  return {
    displayName: user.displayName,
    email: contactLabel(masked((await contactsOf(db, [userId])).get(userId)), user.registrationMethod),
    status: user.status.toLowerCase(),
    createdAt: user.createdAt.toISOString(),
    location: location && (await shownTo(ctx, location)),
  };
}

/**
 * Stands in for the location in a list row, so that each row has the same fields.
 */
const NOWHERE = { ip: null, regionCategory: null, province: null, city: null, source: null, observedAt: null };

/**
 * Only the address depends on the role; region, province, city and time are shown to every
 * operator who gets here. The mark lets others compare addresses without reading them.
 */
async function shownTo(ctx: ConsoleContext, location: typeof userLocations.$inferSelect): Promise<ObservedLocation> {
  const { ip, regionCategory, province, city, source, observedAt } = location;
  return {
    ip: ctx.operatorRole === 'admin' ? ip : `已隐藏 ${await markOf(ip, 'user_locations.ip')}`,
    regionCategory,
    province,
    city,
    source,
    observedAt: observedAt.toISOString(),
  };
}

/** Where the latest of those whom each has invited was seen. */
export async function placesOfInvited(db: Db, inviterIds: number[]) {
  if (inviterIds.length === 0) return new Map();
  // Keeps the first row for each inviter, so the order must begin with the inviter and then put
  // the newest first. The left join keeps a latest colleague without a location: the place is then
  // null, and no earlier colleague takes over.
  const rows = await db
    .selectDistinctOn([referrals.inviterUserId], {
      inviterId: referrals.inviterUserId,
      province: userLocations.province,
      city: userLocations.city,
    })
    .from(referrals)
    .leftJoin(userLocations, eq(userLocations.userId, referrals.refereeUserId))
    .where(inArray(referrals.inviterUserId, inviterIds))
    .orderBy(referrals.inviterUserId, sql`${referrals.createdAt} desc`);
  // Inviters by whom nobody came have no entry, so a lookup may find nothing.
  return new Map(rows.map(({ inviterId, province, city }) => [inviterId, { province, city }]));
}
