import { eq } from 'drizzle-orm';
import { inAccountOfClass } from '#roster/service/class-account.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import { can } from '#service/rights.ts';
import { findOwnCourseware } from '#shell/service/courseware-files.ts';
import { ANNOUNCEMENT_IMAGE_MAX_BYTES, announcementImageTypes } from '../../contract/announcements.ts';
import { announcements } from '../tables.ts';

// The picture of an announcement lies in the courseware of the teacher who sent it.

/** A 409 would be taken for a key that was used for something else. */
export async function demandOwnPicture(db: Db, ctx: SessionContext, fileId: string) {
  const file = await findOwnCourseware(db, ctx, fileId);
  if (!file) return fail(400, 'INVALID_INPUT', '没有找到公告图片，请重新插入');
  if (!announcementImageTypes.includes(file.mime)) fail(400, 'INVALID_INPUT', '公告图片仅支持 JPG、PNG 或 WebP。');
  if (file.size > ANNOUNCEMENT_IMAGE_MAX_BYTES) fail(400, 'INVALID_INPUT', '公告图片不能超过 5MB。');
}

/** Whoever may read an announcement may see its picture. */
export async function maySeePicture(db: Db, ctx: SessionContext, fileId: string): Promise<boolean> {
  const shownIn = await db
    .selectDistinct({ classId: announcements.classId })
    .from(announcements)
    .where(eq(announcements.imageFileId, fileId));
  for (const { classId } of shownIn) {
    if (await can(db, await inAccountOfClass(db, ctx, classId), 'STUDENT_REMIND', { classId })) return true;
  }
  return false;
}
