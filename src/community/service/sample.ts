/*
 * Fills a database with one demonstration circle. It creates the circle for `lin`, looks up
 * colleagues by display name, and adds them with `zhou` as members, leaving at most one as an
 * applicant. After that the inner `share` writes one resource at a time with its spreadsheet, and
 * the calls at the end cover different statuses and one report. The order matters: the circle's id
 * goes into every later row, and the report needs the id of the resource it is about.
 */
import { eq, inArray } from 'drizzle-orm';
import { keepTable } from '#console/service/public-resources/sample.ts';
import type { SamplePeople } from '#core/service/sample.ts';
import { organizationMembers, users } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fileObjects } from '#service/tables.ts';
import { createCircle } from './circles/circles.ts';
import { circleResourceFiles, circleResourceReports, circleResources } from './tables.ts';

type Resource = Omit<typeof circleResources.$inferInsert, 'circleId' | 'authorUserId'>;

/**
 * The header row comes first. Every shared resource gets these same rows; only the file name,
 * taken from the title, differs.
 */
const TABLE = [
  ['题号', '题目', '答案'],
  ['1', '三分之一加三分之一', ''],
  ['2', '四分之三减四分之一', ''],
];

/**
 * Counts back in whole 24-hour steps from the moment of the call, so `daysAgo(1)` is 86,400,000 ms
 * ago and not the start of yesterday.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000);

/** The school's circle: colleagues who share worksheets, one who would like to join, and something to decide. */
export async function sampleCommunity(db: Db, { lin, zhou }: SamplePeople, filesFolder: string) {
  const place = { province: '浙江省', city: '杭州市', district: '西湖区' };
  const { organization } = await createCircle(db, lin.userId, { name: '青禾实验学校', ...place });
  const circleId = organization.id;
  const colleagues = await db
    .select({ id: users.id })
    .from(users)
    .where(inArray(users.displayName, ['沈若琳', '许志恒', '何悦']))
    .orderBy(users.id);
  // Picks by lowest id, not by name. With ids 11, 12 and 13 found, `shen` is 11, `others` is [12,
  // 13] and 13 becomes the applicant. When nobody is found, `shen` falls back to `zhou`.
  const [shen = zhou.userId, ...others] = colleagues.map(({ id }) => id);
  // With one colleague or none, `others` is empty and `pop` gives undefined: nobody applies, and
  // the filter below keeps everyone.
  const applicant = others.pop();
  const joined = [zhou.userId, ...colleagues.map(({ id }) => id)].filter((id) => id !== applicant);
  // An applicant gets no `joinedAt`, since membership has not begun.
  await db.insert(organizationMembers).values([
    ...joined.map((userId) => ({
      organizationId: circleId,
      userId,
      status: 'ACTIVE' as const,
      joinedAt: daysAgo(20),
    })),
    ...(applicant ? [{ organizationId: circleId, userId: applicant, status: 'APPLIED' as const }] : []),
  ]);

  // Writes the resource, then its file, then the row that ties the two together, and returns the
  // resource's id for rows that refer to it.
  async function share(authorUserId: number, resource: Resource) {
    // What stands after the spread wins: a resource may bring its own `createdAt`, but never
    // another circle or author.
    const resourceId = await insertRow(db, circleResources, {
      createdAt: daysAgo(9),
      ...resource,
      circleId,
      authorUserId,
    });
    // The id returned here serves twice: it finds the stored object for its size, and it becomes
    // the primary key of the circle's file row.
    const id = await keepTable(db, filesFolder, `${resource.title}.xlsx`, TABLE, 'CIRCLE_RESOURCE');
    const [file] = await db.select({ size: fileObjects.size }).from(fileObjects).where(eq(fileObjects.id, id));
    await db.insert(circleResourceFiles).values({ id, resourceId, circleId, size: file?.size ?? 0 });
    return resourceId;
  }

  // Keeps the times in order: created 9 days ago, submitted 8, published 7. A later key can
  // override one of them, as the second published resource does with 3 days.
  const published = { status: 'PUBLISHED', submittedAt: daysAgo(8), publishedAt: daysAgo(7) } as const;
  const reported = await share(zhou.userId, {
    ...published,
    title: '三年级分数单元练习',
    description: '两课时用，附答案栏。\n后三题可作选做。',
    category: 'WORKSHEET',
  });
  await db
    .insert(circleResourceReports)
    .values({ resourceId: reported, reporterUserId: shen, reason: 'COPYRIGHT', description: '第 2 题像是教辅原题。' });
  await share(lin.userId, {
    ...published,
    title: '班会课流程表',
    category: 'SCHOOL_TEMPLATE',
    publishedAt: daysAgo(3),
  });
  await share(shen, {
    title: '古诗二十首默写单',
    category: 'WORKSHEET',
    status: 'PENDING_REVIEW',
    submittedAt: daysAgo(1),
  });
  // Without a status the column default applies, so this one stays a DRAFT and has no submission
  // time.
  await share(lin.userId, { title: '期末复习安排', category: 'LESSON_PLAN' });
  await share(lin.userId, {
    title: '家长会发言提纲',
    category: 'OTHER',
    status: 'REJECTED',
    submittedAt: daysAgo(4),
    moderationReason: '请去掉第 3 页的学生姓名。',
  });
  // Closed 5 days ago, which falls after the default creation time of 9 days ago.
  await share(lin.userId, { title: '旧版座位表模板', category: 'OTHER', status: 'WITHDRAWN', closedAt: daysAgo(5) });
}
