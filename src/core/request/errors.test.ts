/*
 * Checks how a failed answer is read into its parts and which toast a failure leads to. The toast
 * module is replaced by mocks, so a test sees what would be shown, and tabs opened at chosen paths
 * show whether a 401 leaves the page.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { KelvoApiError, parseErrorEnvelope } from './errors.ts';
import { reportApiError } from './report-api-error.ts';

/**
 * `vi.mock` is moved above the imports, so the mocks its factory returns must be hoisted too.
 */
const toasts = vi.hoisted(() => ({ toastError: vi.fn(), keepToast: vi.fn() }));
vi.mock('#core/toasts.tsx', () => toasts);
afterEach(() => {
  toasts.toastError.mockReset();
  vi.unstubAllGlobals();
});

// Empty text counts as missing for code and message, but not for the request id: an own id of ''
// still wins over the header.
test.each([
  { body: { ok: false, error: '稍后再试' }, code: null, message: '稍后再试', requestId: 'header' },
  { body: { ok: false }, code: null, message: 'fallback', requestId: 'header' },
  { body: undefined, code: null, message: 'fallback', requestId: 'header' },
  { body: { error: { code: '', message: '', requestId: '' } }, code: null, message: 'fallback', requestId: '' },
  {
    body: { error: { code: 'A', message: 'm', requestId: 'own', details: [1] } },
    code: 'A',
    message: 'm',
    requestId: 'own',
  },
])('reads the error part of $body', ({ body, ...info }) => {
  const response = new Response(null, { status: 500, headers: { 'X-Request-Id': 'header' } });
  expect(parseErrorEnvelope(response, body, 'fallback')).toMatchObject(info);
});

const apiError = (status: number, message = 'm') =>
  new KelvoApiError({ code: null, message, requestId: null, details: null }, status);

test.each([
  { error: apiError(401), shown: '登录已过期' },
  { error: { httpStatus: 401 }, shown: '登录已过期' },
  { error: apiError(403), shown: undefined },
  { error: apiError(403), options: { silent403: false }, shown: '无权限执行此操作' },
  { error: apiError(409, '内容已变化'), shown: '内容已变化' },
  { error: apiError(500, '  '), shown: '操作失败，请稍后重试' },
  { error: new TypeError('Failed to fetch'), shown: '网络异常，请检查连接' },
  { error: { kind: 'network' }, shown: '网络异常，请检查连接' },
  { error: 'text', shown: '操作失败，请稍后重试' },
])('shows $shown for $error', ({ error, options, shown }) => {
  reportApiError(error, options);
  // With no toast the flattened calls are empty and the first is undefined, which is what the
  // silent 403 row expects.
  expect(toasts.toastError.mock.calls.flat()[0]).toBe(shown);
});

test('an expired session leads to the start page, unless it is shown or the caller says no', () => {
  const elsewhere = openTab('/workbench/class/roster');
  // Comes before the plain 401, because `replace` on this tab keeps its calls and would no longer
  // be untouched.
  reportApiError(apiError(401), { redirectOnUnauthorized: false });
  expect(elsewhere.location.replace).not.toHaveBeenCalled();
  reportApiError(apiError(401));
  expect(elsewhere.location.replace).toHaveBeenCalledWith('/workbench/');
  expect(toasts.keepToast).toHaveBeenCalledExactlyOnceWith('error', '登录已过期');
  // The trailing slash is stripped before the comparison, so this counts as the start page and
  // sign-in is offered there instead of a reload.
  const start = openTab('/workbench/');
  reportApiError(apiError(401));
  expect(start.location.replace).not.toHaveBeenCalled();
});
