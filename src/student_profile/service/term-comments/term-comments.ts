/*
 * Lists, saves, publishes and corrects the comments teachers write on students for a term. A
 * comment is a draft that can be saved again until it is published; after that its text changes
 * only by a correction, which keeps the old and the new text. Writers pass the version they last
 * saw, so a change made on a stale copy is refused and doesn't overwrite newer work. Saving relies
 * on its caller for the right to the class, while publishing and correcting find the class through
 * the comment and check the right themselves.
 */
import { and, desc, eq } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { sortStudents } from '#roster/model/student-order.ts';
import { listStudents } from '#roster/service/students.ts';
import { students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type { TermCommentDraft } from '../../contract/term-comments.ts';
import { termCommentCorrections, termComments } from '../tables.ts';

interface Term {
  academicYear: string;
  termName: string;
}

const isOf = (classId: string, { academicYear, termName }: Term) =>
  and(
    eq(termComments.classId, classId),
    eq(termComments.academicYear, academicYear),
    eq(termComments.termName, termName),
  );
const timeOrNull = (time: Date | null | undefined) => (time ? shanghaiTimeOf(time) : null);

/**
 * Every student of the class, in the order of the roster, with the comment of that term. Behind them comes who has left the
 * class with one.
 */
export async function listTermComments(db: Db, classId: string, term: Term) {
  const [present, written] = await Promise.all([
    listStudents(db, classId, 'ACTIVE'),
    db
      .select({
        comment: termComments,
        student: { id: students.id, studentNo: students.studentNo, fullName: students.fullName },
      })
      .from(termComments)
      .innerJoin(students, eq(students.id, termComments.studentId))
      .where(isOf(classId, term)),
  ]);
  // A student has at most one comment per class and term, so the student's id is enough as a key.
  const byStudent = new Map(written.map(({ comment }) => [comment.studentId, comment]));
  const presentIds = new Set(present.map(({ id }) => id));
  // Whoever has a comment but is no longer an active member has left. Students who left without
  // one don't appear.
  const left = written.map(({ student }) => student).filter(({ id }) => !presentIds.has(id));
  // The active students keep the order listStudents gave them; only those who left are sorted
  // here. Without a comment the version is null, which is just what saveTermComment expects for
  // beginning one.
  return [...present, ...sortStudents(left, 'STUDENT_NO', 'ASC')].map(({ id, studentNo, fullName }) => {
    const comment = byStudent.get(id);
    return {
      studentId: id,
      studentNo,
      fullName,
      hasLeft: !presentIds.has(id),
      commentId: comment?.id ?? null,
      status: comment?.status ?? null,
      body: comment?.body ?? '',
      version: comment?.version ?? null,
      publishedAt: timeOrNull(comment?.publishedAt),
      updatedAt: timeOrNull(comment?.updatedAt),
    };
  });
}

const resultOf = ({ id, version, status }: typeof termComments.$inferSelect) => ({ id, version, status });

/**
 * The right side runs only if the comment isn't a draft, and conflict then ends the call by
 * throwing.
 */
const demandDraft = (comment: typeof termComments.$inferSelect) =>
  comment.status === 'DRAFT' || conflict('评语已经定稿，只能更正');

export async function saveTermComment(db: Db, ctx: AccountContext, classId: string, draft: TermCommentDraft) {
  const { studentId, academicYear, termName, body, expectedVersion } = draft;
  const change = { body, updatedAt: new Date(), updatedBy: ctx.user.id };
  // Null means the writer saw no comment yet. Only a beginning asks for active membership, so a
  // draft of someone who has since left can still be finished.
  if (expectedVersion === null) {
    const present = await listStudents(db, classId, 'ACTIVE');
    if (!present.some(({ id }) => id === studentId)) fail(404, 'STUDENT_NOT_FOUND', '该学生已不在这个班级');
    // Of two who begin at the same moment one is told.
    const [begun] = await db
      .insert(termComments)
      .values({ classId, studentId, academicYear, termName, ...change })
      .onConflictDoNothing()
      .returning();
    // No row came back because the comment already exists, so the writer has to load it before
    // saving again.
    return begun ? resultOf(begun) : versionConflict();
  }
  const [present] = await db
    .select()
    .from(termComments)
    .where(and(isOf(classId, draft), eq(termComments.studentId, studentId)));
  // A version was given, so the writer saw a comment that is no longer there. That counts as a
  // conflict, and no new one is begun.
  if (!present) return versionConflict();
  demandDraft(present);
  // The status was read a moment earlier. Should someone publish in between, the version goes up
  // and the writer's older one is refused.
  return resultOf(await updateVersioned(db, termComments, present.id, expectedVersion, change));
}

/** The comment, for those who may write comments in its class. */
async function findComment(db: Db, ctx: AccountContext, commentId: string) {
  const [comment] = await db.select().from(termComments).where(eq(termComments.id, commentId));
  if (!comment) return fail(404, 'NOT_FOUND', '没有找到这条评语，可能已被删除');
  // The comment row itself is passed, as it carries the class for which the right is asked.
  await demand(db, ctx, 'GROWTH_MANAGE', comment);
  return comment;
}

/**
 * Publishing leaves the text alone. It works once: a second call fails on the draft check.
 */
export async function publishTermComment(db: Db, ctx: AccountContext, commentId: string, expectedVersion: number) {
  demandDraft(await findComment(db, ctx, commentId));
  const change = {
    status: 'PUBLISHED' as const,
    publishedAt: new Date(),
    updatedAt: new Date(),
    updatedBy: ctx.user.id,
  };
  return resultOf(await updateVersioned(db, termComments, commentId, expectedVersion, change));
}

export async function correctTermComment(
  db: Db,
  ctx: AccountContext,
  commentId: string,
  { expectedVersion, body, reason }: { expectedVersion: number; body: string; reason: string },
) {
  // Read before the update, as the old text is gone from the comment afterwards.
  const before = await findComment(db, ctx, commentId);
  if (before.status !== 'PUBLISHED') conflict('评语还没有定稿，可以直接修改');
  // Status and publishedAt aren't touched: a corrected comment stays published with its first
  // date.
  const change = { body, updatedAt: new Date(), updatedBy: ctx.user.id };
  const corrected = await updateVersioned(db, termComments, commentId, expectedVersion, change);
  // Comes after the versioned update, so a correction refused for its version leaves no entry
  // behind.
  await db
    .insert(termCommentCorrections)
    .values({ commentId, bodyBefore: before.body, bodyAfter: body, reason, correctedBy: ctx.user.id });
  await audit(db, ctx, { action: 'TERM_COMMENT_CORRECTED', target: commentId, reason });
  return resultOf(corrected);
}

/** Those of one student in a class, of every term, the latest first. */
export async function readStudentComments(db: Db, { classId, studentId }: { classId: string; studentId: string }) {
  // The latest means the last changed: correcting an old term's comment moves it to the front.
  const rows = await db
    .select()
    .from(termComments)
    .where(and(eq(termComments.studentId, studentId), eq(termComments.classId, classId)))
    .orderBy(desc(termComments.updatedAt));
  return rows.map((row) => ({ ...row, updatedAt: shanghaiTimeOf(row.updatedAt) }));
}
