/*
 * Moves a circle's resource through its states: a draft is submitted for review, then published,
 * rejected or withdrawn, and a published one can be removed. Each step first settles who may act,
 * through a demand or hold function, then checks the state, and writes last through change, which
 * returns the resource as read back. Audit entries, notices and the end of a public recommendation
 * go through the same db handle as the state, so run them in one transaction.
 */
import { and, eq, isNull } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { notify } from '#shell/service/notifications.ts';
import type { CircleResourceFields, CircleResourceReportReason } from '../../contract/circle-resources.ts';
import { demandManager, demandMember } from '../circles/standing.ts';
import { stopRecommendation } from '../recommendations/recommendations.ts';
import { circleResourceFiles, circleResourceReports, circleResources } from '../tables.ts';
import { hold, holdOpen, holdOwn, noResource, type Resource, type ResourceIds } from './hold-resource.ts';
import { findResource } from './read-resources.ts';

/**
 * Writes by id alone, without a look at the current status: callers must have checked that on the
 * resource they hold.
 */
async function change(db: Db, { id }: Resource, values: Partial<typeof circleResources.$inferInsert>) {
  await db.update(circleResources).set(values).where(eq(circleResources.id, id));
  return findResource(db, id);
}

export async function createResource(db: Db, ctx: SessionContext, circleId: string, fields: CircleResourceFields) {
  await demandMember(db, circleId, ctx.user.id);
  // Circle and author follow the spread, so they come from the route and the session whatever
  // fields contains.
  const id = await insertRow(db, circleResources, { ...fields, circleId, authorUserId: ctx.user.id });
  return findResource(db, id);
}

/** A returned one is a draft again; why it was returned can be read until it is submitted anew. */
export async function updateResource(
  db: Db,
  ctx: SessionContext,
  ids: ResourceIds,
  fields: Partial<CircleResourceFields>,
) {
  // The status comes after the spread and wins. moderationReason is left alone here;
  // submitResource clears it.
  return change(db, await holdOpen(db, ctx, ids), { ...fields, status: 'DRAFT' });
}

export async function submitResource(db: Db, ctx: SessionContext, ids: ResourceIds) {
  const resource = await holdOwn(db, ctx, ids);
  if (resource.status !== 'DRAFT') conflict('只有草稿可以提交审核，请刷新后查看');
  // A resource without files can be a draft, but it can't go to review.
  if ((await db.$count(circleResourceFiles, eq(circleResourceFiles.resourceId, resource.id))) === 0) {
    conflict('请先添加附件，再提交审核');
  }
  // Clears the reason of an earlier rejection, so the next reviewer starts without it.
  return change(db, resource, { status: 'PENDING_REVIEW', submittedAt: new Date(), moderationReason: null });
}

export async function withdrawResource(db: Db, ctx: SessionContext, ids: ResourceIds) {
  const resource = await holdOwn(db, ctx, ids);
  // A repeated withdrawal gets the resource back as it is, and closedAt keeps the time of the
  // first.
  if (resource.status === 'WITHDRAWN') return findResource(db, resource.id);
  if (resource.status !== 'PENDING_REVIEW') conflict('这份投稿已有审核结果，不能撤回，请刷新后查看');
  return change(db, resource, { status: 'WITHDRAWN', closedAt: new Date() });
}

/**
 * Shared by approval and rejection, so a submission gets one decision: the second manager meets a
 * status other than PENDING_REVIEW and gets a conflict.
 */
async function holdPending(db: Db, ctx: SessionContext, ids: ResourceIds) {
  await demandManager(db, ids.circleId, ctx.user.id);
  const resource = await hold(db, ids);
  return resource.status === 'PENDING_REVIEW' ? resource : conflict('这份投稿已经处理过或已撤回，请刷新后查看');
}

