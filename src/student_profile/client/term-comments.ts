/*
 * Reads and writes the comments of a class for one term over HTTP. The list is fetched as daily
 * work and goes through tellApart before it is returned. The writes share one helper, which posts
 * a body and reads the answer with storedTermComment. Its id and version are what publishing and
 * correcting need next.
 */
import { dailyWorkWrite, ofClass, readDailyWork } from '#core/request/daily-work.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { tellApart } from '#roster/model/student-names.ts';
import {
  type ClassTermComment,
  classTermComments,
  storedTermComment,
  type TermCommentDraft,
} from '../contract/term-comments.ts';

export async function listTermComments(
  classId: string,
  academicYear: string,
  termName: string,
  signal?: AbortSignal,
): Promise<ClassTermComment[]> {
  // Both values are encoded, as an & in a term name would otherwise start a new parameter.
  const term = `academicYear=${encodeURIComponent(academicYear)}&termName=${encodeURIComponent(termName)}`;
  const comments = await readDailyWork(classTermComments, ofClass(classId, `term-comments?${term}`), { signal });
  return tellApart(comments, 'LAST_DIGITS');
}

const write = async (path: string, body: unknown) =>
  readAnswer(storedTermComment, await dailyWorkWrite('POST', path, body), '评语已写入，但未返回评语标识');

/**
 * classId goes into the path only; the rest of the draft, expectedVersion included, is the body.
 */
export const saveTermComment = ({ classId, ...draft }: TermCommentDraft & { classId: string }) =>
  write(ofClass(classId, 'term-comments'), draft);

const pathOf = (commentId: string, step: string) => `term-comments/${encodeURIComponent(commentId)}/${step}`;

export const publishTermComment = (commentId: string, expectedVersion: number) =>
  write(pathOf(commentId, 'publish'), { expectedVersion });

/** Changes a finalised comment; both texts are kept. */
export const correctTermComment = (commentId: string, expectedVersion: number, body: string, reason: string) =>
  write(pathOf(commentId, 'correct'), { expectedVersion, body, reason });
