import { readAnswer } from '#core/request/read-answer.ts';
import { waitingExams } from '../contract/exam-lists.ts';
import { gradesRequest, readView } from './request.ts';

/** The exams that have no scores yet, and whether there are any at all. */
export const listWaitingExams = (signal?: AbortSignal) =>
  readView('暂时无法连接成绩服务', async () =>
    readAnswer(waitingExams, await gradesRequest('/exams/waiting', { signal }), '考试数据格式无效'),
  );
