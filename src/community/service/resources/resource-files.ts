import { and, eq, sql } from 'drizzle-orm';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { organizations } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { type DeletingCall, deleteFile } from '#service/files.ts';
import { keepFile, type ReceivedFile } from '#service/receive-file.ts';
import type { SessionContext } from '#service/request-context.ts';
import { onDownloadEnd, sendFile } from '#service/send-file.ts';
import { fileObjects } from '#service/tables.ts';
import { resourceLimits } from '../../contract/circle-resources.ts';
import { demandMember, isCircle, isManager } from '../circles/standing.ts';
import { circleResourceFiles, circleResources, circleResourceTransfers } from '../tables.ts';
import { holdOpen, type ResourceIds } from './hold-resource.ts';
import { findFile, spaceOf } from './read-resources.ts';

type FileIds = ResourceIds & { fileId: string };

/** What is published stays in the circle when its author goes. */
const OF_CIRCLE = { user: null, sessionId: null };

/** Names an upload that may come again: its answer was lost, or only half of it arrived. */
const uploadKeyOf = ({ headers }: FastifyRequest) => String(headers['idempotency-key'] ?? '').slice(0, 128) || null;

/** Uploads into one circle wait for each other here: several never share the last free bytes. */
async function demandPlace(db: Db, { circleId, resourceId }: ResourceIds, bytes: number) {
  await db.select({ id: organizations.id }).from(organizations).where(isCircle(circleId)).for('no key update');
  if ((await db.$count(circleResourceFiles, eq(circleResourceFiles.resourceId, resourceId))) >= resourceLimits.files) {
    fail(409, 'TOO_MANY_FILES', `每份投稿最多 ${resourceLimits.files} 个附件，请先移除不需要的附件`);
  }
  const { remainingBytes } = await spaceOf(db, circleId);
  if (bytes > remainingBytes) fail(409, 'STORAGE_FULL', '学校圈资源空间不足，请联系圈子管理员');
}

/** Asked before the bytes are read, and once more with the write: meanwhile it may have been submitted. */
export async function demandUpload(db: Db, ctx: SessionContext, ids: ResourceIds, request: FastifyRequest) {
  await holdOpen(db, ctx, ids);
  const uploadKey = uploadKeyOf(request);
  const isKnown = and(
    eq(circleResourceFiles.resourceId, ids.resourceId),
    eq(circleResourceFiles.uploadKey, uploadKey ?? ''),
  );
  if (uploadKey && (await db.$count(circleResourceFiles, isKnown)) > 0) return;
  await demandPlace(db, ids, Number(request.headers['x-file-size']) || 0);
}

/** The same upload once more finds the file it left here; if that has been removed since, it is stored anew. */
export async function storeFile(db: Db, ids: ResourceIds, file: ReceivedFile, request: FastifyRequest) {
  const { circleId, resourceId } = ids;
  const uploadKey = uploadKeyOf(request);
  if (uploadKey) {
    const [stored] = await db
      .select({ id: circleResourceFiles.id })
      .from(circleResourceFiles)
      .innerJoin(fileObjects, eq(fileObjects.id, circleResourceFiles.id))
      .where(
        and(
          eq(circleResourceFiles.resourceId, resourceId),
          eq(circleResourceFiles.uploadKey, uploadKey),
          eq(fileObjects.sha256, file.sha256),
        ),
      );
    if (stored) return findFile(db, resourceId, stored.id);
  }
  await demandPlace(db, ids, file.size);
  file.name ||= '未命名文件';
  const id = await keepFile(db, OF_CIRCLE, file, { kind: 'CIRCLE_RESOURCE' });
  await db.insert(circleResourceFiles).values({ id, resourceId, circleId, size: file.size, uploadKey });
  return findFile(db, resourceId, id);
}

export async function removeFile(call: DeletingCall & { ctx: SessionContext; params: FileIds }) {
  const {
    db,
    ctx,
    params: { fileId, ...ids },
  } = call;
  await holdOpen(db, ctx, ids);
  const isAttached = and(eq(circleResourceFiles.id, fileId), eq(circleResourceFiles.resourceId, ids.resourceId));
  if ((await db.$count(circleResourceFiles, isAttached)) === 0) return; // somebody was faster
  await deleteFile(call, fileId);
}

/** Asked at each reading: what has been taken down is gone at once. */
async function demandReadable(db: Db, ctx: SessionContext, { circleId, resourceId, fileId }: FileIds) {
  const standing = await demandMember(db, circleId, ctx.user.id);
  const [resource] = await db
    .select({ status: circleResources.status, authorUserId: circleResources.authorUserId })
    .from(circleResources)
    .innerJoin(circleResourceFiles, eq(circleResourceFiles.resourceId, circleResources.id))
    .where(
      and(
        eq(circleResources.id, resourceId),
        eq(circleResources.circleId, circleId),
        eq(circleResourceFiles.id, fileId),
      ),
    );
  const isOwn = resource?.authorUserId === ctx.user.id;
  const isReadable =
    resource?.status === 'PUBLISHED' ||
    (resource?.status === 'PENDING_REVIEW' && isManager(standing)) ||
    (isOwn && resource?.status !== 'REMOVED');
  if (!isReadable) fail(404, 'NOT_FOUND', '文件不存在，可能已下架');
  return { isShared: resource?.status === 'PUBLISHED' && !isOwn };
}

export async function sendResourceFile(
  db: Db,
  ctx: SessionContext,
  ids: FileIds,
  { reply, download }: { reply: FastifyReply; download: boolean },
) {
  const { isShared } = await demandReadable(db, ctx, ids);
  if (isShared && download) {
    const { resourceId } = ids;
    const recipientUserId = ctx.user.id;
    onDownloadEnd(reply, (outcome) =>
      db.insert(circleResourceTransfers).values({ resourceId, recipientUserId, outcome }),
    );
  }
  return sendFile(db, reply, ids.fileId, { download, opensPdf: true });
}

/**
 * 30 days after somebody withdrew it, or it was taken down; what she has not submitted, after she has left the circle. What
 * somebody who has deleted her account has not published goes whole.
 */
export async function purgeClosedResources(db: Db) {
  const isOver = sql`closed_at < now() - interval '30 days'`;
  const isLeftBehind = sql`resource.status in ('DRAFT', 'REJECTED') and exists (
    select from organization_members member
    where member.organization_id = resource.circle_id and member.user_id = resource.author_user_id
      and member.status <> 'ACTIVE' and member.left_at < now() - interval '30 days')`;
  await db.execute(sql`
    delete from file_objects where id in (
      select file.id from circle_resource_files file
      join circle_resources resource on resource.id = file.resource_id where ${isOver} or ${isLeftBehind})`);
  await db.execute(sql`
    delete from circle_resources where ${isOver} and status = 'WITHDRAWN'
      and author_user_id in (select id from users where status = 'DELETED')`);
}
