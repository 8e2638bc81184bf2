import type { ServerResponse } from 'node:http';
import { eq } from 'drizzle-orm';
import type { FastifyReply } from 'fastify';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
import { DRAWING, PDF } from './file-type.ts';
import { logError } from './log.ts';
import { fileObjects } from './tables.ts';

/** A name as a header has it: an apostrophe would end the part before it. */
const headerText = (name: string) =>
  encodeURIComponent(name).replace(/['()*]/g, (one) => `%${one.charCodeAt(0).toString(16)}`);

/**
 * For an endpoint with `raw`: sends the bytes, or the part that a player asks for. Pictures may be shown in the page,
 * and PDF documents with `opensPdf`; anything else is saved, for it would speak with the workbench's own voice.
 */
export async function sendFile(db: Db, reply: FastifyReply, id: string, { download = false, opensPdf = false } = {}) {
  const [file] = await db.select().from(fileObjects).where(eq(fileObjects.id, id));
  if (!file) return fail(404, 'NOT_FOUND', '文件不存在，可能已过期');
  const isShown = file.mime.startsWith('image/') || (opensPdf && file.mime === PDF);
  const place = isShown && !download ? 'inline' : 'attachment';
  if (file.mime === DRAWING || (file.mime === PDF && isShown)) reply.header('content-security-policy', 'sandbox');
  reply.headers({
    'content-type': file.mime,
    'content-disposition': `${place}; filename*=UTF-8''${headerText(file.name || file.id)}`,
    'cache-control': 'private, no-cache',
  });
  return reply.sendFile(file.id, reply.server.filesFolder, { contentType: false, cacheControl: false });
}

export type DownloadOutcome = 'COMPLETED' | 'INTERRUPTED' | 'FAILED';

/**
 * Hears how a download ended that `sendFile` has answered. One resumed is whole when its last part arrives; a part from
 * the middle and a file that the browser had already tell nothing.
 */
export function onDownloadEnd(reply: FastifyReply, tell: (outcome: DownloadOutcome) => Promise<unknown>) {
  const { raw } = reply;
  raw.once('close', () => {
    const outcome = outcomeOf(raw);
    if (outcome) tell(outcome).catch(logError);
  });
}

function outcomeOf(answer: ServerResponse): DownloadOutcome | undefined {
  if (answer.req.method !== 'GET') return undefined;
  if (answer.statusCode >= 400) return 'FAILED';
  if (!answer.writableFinished) return 'INTERRUPTED';
  const [, last, size] = /-(\d+)\/(\d+)$/.exec(String(answer.getHeader('content-range'))) ?? [];
  const isLastPart = answer.statusCode === 206 && Number(last) + 1 === Number(size);
  return answer.statusCode === 200 || isLastPart ? 'COMPLETED' : undefined;
}
