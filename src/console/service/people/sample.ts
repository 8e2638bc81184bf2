/*
 * Fills a database with example operator data: tags and their marks, notes on two given teachers,
 * and referrals that credit those two. The tags go in before the marks, which need the returned
 * ids, and both inviters get their profile before the referrals name them.
 */
import { and, asc, eq, notInArray } from 'drizzle-orm';
import { inviteProfile, referrals } from '#core/service/referrals.ts';
import type { SamplePeople } from '#core/service/sample.ts';
import { users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { teacherNotes, teacherTagMarks, teacherTags } from './tables.ts';

const DAY_MS = 86_400_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

/** What an operator has noted of some teachers, and who of them was invited by a colleague. */
export async function samplePeopleNotes(db: Db, { lin, zhou, operator }: SamplePeople) {
  const others = await db
    .select({ id: users.id })
    .from(users)
    .where(and(eq(users.kind, 'TEACHER'), notInArray(users.id, [lin.userId, zhou.userId, operator.userId])))
    .orderBy(asc(users.id));
  // At least one other teacher must exist, because Drizzle refuses an insert of no rows further
  // down.
  const invited = others.slice(0, 5).map(({ id }) => id);

  const tags = await db
    .insert(teacherTags)
    .values([{ name: '种子用户' }, { name: '愿意试用新功能' }, { name: '学校管理员' }])
    .returning({ id: teacherTags.id });
  // One list per tag, matched by position with the names above.
  const marked = [[lin.userId, zhou.userId], [lin.userId, ...invited.slice(0, 2)], [lin.userId]];
  await db
    .insert(teacherTagMarks)
    .values(marked.flatMap((ids, at) => ids.map((userId) => ({ userId, tagId: tags[at]?.id ?? '' }))));
  await db.insert(teacherNotes).values([
    {
      userId: lin.userId,
      authorId: operator.userId,
      note: '教务处想在期中前统一使用座位表，已发使用手册。\n下周三电话回访。',
      createdAt: daysAgo(4),
    },
    { userId: zhou.userId, authorId: operator.userId, note: '反馈作业收缴很省时间。', createdAt: daysAgo(2) },
  ]);

  await inviteProfile(db, lin.userId); // draws her code
  await inviteProfile(db, zhou.userId);
  // With five invited, the first was created 2 days ago and bound 1 day ago, the last 22 and 21.
  // The second stays unbound, and the last two go to zhou.
  await db.insert(referrals).values(
    invited.map((refereeUserId, at) => ({
      refereeUserId,
      inviterUserId: at < 3 ? lin.userId : zhou.userId,
      rewardDays: 7,
      createdAt: daysAgo(at * 5 + 2),
      boundAt: at === 1 ? null : daysAgo(at * 5 + 1),
    })),
  );
}
