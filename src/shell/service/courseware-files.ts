import { and, eq, gt, or, type SQL, sql } from 'drizzle-orm';
import { integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import { fileObjects } from '#service/tables.ts';
import type { CoursewareUse } from '../personal/courseware/courseware.ts';

// Whose a file is, and how long it is there.

export const files = pgTable('courseware_files', {
  id: uuid('id').primaryKey(),
  userId: integer('user_id').notNull(),
  mimeType: text('mime_type').notNull(),
  keptFor: text('kept_for').$type<CoursewareUse>(),
  expiresAt: instant('expires_at').notNull(),
});

/** The id is looked for in the text: one list that can't be taken apart must not hold up the removal of everybody's files. */
export const isAttached = (which: SQL) => sql`exists (
  select from personal_tasks task
  where ${which} and task.user_id = ${files.userId} and strpos(task.attachments::text, ${files.id}::text) > 0)`;

export const isAnnounced = sql`exists (
  select from announcements
  where image_file_id = ${files.id} and retired_at is null and announcements.expires_at > now())`;

/** A file outlives its time as long as something refers to it. An area whose records name files adds its condition. */
export const isReferredTo: SQL = sql`(${files.keptFor} is not null or ${isAttached(sql`true`)} or ${isAnnounced})`;

export const isAlive = or(gt(files.expiresAt, sql`now()`), isReferredTo);

export type Owner = Pick<SessionContext, 'confinedTo'> & { user: { id: number } };

/** Uploaded by somebody who had signed in through that school. */
const isOfAccount = (accountId: string) =>
  sql`exists (select from file_objects file where file.id = ${files.id} and file.account_id = ${accountId})`;

export const own = ({ user, confinedTo }: Owner, id: string) =>
  and(eq(files.userId, user.id), eq(files.id, id), isAlive, confinedTo ? isOfAccount(confinedTo) : undefined);

/** A file that another record is to refer to, or undefined. Its type is judged by the bytes. */
export async function findOwnCourseware(db: Db, owner: Owner, id: string) {
  const [file] = await db
    .select({ mime: fileObjects.mime, size: fileObjects.size })
    .from(files)
    .innerJoin(fileObjects, eq(fileObjects.id, files.id))
    .where(own(owner, id));
  return file;
}
