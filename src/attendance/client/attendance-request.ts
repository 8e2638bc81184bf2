import { DEMO_READ_ONLY_MESSAGE, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { KelvoApiError } from '#core/request/errors.ts';

const NAME = 'AttendanceApiError';

/** Why a roll could not be read or saved, where the page finds it out itself. */
export const attendanceFailure = (message: string, status: number | null = null, code: string | null = null) =>
  new KelvoApiError({ message, code }, status, NAME);

/** Anything else that fails speaks to developers. */
export const isAttendanceFailure = (error: unknown): error is KelvoApiError =>
  error instanceof KelvoApiError && error.name === NAME;

const CONFLICTS: Record<string, string> = {
  RESOURCE_STATE_CONFLICT: '该考勤记录当前不可修改，可能已经作废，请重新加载。',
  IDEMPOTENCY_KEY_REUSED: '保存内容已经变化，请重新加载后再提交。',
};

function wordsFor({ status, code, message }: KelvoApiError): string {
  if (status === 401) return '登录已过期，请重新登录。';
  if (status === 403) return '当前账号没有操作该班级考勤的权限。';
  if (status === 409) return CONFLICTS[code ?? ''] ?? '考勤数据已被其他人更新，请重新加载后再保存。';
  return message;
}

// The page says itself what went wrong, where the teacher is marking: no toast on top of it.
const words = { name: NAME, unreachable: '暂时无法连接考勤服务，请检查网络后重试。', wordsFor };
const request = createDataClient('考勤服务暂时不可用', () => {}, words);

/** The answer's `data`. Fails with nothing but an `attendanceFailure`, or the abort of its signal. */
export async function attendanceRequest(path: string, init: RequestInit = {}): Promise<unknown> {
  if (isGuestPreview() && (init.method ?? 'GET') !== 'GET') {
    requestGuestLogin();
    throw attendanceFailure(DEMO_READ_ONLY_MESSAGE, 403, 'LOCAL_DEMO_READ_ONLY');
  }
  const data = await request(`${DAILY_WORK}/${path}`, init);
  if (data === undefined) throw attendanceFailure('考勤服务返回数据异常。', 200);
  return data;
}
