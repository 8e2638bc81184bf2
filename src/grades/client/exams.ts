/*
 * Reads exams and their items, and creates, deletes, publishes and withdraws exams. Each call goes
 * through `gradesRequest`, and apart from deletion its answer is checked against a schema of the
 * contract, so a page gets either data in the agreed form or an error with a message it can show.
 */
import { readAnswer } from '#core/request/read-answer.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import { exams } from '../contract/exam-lists.ts';
import {
  type ExamInput,
  examItems,
  examPublication,
  gradesCapabilities,
  madeRecord,
  TOTAL_ITEM,
} from '../contract/exams.ts';
import { gradesRequest, segment } from './request.ts';

const pathOf = (examId: string) => `/exams/${segment(examId)}`;

/** What the user may do with scores, in each account. */
export async function getGradesContext(signal?: AbortSignal) {
  return readAnswer(gradesCapabilities, await gradesRequest('/context', { signal }), '成绩服务返回格式无效');
}

export async function listExams(signal?: AbortSignal) {
  return readAnswer(exams, await gradesRequest('/exams', { signal }), '考试数据格式无效');
}

export async function listExamItems(examId: string) {
  return readAnswer(examItems, await gradesRequest(`${pathOf(examId)}/items`), '考试题目数据无效');
}

/** Answers the id of the new exam. */
export async function createExam(exam: ExamInput): Promise<string> {
  // The exam is created with a single item that carries its full score: an exam of 150 points gets
  // one `TOTAL_ITEM` worth 150. The two must agree, so both are taken from `exam.fullScore`.
  const items = [{ code: TOTAL_ITEM, sequence: 1, itemType: 'OTHER', fullScore: exam.fullScore }];
  const answer = await gradesRequest('/exams', { method: 'POST', body: JSON.stringify({ ...exam, items }) });
  // At this point the service has already accepted the exam. An answer without an id still fails
  // the call, and its message says that the exam was made, as trying again could make a second
  // one.
  return readAnswer(madeRecord, answer, '考试创建成功，但未返回考试标识').id;
}

/** Pages call it archiving: the scores are kept. */
export async function deleteExam(examId: string, reason: string): Promise<void> {
  await gradesRequest(pathOf(examId), { method: 'DELETE', body: JSON.stringify({ reason }) });
}

/**
 * The action is used twice, as the end of the path and in the text for the write headers, so
 * renaming it changes both.
 */
async function setExamPublication(examId: string, action: 'publish' | 'withdraw') {
  const answer = await gradesRequest(`${pathOf(examId)}/${action}`, {
    method: 'POST',
    headers: writeHeaders(`grade-${action}`),
    body: '{}',
  });
  return readAnswer(examPublication, answer, '成绩发布状态返回无效，请刷新后确认');
}

export const publishExam = (examId: string) => setExamPublication(examId, 'publish');
export const withdrawExam = (examId: string) => setExamPublication(examId, 'withdraw');
