import { DEMO_READ_ONLY_MESSAGE, isDemoData, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { isAbortError, KelvoApiError } from '#core/request/errors.ts';
import { createDataClient } from '#core/request/transport.ts';
import { DAILY_WORK } from './daily-work.ts';

/** Why a roll could not be read or saved. The message is meant for the person at the screen. */
export class AttendanceApiError extends Error {
  override readonly name = 'AttendanceApiError';
  readonly status: number | null;
  readonly code: string | null;
  readonly requestId: string | null;
  readonly details: unknown;

  constructor(
    message: string,
    status: number | null = null,
    code: string | null = null,
    requestId: string | null = null,
    details: unknown = null,
  ) {
    super(message);
    this.status = status;
    this.code = code;
    this.requestId = requestId;
    this.details = details;
  }
}

const CONFLICTS: Record<string, string> = {
  RESOURCE_STATE_CONFLICT: '该考勤记录当前不可修改，可能已经作废，请重新加载。',
  IDEMPOTENCY_KEY_REUSED: '保存内容已经变化，请重新加载后再提交。',
};

function messageFor({ status, code, message }: KelvoApiError): string {
  if (status === 401) return '登录已过期，请重新登录。';
  if (status === 403) return '当前账号没有操作该班级考勤的权限。';
  if (status === 409) return CONFLICTS[code ?? ''] ?? '考勤数据已被其他人更新，请重新加载后再保存。';
  return message;
}

// The page says itself what went wrong, where the teacher is marking: no toast on top of it.
const request = createDataClient('考勤服务暂时不可用', () => {});

/** The answer's `data`. Fails with nothing but an `AttendanceApiError`, or the abort of its signal. */
export async function attendanceRequest(path: string, init: RequestInit = {}): Promise<unknown> {
  if (isDemoData() && (init.method ?? 'GET') !== 'GET') {
    requestGuestLogin();
    throw new AttendanceApiError(DEMO_READ_ONLY_MESSAGE, 403, 'LOCAL_DEMO_READ_ONLY');
  }
  const data = await request(`${DAILY_WORK}/${path}`, init).catch((error: unknown) => {
    if (isAbortError(error)) throw error;
    if (!(error instanceof KelvoApiError)) throw new AttendanceApiError('暂时无法连接考勤服务，请检查网络后重试。');
    throw new AttendanceApiError(messageFor(error), error.status, error.code, error.requestId, error.details);
  });
  if (data === undefined) throw new AttendanceApiError('考勤服务返回数据异常。', 200);
  return data;
}
