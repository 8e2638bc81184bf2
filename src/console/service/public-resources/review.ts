/*
 * Settles a revision under review: approval makes it the published one, rejection returns it with
 * a reason, and going offline may start a new draft. Approval and going offline call `holdFor`
 * first, rejection reaches it through `takeStep`; its row lock lasts only as long as the caller's
 * transaction, so these need one.
 */
import { and, eq } from 'drizzle-orm';
import { tellFollowers } from '#community/service/public-resources/marks.ts';
import { mayBePublished } from '#community/service/recommendations/recommendations.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { takeOffline } from './public-resources.ts';
import { beginRevision } from './revisions.ts';
import { publicResourceFiles, publicResourceRevisions } from './tables.ts';
import { holdFor, type KnownResource, markChanged, takeStep } from './take-step.ts';

export const confirmOwnWork = () =>
  fail(409, 'SELF_REVIEW_UNCONFIRMED', '这是你本人编辑或提交的内容，请勾选“以本人审核发布并承担审核责任”后再继续');

/** From this moment on everybody sees the revision in place of the one before. */
export async function approve(
  db: Db,
  resource: KnownResource,
  { reviewerId, selfReviewConfirmed }: { reviewerId: number; selfReviewConfirmed: boolean },
) {
  const { revision, next } = await holdFor(db, 'APPROVE', resource);
  // Beginning a revision and submitting it both count as own work: with createdBy 7 and
  // submittedBy 9, reviewers 7 and 9 must confirm, 8 need not.
  const isOwnWork = [revision.createdBy, revision.submittedBy].includes(reviewerId);
  if (isOwnWork && !selfReviewConfirmed) confirmOwnWork();
  await demandDocuments(db, revision);
  if (!(await mayBePublished(db, resource.id))) conflict('校内来源已撤回或下架，不能继续发布');

  await db
    .update(publicResourceRevisions)
    .set({ reviewState: next.reviewState, reviewedBy: reviewerId, publishedAt: new Date() })
    .where(eq(publicResourceRevisions.id, revision.id));
  // Raises the row version too, so a second approval sent with the old version is refused.
  await markChanged(db, resource.id, { status: next.status, publishedRevisionId: revision.id });
  await tellFollowers(db, resource.id);
}

async function demandDocuments(
  db: Db,
  { id, toolTemplate, toolTemplateFileId }: typeof publicResourceRevisions.$inferSelect,
) {
  const isOriginal = and(eq(publicResourceFiles.revisionId, id), eq(publicResourceFiles.kind, 'ORIGINAL'));
  const originals = await db.select({ id: publicResourceFiles.id }).from(publicResourceFiles).where(isOriginal);
  if (originals.length === 0) conflict('还没有可用的文档原件，请退回补充');
  // The mapping belongs to one particular file id: another original doesn't satisfy it, even under
  // the same name.
  if (toolTemplate && !originals.some((file) => file.id === toolTemplateFileId)) {
    conflict('值日表映射对应的原件已被替换，请退回重新核对');
  }
}

export const reject = (db: Db, resource: KnownResource, reviewerId: number, reviewReason: string) =>
  takeStep(db, 'REJECT', resource, { reviewedBy: reviewerId, reviewReason });

/** What was approved can't be changed any more: so that it can come back corrected, its next revision begins. */
export async function offlineResource(db: Db, filesFolder: string, resource: KnownResource, reason: string) {
  const { revision } = await holdFor(db, 'TAKE_OFFLINE', resource);
  await takeOffline(db, resource.id, reason);
  // The working revision may already be a newer draft than the published one; then it simply goes
  // on. Null leaves the new draft without a creator.
  if (revision.reviewState === 'APPROVED') await beginRevision(db, filesFolder, revision, null);
}
