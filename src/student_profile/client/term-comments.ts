import { isRecord } from '#core/is-record.ts';
import { dailyWorkRequest, dailyWorkWrite, numberOr, numberOrNull, readRows } from '#core/request/daily-work.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';
import { tellApart } from '#roster/model/student-names.ts';
import type { ClassTermComment, TermCommentDraft } from '../contract/term-comments.ts';

export async function listTermComments(
  classId: string,
  academicYear: string,
  termName: string,
  signal?: AbortSignal,
): Promise<ClassTermComment[]> {
  const term = `academicYear=${encodeURIComponent(academicYear)}&termName=${encodeURIComponent(termName)}`;
  const rows = await dailyWorkRequest(`classes/${encodeURIComponent(classId)}/term-comments?${term}`, { signal });
  const comments = readRows(rows, (row): ClassTermComment | null => {
    const { student_id: studentId, full_name: fullName, status } = row;
    if (typeof studentId !== 'string' || typeof fullName !== 'string') return null;
    return {
      studentId,
      studentNo: textOf(row.student_no),
      fullName,
      hasLeft: row.has_left === true,
      commentId: textOrNull(row.comment_id),
      status: status === 'DRAFT' || status === 'PUBLISHED' ? status : null,
      body: textOf(row.body),
      version: numberOrNull(row.version),
      publishedAt: textOrNull(row.published_at),
      updatedAt: textOrNull(row.updated_at),
    };
  });
  return tellApart(comments, 'LAST_DIGITS');
}

export interface TermCommentWriteResult {
  id: string;
  version: number;
  status: 'DRAFT' | 'PUBLISHED';
}

function readResult(answer: unknown): TermCommentWriteResult {
  if (!isRecord(answer) || typeof answer.id !== 'string') throw new Error('评语已写入，但未返回评语标识');
  const status = answer.status === 'PUBLISHED' ? 'PUBLISHED' : 'DRAFT';
  return { id: answer.id, version: numberOr(answer.version, 1), status };
}

export async function saveTermComment({ classId, ...draft }: TermCommentDraft & { classId: string }) {
  return readResult(await dailyWorkWrite('POST', `classes/${encodeURIComponent(classId)}/term-comments`, draft));
}

const pathOf = (commentId: string, step: string) => `term-comments/${encodeURIComponent(commentId)}/${step}`;

export async function publishTermComment(commentId: string, expectedVersion: number) {
  return readResult(await dailyWorkWrite('POST', pathOf(commentId, 'publish'), { expectedVersion }));
}

/** Changes a finalised comment; both texts are kept. */
export async function correctTermComment(commentId: string, expectedVersion: number, body: string, reason: string) {
  return readResult(await dailyWorkWrite('POST', pathOf(commentId, 'correct'), { expectedVersion, body, reason }));
}
