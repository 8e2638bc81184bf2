import { readAnswer } from '#core/request/read-answer.ts';
import { waitingExams } from '../contract/exam-lists.ts';
import { gradesRequest } from './request.ts';

/** The exams that have no scores yet, and whether there are any at all. */
export async function listWaitingExams(signal?: AbortSignal) {
  return readAnswer(waitingExams, await gradesRequest('/exams/waiting', { signal }), '考试数据格式无效');
}
