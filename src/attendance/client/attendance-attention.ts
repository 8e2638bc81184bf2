/*
 * Reads which students of a class need attention for their attendance, and the records behind one
 * student's place, checking each answer of the service against its contract; the demo class is
 * answered from a module of the page, without a request.
 */
import { isDemoClass } from '#core/guest/demo-class.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import {
  type AttentionDetailRecord,
  type AttentionEntry,
  attentionDetail,
  attentionRanking,
} from '../contract/insights.ts';

const request = createDataClient('考勤关注榜暂时不可用');

/**
 * Shared by both reads: the ranking lives at this path, and one student's detail a segment below
 * it. Ids are encoded, so a slash in one can't add a segment.
 */
const pathOf = (classId: string) => `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/attendance-attention`;

/** The students of a class after the rolls of the last seven days, whoever needs attention most first. */
export async function fetchAttendanceAttention(classId: string, signal?: AbortSignal): Promise<AttentionEntry[]> {
  if (isDemoClass(classId)) return (await import('./demo-attention.ts')).demoAttentionRanking();
  return readAnswer(attentionRanking, await request(pathOf(classId), { signal }), '考勤关注榜数据格式无效。');
}

export async function fetchStudentAttentionDetail(
  classId: string,
  studentId: string,
  signal?: AbortSignal,
): Promise<AttentionDetailRecord[]> {
  if (isDemoClass(classId)) return (await import('./demo-attention.ts')).demoAttentionDetail(studentId);
  const answer = await request(`${pathOf(classId)}/${encodeURIComponent(studentId)}`, { signal });
  return readAnswer(attentionDetail, answer, '考勤异常详情数据格式无效。');
}
