/*
 * Founds schools and searches those already founded. Founding locks the slug, looks whether it is
 * taken, counts against the founder's daily allowance and only then creates the school. The search
 * reads the same table and derives the kind of school from its name.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import { foundSchool } from '#core/service/schools.ts';
import { organizations } from '#core/service/tables.ts';
import { take } from '#service/allowances.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { NewOrganization, SchoolLookupRow } from '../contract.ts';

/** A founder whose first answer was lost gets the same school again. */
export async function createOrganization(db: Db, userId: number, { name, slug, region, schoolName }: NewOrganization) {
  // Two requests for one slug run one after the other until the transaction ends. Without this
  // both could find the slug free.
  await db.execute(sql`select pg_advisory_xact_lock(hashtext(${`slug ${slug}`}))`);
  const [taken] = await db
    .select({ id: organizations.id, name: organizations.name, founder: organizations.creatorUserId })
    .from(organizations)
    .where(eq(organizations.slug, slug));
  // The name must match too: the same founder asking for the slug under another name falls through
  // to the conflict below.
  if (taken?.founder === userId && taken.name === name) return { organization: { id: taken.id } };
  if (taken) return fail(409, 'SLUG_TAKEN', '这个组织标识已被使用，请换一个');
  // Everybody finds a school by its name: nobody fills the list with names that she makes up.
  if (await take(db, { name: `schools founded by user ${userId}`, most: 20, minutes: 24 * 60 })) {
    // The limit is 20 in 1440 minutes, which is one day. A repeated request has returned above and
    // uses up none of it.
    fail(429, 'TOO_MANY_SCHOOLS', '今天创建的学校已达上限，请明天再试');
  }
  const { organizationId } = await foundSchool(db, { name, slug, ...region, schoolName, creatorUserId: userId });
  return { organization: { id: organizationId } };
}

/** There is no directory of schools: only those are known that have been founded here. */
export async function searchSchools(
  db: Db,
  { province, city, keyword, limit }: { province: string; city?: string; keyword: string; limit: number },
): Promise<SchoolLookupRow[]> {
  // A school without a school name of its own is searched and shown under the organization's name.
  const name = sql<string>`coalesce(${organizations.schoolName}, ${organizations.name})`;
  const shown = {
    name,
    city: sql<string>`coalesce(${organizations.city}, '')`,
    district: sql<string>`coalesce(${organizations.district}, '')`,
  };
  // Two schools with the same name, city and district come out as one row. The keyword is looked
  // for with position and not LIKE, so % and _ are plain characters; an empty keyword matches
  // every name.
  const rows = await db
    .selectDistinct(shown)
    .from(organizations)
    .where(
      and(
        eq(organizations.kind, 'SCHOOL'),
        eq(organizations.status, 'ACTIVE'),
        eq(organizations.province, province),
        city ? eq(organizations.city, city) : undefined,
        sql`position(${keyword} in ${name}) > 0`,
      ),
    )
    .orderBy(asc(name))
    .limit(limit);
  // 杭州青禾实验中学 gives 中学. A name with none of these words falls back to 学校.
  return rows.map((row) => ({ ...row, type: /幼儿园|小学|中学|大学|学院/.exec(row.name)?.[0] ?? '学校' }));
}
