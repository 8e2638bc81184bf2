/*
 * Lists and adds the notes that operators write about a teacher. Both functions answer in the same
 * shape, with the author's display name and the time as an ISO string.
 */
import { desc, eq } from 'drizzle-orm';
import { users } from '#core/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import type { ConsoleContext } from '#service/request-context.ts';
import type { UserNote } from '../../contract/people.ts';
import { holdUser } from './hold-user.ts';
import { teacherNotes } from './tables.ts';

/** The newest first. */
export async function listNotes(db: Db, userId: number): Promise<UserNote[]> {
  // The id settles the order of notes written at the same instant.
  const rows = await db
    .select({
      id: teacherNotes.id,
      note: teacherNotes.note,
      authorName: users.displayName,
      createdAt: teacherNotes.createdAt,
    })
    .from(teacherNotes)
    .innerJoin(users, eq(users.id, teacherNotes.authorId))
    .where(eq(teacherNotes.userId, userId))
    .orderBy(desc(teacherNotes.createdAt), desc(teacherNotes.id));
  return rows.map((row) => ({ ...row, createdAt: row.createdAt.toISOString() }));
}

/**
 * `holdUser` comes first: it refuses an unknown user before anything is written, and its lock
 * lasts as long as the caller's transaction. The audit entry names the user but not the text.
 */
export async function addNote(db: Db, ctx: ConsoleContext, userId: number, note: string): Promise<UserNote> {
  await holdUser(db, userId);
  const [stored] = await db.insert(teacherNotes).values({ userId, authorId: ctx.user.id, note }).returning();
  await audit(db, ctx, { action: 'platform.users.note', target: String(userId) });
  return {
    id: stored?.id ?? '',
    note,
    authorName: ctx.user.displayName,
    createdAt: stored?.createdAt.toISOString() ?? '',
  };
}
