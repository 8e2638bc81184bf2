/*
 * Turns a failure of unknown shape into a sentence for the teacher. The HTTP status picks the
 * kind, and the kind picks the opening words, which are followed by the failure's own message or
 * the caller's fallback. A conflict with a known code gets a fixed sentence instead, and request
 * or unknown failures show the detail alone.
 */
import { isRecord } from '#core/is-record.ts';
import { messageOf } from '#core/request/errors.ts';
import { textOrNull } from '#core/request/text-of.ts';

type GrowthErrorKind = 'permission' | 'conflict' | 'system' | 'request' | 'unknown';

export function classifyGrowthError(failure: unknown): GrowthErrorKind {
  // A missing status becomes NaN, which fails each comparison below, so `instanceof Error` alone
  // then decides between request and unknown.
  const status = isRecord(failure) ? Number(failure.status) : 0;
  if (status === 401 || status === 403) return 'permission';
  if (status === 409) return 'conflict';
  if (status >= 500) return 'system';
  return status >= 400 || failure instanceof Error ? 'request' : 'unknown';
}

const CONFLICTS: Record<string, string> = {
  ALREADY_REVERSED: '这条成长记录已经撤销，请刷新后查看最新状态。',
  INSUFFICIENT_BEANS: '星粒余额或库存已经变化，请刷新后重试。',
};

/** The advice that many answers of the service end with: the words before the answer have given it. */
const ADVICE = /，请(刷新后|稍后|核对最新内容后)(重试|查看)。?$/;

/** What went wrong, as the teacher reads it. */
export function describeGrowthError(failure: unknown, fallback: string): string {
  // Null and primitives become an empty object, because destructuring null would throw.
  const { code, message } = (typeof failure === 'object' && failure ? failure : {}) as Record<string, unknown>;
  const detail = failure instanceof Error ? messageOf(failure, fallback) : textOrNull(message) || fallback;
  switch (classifyGrowthError(failure)) {
    case 'permission':
      return `当前账户没有执行此操作的权限。${detail}`;
    case 'conflict':
      // `hasOwn` keeps a code such as `toString` from matching an inherited property.
      if (typeof code === 'string' && Object.hasOwn(CONFLICTS, code)) return CONFLICTS[code] ?? detail;
      return `操作未完成：数据或状态已经变化，请刷新后重试。${detail.replace(ADVICE, '')}`;
    case 'system':
      return `成长激励服务暂时不可用，请稍后重试。${detail.replace(ADVICE, '')}`;
    default:
      return detail;
  }
}
