import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const LONGEST_TERM_COMMENT = 2000;

const body = trimmedText(LONGEST_TERM_COMMENT);
const expectedVersion = z.int().check(z.minimum(1));

/** A student of the class with the comment of one term, if there is one; and who has left the class, but has one. */
export interface ClassTermComment {
  studentId: string;
  studentNo: string;
  fullName: string;
  hasLeft: boolean;
  commentId: string | null;
  /** null: not written yet. PUBLISHED: finalised, only to be corrected. */
  status: 'DRAFT' | 'PUBLISHED' | null;
  body: string;
  version: number | null;
  publishedAt: string | null;
  updatedAt: string | null;
}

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
