import { eq } from 'drizzle-orm';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { publicResourceDeliveries } from '#console/service/public-resources/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fail, type WayOn } from '#service/fail.ts';
import type { PublicContext } from '#service/request-context.ts';
import { onDownloadEnd, sendFile } from '#service/send-file.ts';
import { findNewerRevision, findPublishedFile } from './published.ts';

/** Previews are for everybody. Who takes a document is signed in, and it is noted how that went. */
export async function sendPublishedFile(
  db: Db,
  { user }: PublicContext,
  fileId: string,
  { request, reply }: { request: FastifyRequest; reply: FastifyReply },
) {
  const file = await findPublishedFile(db, fileId);
  if (!file) return refuse(db, fileId);
  const { kind, slug: _, ...about } = file;
  if (kind === 'PREVIEW') return sendFile(db, reply, fileId);
  if (!user) {
    const href = `/workbench/resources?downloadFile=${fileId}&resource=${file.slug}`;
    return fail(401, 'UNAUTHENTICATED', '登录后可以下载原文件', {
      wayOn: { href, label: '登录并下载' },
    } satisfies WayOn);
  }
  if (request.method === 'GET') await noteDelivery(db, { ...about, userId: user.id }, { request, reply });
  return sendFile(db, reply, fileId, { download: true });
}

/** Whose link is older than the published revision is led to that one. */
async function refuse(db: Db, fileId: string) {
  const slug = await findNewerRevision(db, fileId);
  if (!slug) return fail(404, 'NOT_FOUND', '该文件已下架');
  const wayOn = { href: `/resources/${slug}`, label: '查看新版本' };
  return fail(404, 'NOT_FOUND', '该文件已下架，资源有新版本', { wayOn } satisfies WayOn);
}

/**
 * Notes a download when it begins, and how it ended. Resumed downloads, and files that the browser may have already,
 * are noted only at their end.
 */
async function noteDelivery(
  db: Db,
  delivery: typeof publicResourceDeliveries.$inferInsert,
  { request: { headers }, reply }: { request: FastifyRequest; reply: FastifyReply },
) {
  const isNew = !headers.range && !headers['if-none-match'] && !headers['if-modified-since'];
  const begin = () => insertRow(db, publicResourceDeliveries, delivery);
  const begunId = isNew ? await begin() : undefined;
  onDownloadEnd(reply, async (outcome) => {
    const ended = { outcome, endedAt: new Date() };
    const id = begunId ?? (await begin());
    await db.update(publicResourceDeliveries).set(ended).where(eq(publicResourceDeliveries.id, id));
  });
}
