/*
 * Sets and removes tags on teachers, and answers how the tags cover them and who carries which.
 * Writing holds the user first, then finds or makes the tag, changes the mark, and audits only a
 * real change. The readers work on teacher_facts, so a marked user without a row there is not
 * counted, and both take their untagged figure from the same count.
 */
import { and, desc, eq, sql } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import type { ManualTag, TagCoverageOverview, TagScope, TagUserList } from '../../contract/people.ts';
import { keptAnswer } from '../kept-answers.ts';
import { teacherFacts } from './facts.ts';
import { holdUser } from './hold-user.ts';
import { teacherTagMarks, teacherTags } from './tables.ts';

/** Marks a teacher with a tag, or takes it away. */
export async function setTag(
  db: Db,
  ctx: ConsoleContext,
  userId: number,
  { name, enabled }: { name: string; enabled: boolean },
) {
  await holdUser(db, userId);
  const tag = enabled ? await makeTag(db, name) : await findTag(db, name);
  // Taking away a name that no tag bears is no error: no mark is deleted and no audit is written.
  if (!tag) return { changed: false };
  const mark = { userId, tagId: tag.id };
  // Both branches return the rows they touched. An insert skipped by a conflict, or a delete that
  // finds nothing, gives an empty list and so counts as no change.
  const changed = enabled
    ? await db.insert(teacherTagMarks).values(mark).onConflictDoNothing().returning()
    : await db
        .delete(teacherTagMarks)
        .where(and(eq(teacherTagMarks.userId, userId), eq(teacherTagMarks.tagId, tag.id)))
        .returning();
  if (changed.length > 0) {
    await audit(db, ctx, { action: 'platform.users.tag', target: String(userId), details: { tagId: tag.id, enabled } });
  }
  return { tag, changed: changed.length > 0 };
}

/**
 * Upper and lower case are one name here: 'VIP' finds 'vip'.
 */
const findTag = (db: Db, name: string): Promise<ManualTag | undefined> =>
  db
    .select()
    .from(teacherTags)
    .where(sql`lower(name) = lower(${name})`)
    .then(([tag]) => tag);

async function makeTag(db: Db, name: string) {
  await db.insert(teacherTags).values({ name }).onConflictDoNothing();
  // A skipped insert returns no row, so the tag is read back by name, which serves a new tag and
  // an existing one alike.
  return findTag(db, name);
}

async function countTagged(db: Db) {
  const everybody = await keptAnswer(db, 'everybody', () => db.$count(teacherFacts));
  const isTagged = sql`${teacherFacts.userId} in (select user_id from teacher_tag_marks)`;
  const taggedUsers = await db.$count(teacherFacts, isTagged);
  // Somebody who has just come and is tagged already may not be in the count of everybody yet.
  const users = Math.max(everybody, taggedUsers);
  // With 100 kept and 101 tagged now, users is 101 and untagged 0, so no figure turns negative.
  return { users, taggedUsers, untaggedUsers: users - taggedUsers };
}

interface Page {
  limit: number;
  offset: number;
}

/** How the tags cover today's teachers. A search changes the items, never the totals. */
export async function tagOverview(
  db: Db,
  { query, limit, offset }: Page & { query: string },
): Promise<TagCoverageOverview> {
  const totals = await countTagged(db);
  // The inner joins drop a tag that nobody in teacher_facts carries, so it is missing from the
  // items and from the number of tags. The id as last sort key settles ties, which keeps the pages
  // in one order.
  const { rows: tags } = await db.execute<{ key: string; name: string; users: number }>(sql`
    select t.id as key, t.name, count(*)::int as users
    from teacher_tags t join teacher_tag_marks m on m.tag_id = t.id join teacher_facts f on f.user_id = m.user_id
    group by t.id order by users desc, t.name, t.id`);
  const wanted = query.toLowerCase();
  const matching = tags.filter(({ name }) => name.toLowerCase().includes(wanted));
  return {
    generatedAt: new Date().toISOString(),
    totals: { ...totals, tags: tags.length },
    matchedTags: matching.length,
    items: matching.slice(offset, offset + limit),
    offset,
    limit,
    hasMore: offset + limit < matching.length,
  };
}

/** Who stands behind one tag, behind any, or behind none; the newest first. */
export async function listTagUsers(
  db: Db,
  { scope, tag, limit, offset }: Page & { scope: TagScope; tag?: string },
): Promise<TagUserList> {
  // Scope 'tag' without a tag compares with null, which is never true in SQL: the list is then
  // empty instead of showing everybody tagged.
  const marked = sql`exists (select 1 from teacher_tag_marks m where m.user_id = ${teacherFacts.userId}
    ${scope === 'tag' ? sql`and m.tag_id = ${tag ?? null}` : sql``})`;
  const where = scope === 'untagged' ? sql`not ${marked}` : marked;
  // One row more than the limit is read to learn whether another page follows: with a limit of 20,
  // a 21st row sets hasMore and is cut off below.
  const page = db
    .select({ id: teacherFacts.userId })
    .from(teacherFacts)
    .where(where)
    .orderBy(desc(teacherFacts.userId))
    .limit(limit + 1)
    .offset(offset)
    .as('page');
  // SQL does not promise that a join keeps the order of its subquery, so the rows are sorted
  // again.
  const rows = await db
    .select({
      userId: users.id,
      displayName: users.displayName,
      publicCode: users.publicCode,
      createdAt: users.createdAt,
    })
    .from(page)
    .innerJoin(users, eq(users.id, page.id))
    .orderBy(desc(users.id));
  const totalUsers =
    scope === 'untagged' ? (await countTagged(db)).untaggedUsers : await db.$count(teacherFacts, where);
  return {
    totalUsers,
    generatedAt: new Date().toISOString(),
    users: rows.slice(0, limit).map((row) => ({ ...row, createdAt: row.createdAt.toISOString() })),
    offset,
    limit,
    hasMore: rows.length > limit,
  };
}
