import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { keepFile, type ReceivedFile } from '#service/receive-file.ts';
import type { AnyContext } from '#service/request-context.ts';
import { fileObjects } from '#service/tables.ts';
import { checkinSubmissions } from './tables.ts';

const KIND = 'CHECKIN_PICTURE';
const DAY_MS = 86_400_000;
/** Long enough for the school year; a child's work is not kept for good. */
const LIFE_DAYS = 400;

const inDays = (days: number) => new Date(Date.now() + days * DAY_MS);
const PICTURES = '/api/checkin/pictures/';

/** Takes a picture in. It stays when it is handed in within a day. */
export async function receivePicture(db: Db, ctx: AnyContext, picture: ReceivedFile) {
  const id = await keepFile(db, ctx, picture, { kind: KIND, expiresAt: inDays(1) });
  return { assetRef: PICTURES + id };
}

/** The picture that is handed in for a task: one of ours that no other submission shows. */
export async function claimPicture(db: Db, assetRef: string, taskId: string, studentId: string): Promise<string> {
  const id = assetRef.startsWith(PICTURES) ? assetRef.slice(PICTURES.length) : '';
  const isTaken = sql`exists (select from checkin_submissions other where other.picture_id = ${fileObjects.id}
    and (other.task_id, other.student_id) <> (${taskId}::uuid, ${studentId}::uuid))`;
  const isOurs = and(sql`${fileObjects.id}::text = ${id}`, eq(fileObjects.kind, KIND), sql`not ${isTaken}`);
  const [kept] = await db
    .update(fileObjects)
    .set({ expiresAt: inDays(LIFE_DAYS) })
    .where(isOurs)
    .returning();
  return kept?.id ?? fail(400, 'INVALID_INPUT', '图片不存在或已过期，请重新上传');
}

/** The task whose students' work the picture belongs to. */
export async function taskOfPicture(db: Db, pictureId: string): Promise<string> {
  const [found] = await db
    .select({ taskId: checkinSubmissions.taskId })
    .from(checkinSubmissions)
    .where(eq(checkinSubmissions.pictureId, pictureId));
  return found?.taskId ?? fail(404, 'NOT_FOUND', '图片不存在或已过期');
}