/** Who publishes her own answers for it alone, and says so. */
export async function approveResource(db: Db, ctx: SessionContext, ids: ResourceIds, selfReviewConfirmed: boolean) {
  const resource = await holdPending(db, ctx, ids);
  const isOwn = resource.authorUserId === ctx.user.id;
  // The confirmation matters only for her own resource; for one by somebody else the flag is
  // ignored.
  if (isOwn && !selfReviewConfirmed) conflict('这是你本人提交的资源，请再次确认后发布');
  // Self-approval has an action of its own, so the audit tells the two apart.
  const action = isOwn ? 'CIRCLE_RESOURCE_SELF_APPROVED' : 'CIRCLE_RESOURCE_APPROVED';
  await audit(db, ctx, { action, target: resource.id });
  return change(db, resource, { status: 'PUBLISHED', publishedAt: new Date() });
}

export async function rejectResource(db: Db, ctx: SessionContext, ids: ResourceIds, reason: string) {
  const resource = await holdPending(db, ctx, ids);
  await notify(db, [resource.authorUserId], {
    kind: 'circle_resource',
    type: '审批',
    title: `投稿“${resource.title}”需要修改`,
    content: `审核意见：${reason}`,
    payload: { circleId: resource.circleId, resourceId: resource.id },
  });
  await audit(db, ctx, { action: 'CIRCLE_RESOURCE_REJECTED', target: resource.id, reason });
  // The reason is stored on the resource as well as sent in the notice, and stays there until the
  // next submission.
  return change(db, resource, { status: 'REJECTED', moderationReason: reason });
}

/** From this moment on nobody has it, outside the circle neither. */
export async function takeDownResource(db: Db, ctx: SessionContext, ids: ResourceIds, reason: string) {
  await demandManager(db, ids.circleId, ctx.user.id);
  const resource = await hold(db, ids);
  // A second take-down returns early and so leaves the first reason, time and audit entry
  // untouched.
  if (resource.status === 'REMOVED') return findResource(db, resource.id);
  if (resource.status !== 'PUBLISHED') conflict('只有已发布的资源可以下架，请刷新后查看');
  // The public copy goes offline along with the source, and all open reports on the resource are
  // settled, as its removal answers them.
  await stopRecommendation(db, resource.id);
  await resolveWhere(db, ctx, eq(circleResourceReports.resourceId, resource.id));
  await audit(db, ctx, { action: 'CIRCLE_RESOURCE_REMOVED', target: resource.id, reason });
  return change(db, resource, { status: 'REMOVED', closedAt: new Date(), moderationReason: reason });
}

export async function reportResource(
  db: Db,
  ctx: SessionContext,
  ids: ResourceIds,
  report: { reason: CircleResourceReportReason; description: string },
) {
  await demandMember(db, ids.circleId, ctx.user.id);
  const resource = await hold(db, ids);
  // A member may know of published ones only, so any other state is answered as if there were no
  // such resource.
  if (resource.status !== 'PUBLISHED') noResource();
  await db.insert(circleResourceReports).values({ ...report, resourceId: resource.id, reporterUserId: ctx.user.id });
}

/**
 * Touches open reports only, so a settled one keeps its first date and resolver. The query runs
 * when the caller awaits it; without an await nothing is written.
 */
const resolveWhere = (db: Db, ctx: SessionContext, isMeant: ReturnType<typeof eq>) =>
  db
    .update(circleResourceReports)
    .set({ resolvedAt: new Date(), resolvedBy: ctx.user.id })
    .where(and(isMeant, isNull(circleResourceReports.resolvedAt)));

export async function resolveReport(
  db: Db,
  ctx: SessionContext,
  { circleId, reportId }: { circleId: string; reportId: string },
) {
  await demandManager(db, circleId, ctx.user.id);
  // A report doesn't name its circle, so that is found through its resource. Without this a
  // manager of one circle could settle reports of another by their id.
  const [report] = await db
    .select({ id: circleResourceReports.id })
    .from(circleResourceReports)
    .innerJoin(circleResources, eq(circleResources.id, circleResourceReports.resourceId))
    .where(and(eq(circleResourceReports.id, reportId), eq(circleResources.circleId, circleId)));
  if (!report) fail(404, 'NOT_FOUND', '举报不存在，请刷新后查看');
  await resolveWhere(db, ctx, eq(circleResourceReports.id, reportId));
}
