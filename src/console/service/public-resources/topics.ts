/*
 * Manages the topics that group public resources, from draft to publication and back offline.
 * Changes to an existing topic go through `holdTopic`, which locks the row and compares versions,
 * and then `changeTopic`, which writes and raises the version. Drafts and published values have
 * separate columns, so saving a draft leaves the public topic alone until it is published.
 */
import { and, asc, desc, eq, ilike, inArray, or, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { versionConflict } from '#service/versioned-update.ts';
import {
  type ContentTopic,
  type EligibleResource,
  SHORTEST_TOPIC_SUMMARY,
  type TopicDraft,
} from '../../contract/content.ts';
import { publishedResources } from './public-resources.ts';
import { confirmOwnWork } from './review.ts';
import { contentTopics, publicResourceRevisions, publicResources } from './tables.ts';

type Row = typeof contentTopics.$inferSelect;

/**
 * Drops the columns that the contract leaves out; the underscored names exist only to take them
 * off the rest.
 */
const recordOf = ({ publishedSummary: _, publishedPosition: __, editedBy: ___, createdAt: ____, ...topic }: Row) =>
  topic satisfies ContentTopic;

export async function listTopics(db: Db): Promise<ContentTopic[]> {
  // Creation time and id break ties, so topics that share a position keep a steady order.
  const topics = await db
    .select()
    .from(contentTopics)
    .orderBy(asc(contentTopics.draftPosition), desc(contentTopics.createdAt), asc(contentTopics.id));
  return topics.map(recordOf);
}

/** By order of position, as they stand on the front page. */
export const publishedTopics = (db: Db) =>
  db
    .select()
    .from(contentTopics)
    .where(eq(contentTopics.status, 'PUBLISHED'))
    .orderBy(asc(contentTopics.publishedPosition), asc(contentTopics.createdAt), asc(contentTopics.id));

export async function listEligible(
  db: Db,
  { query, limit, offset }: { query: string; limit: number; offset: number },
): Promise<{ items: EligibleResource[]; total: number }> {
  // Escapes the wildcards of LIKE so that they are searched for literally: `5%` becomes `%5\%%`,
  // which finds "5%" and not just any 5.
  const words = `%${query.replace(/[\\%_]/g, '\\$&')}%`;
  const found = await publishedResources(
    db,
    query
      ? or(ilike(publicResourceRevisions.title, words), ilike(publicResourceRevisions.fieldSummary, words))
      : undefined,
  );
  // The page is cut in memory from the full result, which also gives the total: offset 20 and
  // limit 10 take the 21st to the 30th match.
  const items = found.slice(offset, offset + limit).map(({ id, revision: { title } }) => ({ id, revision: { title } }));
  return { items, total: found.length };
}

export async function createTopic(db: Db, draftTitle: string, editedBy: number) {
  // A new topic has no resources, so it can't be published before a draft has been saved.
  const [topic] = await db.insert(contentTopics).values({ draftTitle, editedBy }).returning();
  return recordOf(topic as Row);
}

interface KnownTopic {
  id: string;
  expectedVersion: number;
}

/** Holds the topic until the transaction ends. */
async function holdTopic(db: Db, { id, expectedVersion }: KnownTopic) {
  // The lock makes a second writer wait; it then reads the raised version and is refused instead
  // of overwriting.
  const [topic] = await db.select().from(contentTopics).where(eq(contentTopics.id, id)).for('update');
  if (!topic) return fail(404, 'NOT_FOUND', '专题不存在，请刷新后查看');
  return topic.rowVersion === expectedVersion ? topic : versionConflict();
}

async function changeTopic(db: Db, id: string, change: Partial<typeof contentTopics.$inferInsert>) {
  const [topic] = await db
    .update(contentTopics)
    .set({ ...change, rowVersion: sql`${contentTopics.rowVersion} + 1` })
    .where(eq(contentTopics.id, id))
    .returning();
  return recordOf(topic as Row);
}

export async function saveDraft(db: Db, known: KnownTopic, draft: TopicDraft, editedBy: number) {
  await holdTopic(db, known);
  return changeTopic(db, known.id, {
    draftTitle: draft.title,
    draftSummary: draft.summary,
    draftPosition: draft.position,
    draftResourceIds: draft.resourceIds,
    editedBy,
  });
}

export async function publishTopic(
  db: Db,
  known: KnownTopic,
  { reviewerId, selfReviewConfirmed }: { reviewerId: number; selfReviewConfirmed: boolean },
) {
  // Should the draft change between this read and `holdTopic`, the version check refuses, so the
  // locked resources are those about to be published.
  await holdResourcesOf(db, known.id);
  const { editedBy, draftTitle, draftSummary, draftPosition, draftResourceIds: ids } = await holdTopic(db, known);
  if (ids.length === 0) conflict('专题还没有关联文档');
  if (draftSummary.length < SHORTEST_TOPIC_SUMMARY) conflict(`任务说明至少 ${SHORTEST_TOPIC_SUMMARY} 个字`);
  // `editedBy` is whoever saved the draft last, not everyone who has worked on it.
  if (editedBy === reviewerId && !selfReviewConfirmed) confirmOwnWork();
  const isPublic = and(inArray(publicResources.id, ids), eq(publicResources.status, 'PUBLISHED'));
  // The share locks keep these statuses from changing until the commit. Rows are counted once, so
  // an id listed twice would fall short as well: [A, A] gives 1 against 2.
  if ((await db.$count(publicResources, isPublic)) < ids.length) conflict('有文档已不再公开，请移除后保存草稿再发布');
  return changeTopic(db, known.id, {
    status: 'PUBLISHED',
    publishedTitle: draftTitle,
    publishedSummary: draftSummary,
    publishedPosition: draftPosition,
    publishedResourceIds: ids,
  });
}

/**
 * Locks the documents of a topic before the topic, as taking a document offline does: in different orders the two could
 * wait for each other for ever.
 */
const holdResourcesOf = (db: Db, topicId: string) =>
  db
    .select({ id: publicResources.id })
    .from(publicResources)
    .where(
      sql`${publicResources.id} = any ((select ${contentTopics.draftResourceIds} from ${contentTopics} where ${contentTopics.id} = ${topicId})::uuid[])`,
    )
    .orderBy(publicResources.id)
    .for('share');

export async function takeTopicOffline(db: Db, known: KnownTopic) {
  const { status } = await holdTopic(db, known);
  if (status !== 'PUBLISHED') conflict('专题没有在公开展示，请刷新后查看');
  // The published columns keep their values; the status alone takes the topic out of
  // `publishedTopics`.
  return changeTopic(db, known.id, { status: 'OFFLINE' });
}
