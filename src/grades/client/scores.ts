/*
 * Reads and writes exam scores through the grades service. Reads pass through a contract schema,
 * while writes return nothing, so a caller that needs the new version has to read again.
 */
import { readAnswer } from '#core/request/read-answer.ts';
import {
  type ExamScore,
  examScores,
  type ScoreEntryInput,
  type ScoreRevisionInput,
  scoreDetail,
  scoreHistory,
  scoreRevisions,
} from '../contract/scores.ts';
import { gradesRequest, segment } from './request.ts';

const PAGE_ROWS = 500;
const MOST_ROWS = 200_000;

/** Every student of an exam that the teacher may see, read page by page. */
export async function listExamScores(examId: string, signal?: AbortSignal): Promise<ExamScore[]> {
  const scores: ExamScore[] = [];
  // For 1200 rows the offsets are 0, 500 and 1000, and the last page of 200 ends the loop. Exactly
  // 1000 rows take a third, empty page. At most 400 pages are asked for.
  for (let offset = 0; offset < MOST_ROWS; offset += PAGE_ROWS) {
    const path = `/exams/${segment(examId)}/scores?limit=${PAGE_ROWS}&offset=${offset}`;
    const page = await gradesRequest(path, { signal });
    scores.push(...readAnswer(examScores, page, '成绩数据格式无效'));
    // Counts the rows as the service sent them, because the offset moves by those.
    if ((page as unknown[]).length < PAGE_ROWS) return scores;
  }
  console.warn(`成绩分页达到 ${MOST_ROWS} 行上限，考试 ${examId} 的成绩可能不完整`);
  return scores;
}

/** The latest hundred at most. */
export async function getStudentScoreHistory(studentId: string, signal?: AbortSignal) {
  const answer = await gradesRequest(`/students/${segment(studentId)}/history?limit=100&offset=0`, { signal });
  return readAnswer(scoreHistory, answer, '学生历史成绩格式无效');
}

export async function getScoreDetail(scoreId: string) {
  return readAnswer(scoreDetail, await gradesRequest(`/scores/${segment(scoreId)}`), '成绩详情数据无效');
}

export async function listScoreRevisions(scoreId: string) {
  return readAnswer(scoreRevisions, await gradesRequest(`/scores/${segment(scoreId)}/revisions`), '');
}

/** Fails with `VERSION_CONFLICT` when somebody else has changed the score since it was read. */
export async function reviseScore(scoreId: string, revision: ScoreRevisionInput): Promise<void> {
  // The body carries `expectedVersion`, at least 1, taken from the score as it was read.
  await gradesRequest(`/scores/${segment(scoreId)}`, { method: 'PATCH', body: JSON.stringify(revision) });
}

export async function enterScore(examId: string, entry: ScoreEntryInput): Promise<void> {
  // A first record has no version yet, so its `expectedVersion` is 0.
  await gradesRequest(`/exams/${segment(examId)}/scores`, { method: 'POST', body: JSON.stringify(entry) });
}
