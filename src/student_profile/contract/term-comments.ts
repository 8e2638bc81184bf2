import * as z from 'zod/mini';
import { numberOr, numberOrNull, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const LONGEST_TERM_COMMENT = 2000;

const body = trimmedText(LONGEST_TERM_COMMENT);
const expectedVersion = z.int().check(z.minimum(1));

const status = z.enum(['DRAFT', 'PUBLISHED']);

/** A student of the class with the comment of one term, if there is one; and who has left the class, but has one. */
const classTermComment = rowOf({
  studentId: z.string(),
  studentNo: textOrEmpty,
  fullName: z.string(),
  hasLeft: z.catch(z.boolean(), false),
  commentId: textOrNull,
  /** null: not written yet. PUBLISHED: finalised, only to be corrected. */
  status: z.catch(z.nullable(status), null),
  body: textOrEmpty,
  version: numberOrNull,
  publishedAt: textOrNull,
  updatedAt: textOrNull,
});
export const classTermComments = listOf(classTermComment);

/** What a write made of it. */
export const storedTermComment = z.object({ id: z.string(), version: numberOr(1), status: z.catch(status, 'DRAFT') });

export type ClassTermComment = z.infer<typeof classTermComment>;

/** A term is named as the school writes it: 2026-2027, 第一学期. */
export const termOfComments = z.object({ academicYear: trimmedText(30), termName: trimmedText(100) });

export const termCommentDraft = z.extend(termOfComments, {
  studentId: z.uuid(),
  body,
  /** null for the first draft. */
  expectedVersion: z.nullable(expectedVersion),
});
export const termCommentPublishing = z.object({ expectedVersion });
export const termCommentCorrection = z.object({
  expectedVersion,
  body,
  reason: trimmedText(500, 2),
});

export type TermCommentDraft = z.infer<typeof termCommentDraft>;
