/*
 * Adds and removes the keywords of a student while keeping those in use within MOST_KEYWORDS.
 * Adding locks the student's row, counts, and only then inserts. Removing stamps the row, which
 * takes it out of the count and frees its place. Either change is followed by an audit entry.
 */
import { and, count, eq, isNull } from 'drizzle-orm';
import { students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { MOST_KEYWORDS, type NewKeyword, type RecordRemoval } from '../../contract.ts';
import { studentKeywords } from '../tables.ts';

export async function addKeyword(db: Db, ctx: AccountContext, studentId: string, { keyword, reason }: NewKeyword) {
  // Of two who enter the last one at the same moment the second waits, and is refused.
  await db.select({ id: students.id }).from(students).where(eq(students.id, studentId)).for('update');
  // Has to come after the lock: counted before it, two requests could both see one free place and
  // both insert. A row lock lasts until its transaction ends, so lock, count and insert belong in
  // the same one.
  const [live] = await db
    .select({ count: count() })
    .from(studentKeywords)
    .where(and(eq(studentKeywords.studentId, studentId), isNull(studentKeywords.removedAt)));
  // With one fewer than MOST_KEYWORDS the insert still goes ahead and fills the last place.
  if ((live?.count ?? 0) >= MOST_KEYWORDS) {
    conflict(`最多保留 ${MOST_KEYWORDS} 个关键词，请先移除一个`);
  }
  const [added] = await db.insert(studentKeywords).values({ studentId, keyword }).returning();
  await audit(db, ctx, { action: 'STUDENT_KEYWORD_ADDED', target: studentId, reason });
  return { id: added?.id, version: added?.version };
}

export async function removeKeyword(
  db: Db,
  ctx: AccountContext,
  { studentId, keywordId }: { studentId: string; keywordId: string },
  { expectedVersion, reason }: RecordRemoval,
) {
  // No lock on the student is taken here, since a removal can only lower the count.
  const [live] = await db
    .select({ id: studentKeywords.id })
    .from(studentKeywords)
    .where(
      and(
        eq(studentKeywords.id, keywordId),
        eq(studentKeywords.studentId, studentId),
        isNull(studentKeywords.removedAt),
      ),
    );
  if (!live) fail(404, 'NOT_FOUND', '没有找到这个关键词，可能已被移除');
  const removed = { removedAt: new Date(), updatedAt: new Date() };
  // The version guards against a keyword that changed after the caller read it.
  const { version } = await updateVersioned(db, studentKeywords, keywordId, expectedVersion, removed);
  await audit(db, ctx, { action: 'STUDENT_KEYWORD_REMOVED', target: studentId, reason });
  return { id: keywordId, version };
}
