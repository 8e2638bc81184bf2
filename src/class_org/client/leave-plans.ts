/*
 * Lists long leave for a class or one student through a client with its own failure words. In
 * guest preview a student's plans may come from demo data; otherwise the server is asked and
 * readAnswer reads the answer by the leavePlans schema.
 */
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient, type FailureWords } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { type LeavePlan, leavePlans } from '../contract/leave-plans.ts';

const words: FailureWords = {
  name: 'AttendanceLeaveApiError',
  unreachable: '暂时无法连接长期请假服务，请检查网络后重试。',
  wordsFor: ({ status }) => (status === 401 ? '登录已过期，请重新登录。' : undefined),
};

// The pages say in their own place what could not be read.
const request = createDataClient('长期请假服务暂时不可用', () => {}, words);

/** The leave of a class or of one student in it, the latest first. */
export async function listAttendanceLeavePlans(
  classId: string,
  { studentId, includeCanceled }: { studentId?: string; includeCanceled?: boolean } = {},
  signal?: AbortSignal,
): Promise<LeavePlan[]> {
  // An empty list from the demo data still counts as an answer; only a missing one falls through
  // to the request.
  if (studentId && isGuestPreview()) {
    const { demoLeavePlans } = await import('#core/guest/demo-data.ts');
    const plans = demoLeavePlans(studentId, includeCanceled);
    if (plans) return plans;
  }
  // Fields not wanted are left out whole, since URLSearchParams would write undefined as the text
  // 'undefined'.
  const query = new URLSearchParams({
    ...(studentId && { studentId }),
    ...(includeCanceled && { includeCanceled: 'true' }),
  });
  const path = `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/attendance-leave-plans`;
  const answer = await request(query.size > 0 ? `${path}?${query}` : path, { signal });
  return readAnswer(leavePlans, answer, '长期请假数据格式无效。');
}
