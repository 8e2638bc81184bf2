import { and, eq, gt, not, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { typeOf } from '#service/file-type.ts';
import type { WatchMedia } from '../../contract/watch.ts';
import { commands, frames } from '../tables.ts';
import { isFresh } from './commands.ts';

// Pictures out of a classroom are pictures of children: a display has one at most, for a minute, and never as a file.

export const FRAME_MAX_BYTES = 1024 * 1024;
const LIFE_SECONDS = 60;
const frameTypes = ['image/jpeg', 'image/png', 'image/webp'];

const isThere = () => gt(frames.madeAt, sql`now() - make_interval(secs => ${LIFE_SECONDS})`);

/** Taken only as the answer to a teacher who has just asked for it. */
export async function keepFrame(db: Db, displayId: string, commandId: string, bytes: Buffer) {
  const isAnswer = and(
    eq(commands.id, commandId),
    eq(commands.displayId, displayId),
    eq(commands.action, 'LIVE_FRAME'),
  );
  if ((await db.$count(commands, and(isAnswer, isFresh()))) === 0) conflict('现在没有老师查看这台大屏');
  if (bytes.length > FRAME_MAX_BYTES) fail(413, 'TOO_LARGE', '画面太大，无法提交');
  const type = typeOf(bytes.subarray(0, 16), '');
  if (!frameTypes.includes(type)) fail(415, 'UNSUPPORTED_TYPE', '不支持这种图片格式');
  const frame = { commandId, type, bytes, madeAt: new Date() };
  await db
    .insert(frames)
    .values({ displayId, ...frame })
    .onConflictDoUpdate({ target: frames.displayId, set: frame });
}

export async function listFrames(db: Db, displayId: string, folder: string): Promise<WatchMedia[]> {
  const found = await db
    .select({
      commandId: frames.commandId,
      mimeType: frames.type,
      byteCount: sql<number>`length(${frames.bytes})`,
      madeAt: frames.madeAt,
    })
    .from(frames)
    .where(and(eq(frames.displayId, displayId), isThere()));
  return found.map(({ commandId, madeAt, ...frame }) => ({
    ...frame,
    id: commandId,
    commandId,
    deviceId: displayId,
    kind: 'LIVE_FRAME',
    name: '',
    durationSeconds: null,
    createdAt: madeAt.toISOString(),
    expiresAt: new Date(madeAt.getTime() + LIFE_SECONDS * 1000).toISOString(),
    contentPath: `${folder}/${commandId}/content`,
  }));
}

export async function readFrame(db: Db, displayId: string, commandId: string) {
  const [frame] = await db
    .select({ type: frames.type, bytes: frames.bytes })
    .from(frames)
    .where(and(eq(frames.displayId, displayId), eq(frames.commandId, commandId), isThere()));
  return frame ?? fail(404, 'NOT_FOUND', '这张画面已过期');
}

const MOST_ROOM_BYTES = 16 * 1024 * 1024;

/** Deletes old pictures, and frees their room on the disk: the embedded engine doesn't do that by itself. */
export async function forgetFrames(db: Db) {
  await db.delete(frames).where(not(isThere()));
  const { rows } = await db.execute<{ bytes: string }>(sql`select pg_total_relation_size('display_frames') as bytes`);
  if (Number(rows[0]?.bytes) > MOST_ROOM_BYTES) await db.execute(sql`vacuum display_frames`);
}
