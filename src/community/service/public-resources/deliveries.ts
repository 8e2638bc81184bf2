import { eq } from 'drizzle-orm';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { publicResourceDeliveries } from '#console/service/public-resources/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { onDownloadEnd, sendFile } from '#service/files.ts';
import type { PublicContext } from '#service/request-context.ts';
import { findPublishedFile } from './published.ts';

/** Previews are for everybody. Who takes a document is signed in, and it is noted how that went. */
export async function sendPublishedFile(
  db: Db,
  { user }: PublicContext,
  fileId: string,
  { request, reply }: { request: FastifyRequest; reply: FastifyReply },
) {
  const file = await findPublishedFile(db, fileId);
  if (!file) return fail(404, 'NOT_FOUND', '该文件已下架');
  const { kind, ...about } = file;
  if (kind === 'PREVIEW') return sendFile(db, reply, fileId);
  if (!user) return fail(401, 'UNAUTHENTICATED', '登录后可以下载原文件');
  if (request.method === 'GET') await noteDelivery(db, { ...about, userId: user.id }, { request, reply });
  return sendFile(db, reply, fileId, { download: true });
}

/** What the browser goes on with or has already is noted only when it ends: a part of it may say nothing. */
async function noteDelivery(
  db: Db,
  delivery: typeof publicResourceDeliveries.$inferInsert,
  { request: { headers }, reply }: { request: FastifyRequest; reply: FastifyReply },
) {
  const isNew = !headers.range && !headers['if-none-match'] && !headers['if-modified-since'];
  const begin = async () => {
    const { id } = publicResourceDeliveries;
    const [begun] = await db.insert(publicResourceDeliveries).values(delivery).returning({ id });
    return begun?.id as number;
  };
  const begunId = isNew ? await begin() : undefined;
  onDownloadEnd(reply, async (outcome) => {
    const ended = { outcome, endedAt: new Date() };
    const id = begunId ?? (await begin());
    await db.update(publicResourceDeliveries).set(ended).where(eq(publicResourceDeliveries.id, id));
  });
}
