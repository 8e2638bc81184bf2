import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { DAILY_WORK, readRows } from '#core/request/daily-work.ts';
import { createDataClient, type FailureWords } from '#core/request/data-client.ts';
import { readNumber } from '#core/request/read-number.ts';
import { textOf } from '#core/request/text-of.ts';
import type { LeavePlan } from '../contract/leave-plans.ts';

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
  if (studentId && isGuestPreview()) {
    const { demoLeavePlans } = await import('#core/guest/demo-data.ts');
    const plans = demoLeavePlans(studentId, includeCanceled);
    if (plans) return plans;
  }
  const query = new URLSearchParams({
    ...(studentId && { studentId }),
    ...(includeCanceled && { includeCanceled: 'true' }),
  });
  const path = `${DAILY_WORK}/classes/${encodeURIComponent(classId)}/attendance-leave-plans`;
  const answer = await request(query.size > 0 ? `${path}?${query}` : path, { signal });
  return readRows(answer, parseLeavePlan, '长期请假数据格式无效。');
}

const dayOf = (value: unknown) => /^\d{4}-\d{2}-\d{2}/.exec(textOf(value))?.[0];

function parseLeavePlan(row: Record<string, unknown>): LeavePlan | null {
  const id = textOf(row.id);
  const studentId = textOf(row.studentId);
  const startDate = dayOf(row.startDate);
  const endDate = dayOf(row.endDate);
  const status = textOf(row.status).toUpperCase();
  if (!id || !studentId || !startDate || !endDate || (status !== 'ACTIVE' && status !== 'CANCELED')) return null;
  const setBy = readNumber(row.setByUserId) ?? 0;
  return {
    id,
    studentId,
    startDate,
    endDate,
    reason: textOf(row.reason),
    status,
    setByUserId: Number.isInteger(setBy) && setBy > 0 ? setBy : null,
    createdAt: textOf(row.createdAt) || null,
    updatedAt: textOf(row.updatedAt) || null,
  };
}
