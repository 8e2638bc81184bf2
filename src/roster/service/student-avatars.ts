import { and, eq, inArray, ne, sql } from 'drizzle-orm';
import type * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { keepFile, type ReceivedFile } from '#service/receive-file.ts';
import type { AccountContext } from '#service/request-context.ts';
import { reachOf } from '#service/rights.ts';
import { classAccess, fileObjects } from '#service/tables.ts';
import type { StudentAvatarRecord, studentAvatarChange } from '../contract/student-avatar.ts';
import { keepsFile } from './student-rights.ts';
import { classMemberships, studentAvatars } from './tables.ts';

type AvatarRow = typeof studentAvatars.$inferSelect;

/** The photo belongs to the student's file; for others there is the drawn face. */
function recordOf(studentId: string, row: AvatarRow | null | undefined, showsPhoto = true): StudentAvatarRecord {
  const hasPhoto = showsPhoto && Boolean(row?.photoId);
  return {
    hasCustomAvatar: hasPhoto,
    customAvatarUrl: hasPhoto ? `/api/kelvo/v1/roster/students/${studentId}/avatar/content` : null,
    randomSeed: row?.randomSeed ?? null,
    useRealAvatar: showsPhoto && (row?.useRealAvatar ?? false),
    version: row?.version ?? 0,
  };
}

/** The avatars of those students whom the user may see; the others are left out. */
export async function listAvatars(db: Db, ctx: AccountContext, studentIds: string[]) {
  const visible = db
    .select({
      studentId: classMemberships.studentId,
      showsPhoto: sql<boolean>`bool_or(${keepsFile})`.as('shows_photo'),
    })
    .from(classMemberships)
    .innerJoin(classAccess, eq(classAccess.classId, classMemberships.classId))
    .where(and(inArray(classMemberships.studentId, studentIds), ne(classMemberships.status, 'LEFT'), reachOf(ctx)))
    .groupBy(classMemberships.studentId)
    .as('visible');
  const rows = await db
    .select({ studentId: visible.studentId, showsPhoto: visible.showsPhoto, avatar: studentAvatars })
    .from(visible)
    .leftJoin(studentAvatars, eq(studentAvatars.studentId, visible.studentId));
  return rows.map(({ studentId, showsPhoto, avatar }) => ({ studentId, ...recordOf(studentId, avatar, showsPhoto) }));
}

async function save(db: Db, studentId: string, change: Partial<AvatarRow>): Promise<StudentAvatarRecord> {
  const [row] = await db
    .insert(studentAvatars)
    .values({ studentId, ...change })
    .onConflictDoUpdate({
      target: studentAvatars.studentId,
      set: { ...change, version: sql`${studentAvatars.version} + 1` },
    })
    .returning();
  return recordOf(studentId, row);
}

/** The bytes go with the next clean-up. */
export async function forgetPhotos(db: Db, studentIds: string[]) {
  const photos = db
    .select({ id: studentAvatars.photoId })
    .from(studentAvatars)
    .where(inArray(studentAvatars.studentId, studentIds));
  await db.update(fileObjects).set({ expiresAt: new Date() }).where(inArray(fileObjects.id, photos));
}

export async function changeAvatar(
  db: Db,
  studentId: string,
  { randomSeed, useRealAvatar, clearCustomAvatar }: z.infer<typeof studentAvatarChange>,
): Promise<StudentAvatarRecord> {
  if (clearCustomAvatar) await forgetPhotos(db, [studentId]);
  return save(db, studentId, { randomSeed, useRealAvatar, photoId: clearCustomAvatar ? null : undefined });
}

/** The new photo is shown at once. */
export async function changePhoto(
  db: Db,
  ctx: AccountContext,
  studentId: string,
  photo: ReceivedFile,
): Promise<StudentAvatarRecord> {
  await forgetPhotos(db, [studentId]);
  return save(db, studentId, {
    photoId: await keepFile(db, ctx, photo, { kind: 'STUDENT_PHOTO' }),
    useRealAvatar: true,
  });
}

export async function photoOf(db: Db, studentId: string): Promise<string> {
  const [row] = await db
    .select({ photoId: studentAvatars.photoId })
    .from(studentAvatars)
    .where(eq(studentAvatars.studentId, studentId));
  return row?.photoId ?? fail(404, 'NOT_FOUND', '这名学生还没有真实头像');
}
