import { isRecord } from '#core/is-record.ts';
import { keepToast, toastError } from '#core/toasts.tsx';
import { keepPageForSignIn, offerSignIn } from './session-over.ts';

interface ReportOptions {
  /** Return to the start page after a 401, unless that loses something: then she signs in over the page. Default: yes. */
  redirectOnUnauthorized?: boolean;
  /** A 403 is shown only when this is false. */
  silent403?: boolean;
}

const SESSION_OVER = '登录已过期';

/**
 * Shows a person what they should know of a failed request. The data client has already called this
 * for its own failures; other callers leave aborts out themselves.
 */
export function reportApiError(error: unknown, options: ReportOptions = {}): void {
  const failure = isRecord(error) ? error : {};
  const status = [failure.status, failure.httpStatus].find((value) => typeof value === 'number');

  if (status === 401) {
    const mayLeave = options.redirectOnUnauthorized !== false;
    if (mayLeave && keepPageForSignIn()) return;
    toastError(SESSION_OVER);
    if (mayLeave) returnToStartPage();
  } else if (status === 403) {
    if (options.silent403 === false) toastError('无权限执行此操作');
  } else if (
    status === 0 ||
    failure.code === 'NETWORK_ERROR' ||
    failure.kind === 'network' ||
    error instanceof TypeError // what fetch throws when the network fails
  ) {
    toastError('网络异常，请检查连接');
  } else {
    const message = typeof failure.message === 'string' ? failure.message : '';
    toastError(message.trim() === '' ? '操作失败，请稍后重试' : message);
  }
}

function returnToStartPage(): void {
  if (typeof window === 'undefined') return;
  if (window.location.pathname.replace(/\/+$/, '') === '/workbench') {
    offerSignIn();
    return;
  }
  keepToast('error', SESSION_OVER);
  window.location.replace('/workbench/');
}
