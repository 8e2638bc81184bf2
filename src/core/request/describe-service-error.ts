/*
 * Turns a failure of any shape into what a panel shows. The status picks tone and title: 401, 403
 * and 409 have their own, and a missing or other status gets the general error. The description is
 * the failure's own message, or the caller's fallback when that is blank.
 */
import { isRecord } from '#core/is-record.ts';
import { messageOf } from './errors.ts';

export interface ServiceErrorVerdict {
  tone: 'permission' | 'conflict' | 'error';
  title: string;
  description: string;
  status: number | null;
  code: string | null;
}

/** For guests, in place of "no access": they have no account yet. */
export const SIGN_IN_FIRST = { title: '登录后可查看', description: '登录后，这里显示你自己班级的内容。' };

const FORBIDDEN_BY_CODE: Record<string, { title: string; description: string }> = {
  CHECKIN_FORBIDDEN: {
    title: '当前无法查看班级任务',
    description:
      '服务端未授予当前账号该班级的任务管理范围。请先确认当前班级和账号选择正确；如仍无法访问，请联系组织管理员在“访问授权”中核验班级负责人或协作者授权是否有效，再刷新页面。',
  },
  GUEST_READ_UNAVAILABLE: SIGN_IN_FIRST,
};

/** What a StatusPanel says of any failure: a thrown error, an unavailable result, or a page's own record of either. */
export function describeServiceError(failure: unknown, fallbackMessage: string): ServiceErrorVerdict {
  const { httpStatus, status: ownStatus, code: anyCode, message } = isRecord(failure) ? failure : {};
  const anyStatus = httpStatus ?? ownStatus;
  // A status that is text, such as "403", becomes null and so ends in the general error.
  const status = Number.isInteger(anyStatus) ? (anyStatus as number) : null;
  const code = typeof anyCode === 'string' ? anyCode : null;
  const given = failure instanceof TypeError ? messageOf(failure, '') : message;
  const description = typeof given === 'string' && given.trim() ? given : fallbackMessage;

  const verdict = (tone: ServiceErrorVerdict['tone'], title: string) => ({ tone, title, description, status, code });
  if (status === 401) return verdict('permission', '登录状态已失效');
  // Spread last, the entry for a known code replaces title and description but keeps the tone. An
  // unknown code finds undefined, which spreads to nothing.
  if (status === 403) return { ...verdict('permission', '当前账号无权访问'), ...FORBIDDEN_BY_CODE[code ?? ''] };
  if (status === 409) return verdict('conflict', '数据已被其他人更新');
  return verdict('error', '服务暂时不可用');
}
