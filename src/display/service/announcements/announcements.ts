import { and, desc, eq, gt, isNull, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { ANNOUNCEMENT_MAX_HOURS, type Announcement, type AnnouncementDraft } from '../../contract/announcements.ts';
import { validateAnnouncementDraft } from '../../model/announcements.ts';
import { announcements } from '../tables.ts';
import { demandOwnPicture } from './pictures.ts';

const HOUR_MS = 3_600_000;
const MOST_LISTED = 200;

export const isShown = () => and(isNull(announcements.retiredAt), gt(announcements.expiresAt, sql`now()`));

type Row = typeof announcements.$inferSelect;

function toAnnouncement({ classId, createdBy: _, retiredAt, expiresAt, createdAt, ...row }: Row): Announcement {
  const status = retiredAt ? 'RETIRED' : expiresAt > new Date() ? 'ACTIVE' : 'EXPIRED';
  const times = { expiresAt: expiresAt.toISOString(), createdAt: createdAt.toISOString() };
  return { ...row, ...times, classGroupId: classId, status };
}

/** Newest first. What is over comes only when asked for. */
export async function listAnnouncements(db: Db, classId: string, includeInactive: boolean): Promise<Announcement[]> {
  const rows = await db
    .select()
    .from(announcements)
    .where(and(eq(announcements.classId, classId), includeInactive ? undefined : isShown()))
    .orderBy(desc(announcements.createdAt), announcements.id)
    .limit(MOST_LISTED);
  return rows.map(toAnnouncement);
}

export async function publish(db: Db, ctx: AccountContext, classId: string, draft: AnnouncementDraft) {
  const refusal = validateAnnouncementDraft(draft);
  if (refusal) fail(400, 'INVALID_INPUT', refusal);
  const { marquee, priority, pinDurationMinutes = 0, category = 'CLASS_NOTICE', imageFileId } = draft;
  if (imageFileId) await demandOwnPicture(db, ctx, imageFileId);
  const content = draft.content.trim();
  const expiresAt = new Date(Date.now() + (draft.expiresHours ?? ANNOUNCEMENT_MAX_HOURS) * HOUR_MS);
  const [made] = await db
    .insert(announcements)
    .values({
      classId,
      createdBy: ctx.user.id,
      content,
      marquee,
      priority,
      pinDurationMinutes,
      category,
      imageFileId,
      expiresAt,
    })
    .returning();
  return toAnnouncement(made as Row);
}

/** The class of an announcement, to ask for the right to it. */
export async function classOfAnnouncement(db: Db, id: string) {
  const [found] = await db
    .select({ classId: announcements.classId })
    .from(announcements)
    .where(eq(announcements.id, id));
  return found ?? notFound('这条公告');
}

export async function retire(db: Db, id: string) {
  const [retired] = await db
    .update(announcements)
    .set({ retiredAt: new Date(), version: sql`${announcements.version} + 1` })
    .where(and(eq(announcements.id, id), isShown()))
    .returning();
  return retired ? toAnnouncement(retired) : conflict('这条公告已不在展示中');
}
