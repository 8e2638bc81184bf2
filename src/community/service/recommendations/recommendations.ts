/*
 * Carries a circle's document over to the public resources and keeps the tie between source and
 * copy. Recommending checks the source, examines the file outside any transaction, checks again,
 * then makes the candidate and its row together. From then on the copy depends on two states, that
 * of the recommendation and that of the source, which mayBePublished reads at publishing time. A
 * withdrawal by the author or a take-down by the circle also takes the copy offline at once.
 */
import { join } from 'node:path';
import { and, desc, eq, sql } from 'drizzle-orm';
import { bigint, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { demandPlainDocument } from '#console/service/public-resources/document-thread.ts';
import { makeCandidate, takeOffline } from '#console/service/public-resources/public-resources.ts';
import { publicResources } from '#console/service/public-resources/tables.ts';
import { demandTrueEnding } from '#console/service/public-resources/upload-file.ts';
import { audit } from '#service/audit.ts';
import { id, now } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { conflict, fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { fileObjects } from '#service/tables.ts';
import {
  type OwnRecommendation,
  PUBLIC_FILE_BYTES,
  type PublicRecommendation,
  type PublicRecommendationFields,
  publicTypes,
} from '../../contract/circle-resources.ts';
import { holdAuthored, holdOwn, noResource, type ResourceIds } from '../resources/hold-resource.ts';
import { findFile } from '../resources/read-resources.ts';
import { circleResources } from '../tables.ts';

/**
 * Ties resourceId, the source in the circle, to publicResourceId, the copy made from it. A row
 * starts as READY, and nothing here leads back from WITHDRAWN.
 */
const circleRecommendations = pgTable('circle_recommendations', {
  id: id(),
  resourceId: uuid('resource_id').notNull(),
  fileId: uuid('file_id').notNull(),
  publicResourceId: uuid('public_resource_id').notNull(),
  status: text('status', { enum: ['READY', 'WITHDRAWN'] })
    .notNull()
    .default('READY'),
  rightsBasis: text('rights_basis', { enum: ['ORIGINAL', 'AUTHORIZED'] }).notNull(),
  rightsStatement: text('rights_statement').notNull(),
  sourceNote: text('source_note').notNull(),
  usageLicense: text('usage_license').notNull(),
  attribution: text('attribution').notNull(),
  sourceName: text('source_name').notNull(),
  sourceBytes: bigint('source_bytes', { mode: 'number' }).notNull(),
  sourceSha256: text('source_sha256').notNull(),
  createdAt: now('created_at'),
});

/**
 * Needs publicResources joined. The slug is null unless the copy is published, so the author gets
 * no link that would lead nowhere.
 */
const asItsAuthorSeesIt = {
  id: circleRecommendations.id,
  status: circleRecommendations.status,
  publicStatus: publicResources.status,
  publicSlug: sql<string | null>`case when ${publicResources.status} = 'PUBLISHED' then ${publicResources.slug} end`,
};

/**
 * Null means that the resource has not been recommended; callers check beforehand whose resource
 * it is.
 */
async function findRecommendation(db: Db, resourceId: string): Promise<PublicRecommendation | null> {
  const [found] = await db
    .select(asItsAuthorSeesIt)
    .from(circleRecommendations)
    .innerJoin(publicResources, eq(publicResources.id, circleRecommendations.publicResourceId))
    .where(eq(circleRecommendations.resourceId, resourceId));
  return found ?? null;
}

/** What somebody has recommended out of all her circles, also those she has left; the latest first. */
export const listOwnRecommendations = (db: Db, userId: number): Promise<OwnRecommendation[]> =>
  db
    .select({
      ...asItsAuthorSeesIt,
      title: circleResources.title,
      circleId: circleResources.circleId,
      resourceId: circleResources.id,
    })
    .from(circleRecommendations)
    .innerJoin(publicResources, eq(publicResources.id, circleRecommendations.publicResourceId))
    .innerJoin(circleResources, eq(circleResources.id, circleRecommendations.resourceId))
    .where(eq(circleResources.authorUserId, userId))
    .orderBy(desc(circleRecommendations.createdAt), circleRecommendations.id);

/**
 * Somebody else's resource, or one of another circle, ends in noResource, while her own without a
 * recommendation gives null. The circle is compared too, so a resource id under the wrong circle
 * is not found.
 */
export async function readRecommendation(db: Db, ctx: SessionContext, { circleId, resourceId }: ResourceIds) {
  const isOwn = and(
    eq(circleResources.id, resourceId),
    eq(circleResources.circleId, circleId),
    eq(circleResources.authorUserId, ctx.user.id),
  );
  return (await db.$count(circleResources, isOwn)) > 0 ? findRecommendation(db, resourceId) : noResource();
}

type Fields = Omit<PublicRecommendationFields, 'publicRightsConfirmed' | 'privacyConfirmed'>;

/** One for each resource. The same once more gets the same answer: the first one may have been lost. */
export async function recommendResource(
  db: Db,
  ctx: SessionContext,
  ids: ResourceIds,
  { body, filesFolder }: { body: PublicRecommendationFields; filesFolder: string },
) {
  // Both confirmations are dropped because the table has no columns for them. Left in, they would
  // make findSource see a difference in each repeat, as true is compared with undefined.
  const { publicRightsConfirmed: _, privacyConfirmed: __, ...fields } = body;
  // A short first transaction, which spares a repeat or a hopeless request the reading of the
  // file.
  const seen = await transaction(db, (tx) => findSource(tx, ctx, ids, fields));
  if (seen.present) return seen.present;
  // Takes longer than a transaction may.
  demandTrueEnding({ name: seen.file.name, type: seen.file.mimeType });
  // The stored file is named by its id within filesFolder, not by the name that its author gave
  // it.
  await demandPlainDocument(join(filesFolder, seen.file.id));

  // Everything is looked up anew, since the first transaction has ended and the resource may have
  // changed during the file check. If the same recommendation has been stored meanwhile, this
  // returns it and makes no second candidate. Candidate, row and audit entry stand or fall
  // together.
  return transaction(db, async (tx) => {
    const { present, resource, file } = await findSource(tx, ctx, ids, fields);
    if (present) return present;
    const { attribution, sourceNote, usageLicense } = fields;
    const texts = { title: resource.title, attribution, sourceNote, usageLicense };
    const publicResourceId = await makeCandidate(tx, filesFolder, texts, file.id);
    const [{ sha256 } = { sha256: '' }] = await tx
      .select({ sha256: fileObjects.sha256 })
      .from(fileObjects)
      .where(eq(fileObjects.id, file.id));
    // Name, size and hash are copied into the row, so listRecommendations shows the file as it was
    // when recommended.
    const source = { sourceName: file.name, sourceBytes: file.size, sourceSha256: sha256 };
    await tx.insert(circleRecommendations).values({ ...fields, ...source, resourceId: resource.id, publicResourceId });
    await audit(tx, ctx, { action: 'CIRCLE_RESOURCE_RECOMMENDED', target: resource.id });
    return findRecommendation(tx, resource.id);
  });
}

/** The recommendation that there is already, or the document for a new one. */
async function findSource(db: Db, ctx: SessionContext, ids: ResourceIds, fields: Fields) {
  const resource = await holdOwn(db, ctx, ids);
  const [row] = await db.select().from(circleRecommendations).where(eq(circleRecommendations.resourceId, resource.id));
  if (row) {
    // Compares each submitted field with its column, fileId included: the same texts with another
    // file are a conflict, not a repeat. An exact repeat of a withdrawn one is a conflict as well,
    // because a withdrawal is final.
    const isSame = Object.entries(fields).every(([name, value]) => row[name as keyof typeof fields] === value);
    if (!isSame || row.status === 'WITHDRAWN') conflict('这份资源已经推荐过，请关闭窗口后重新查看推荐状态');
    // The cast drops the null, as the row was found just above.
    const present = (await findRecommendation(db, resource.id)) as PublicRecommendation;
    return { present };
  }
  // Comes after the search for an existing row, so this check doesn't turn away a repeat whose
  // resource has left PUBLISHED since.
  if (resource.status !== 'PUBLISHED') conflict('只有已发布的资源可以推荐，请刷新后查看');
  const file = await findFile(db, resource.id, fields.fileId);
  // The public limits are applied here on top of those for uploads to the circle. A size of
  // exactly PUBLIC_FILE_BYTES still passes.
  if (!file || !publicTypes.includes(file.mimeType) || file.size > PUBLIC_FILE_BYTES) {
    return conflict('这份文件不符合公开中心的格式或大小要求，请另选一份');
  }
  return { resource, file };
}

/** For good: the copy is never published again. Its author may do so whatever has become of her and the circle. */
export async function withdrawRecommendation(
  db: Db,
  ctx: SessionContext,
  { submissionId, ...ids }: ResourceIds & { submissionId: string },
) {
  const resource = await holdAuthored(db, ctx, ids);
  // Both ids must match, so a submission of another resource changes nothing and gives 404. The
  // update comes first because it returns the publicResourceId that takeOffline needs.
  const [withdrawn] = await db
    .update(circleRecommendations)
    .set({ status: 'WITHDRAWN' })
    .where(and(eq(circleRecommendations.id, submissionId), eq(circleRecommendations.resourceId, resource.id)))
    .returning();
  if (!withdrawn) return fail(404, 'NOT_FOUND', '推荐不存在，请刷新后查看');
  await takeOffline(db, withdrawn.publicResourceId, '推荐的教师撤回了公开授权');
  await audit(db, ctx, { action: 'CIRCLE_RECOMMENDATION_WITHDRAWN', target: resource.id });
  return findRecommendation(db, resource.id);
}

/** The circle has taken the source down. */
export async function stopRecommendation(db: Db, resourceId: string) {
  // Most callers can't know whether there is a recommendation; without one this does nothing. The
  // row's own status stays as it is: a taken-down source makes isAvailable false through the
  // resource's status.
  const [stopped] = await db
    .select({ publicResourceId: circleRecommendations.publicResourceId })
    .from(circleRecommendations)
    .where(eq(circleRecommendations.resourceId, resourceId));
  if (stopped) await takeOffline(db, stopped.publicResourceId, '学校圈下架了原资源');
}

/**
 * Both halves must hold: READY with a REMOVED source is false, and so is WITHDRAWN with a
 * PUBLISHED one. Queries that use it must join circleResources.
 */
const isAvailable = sql<boolean>`${circleRecommendations.status} = 'READY' and ${circleResources.status} = 'PUBLISHED'`;

/** For the operators: all, the latest first, with what the author declares. */
export async function listRecommendations(db: Db, id?: string) {
  // With an id the list holds that one at most, and is empty if there is none; without it the
  // where clause falls away. The id settles the order of rows created at the same moment.
  const rows = await db
    .select({
      id: circleRecommendations.id,
      title: circleResources.title,
      createdAt: circleRecommendations.createdAt,
      rightsBasis: circleRecommendations.rightsBasis,
      rightsStatement: circleRecommendations.rightsStatement,
      sourceNote: circleRecommendations.sourceNote,
      usageLicense: circleRecommendations.usageLicense,
      attribution: circleRecommendations.attribution,
      sourceName: circleRecommendations.sourceName,
      sourceBytes: circleRecommendations.sourceBytes,
      sourceSha256: circleRecommendations.sourceSha256,
      publicResourceId: circleRecommendations.publicResourceId,
      sourceAvailable: isAvailable,
    })
    .from(circleRecommendations)
    .innerJoin(circleResources, eq(circleResources.id, circleRecommendations.resourceId))
    .where(id ? eq(circleRecommendations.id, id) : undefined)
    .orderBy(desc(circleRecommendations.createdAt), circleRecommendations.id);
  return rows.map((row) => ({ ...row, createdAt: row.createdAt.toISOString() }));
}

/**
 * Whether a document may be published: one that a circle has recommended, only as long as author and circle stand by it.
 * Ask in the transaction that publishes it, once the document's row is held.
 */
export async function mayBePublished(db: Db, publicResourceId: string): Promise<boolean> {
  const [source] = await db
    .select({ isAvailable })
    .from(circleRecommendations)
    .innerJoin(circleResources, eq(circleResources.id, circleRecommendations.resourceId))
    .where(eq(circleRecommendations.publicResourceId, publicResourceId));
  // No row means that the document didn't come from a circle, so nothing here stands against it. A
  // false is kept, since ?? replaces only null and undefined.
  return source?.isAvailable ?? true;
}
