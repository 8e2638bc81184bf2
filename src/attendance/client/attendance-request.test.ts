/*
 * Checks that failures of the attendance service reach the teacher as an `AttendanceApiError` with
 * fitting words, and that guests and empty rolls send nothing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { openTab } from '#core/testing.ts';
import { attendanceRequest } from './attendance-request.ts';
import { submitAttendanceBatch } from './attendance-session.ts';

afterEach(() => {
  setGuestPreview(false);
  vi.unstubAllGlobals();
});

const answer = (status: number, error: unknown) => Response.json({ ok: false, error }, { status });

// Each answer is a function, so the rejected promise comes into being only when `fetch` is called.
// The expected objects name just the fields that matter: 401 and 403 replace the service's
// message, 409 goes by its code, and 500 keeps the words it came with. An HTML body falls back to
// the general message, and a successful answer without `data` still fails.
test.each<[() => Response | Promise<Response>, object]>([
  [() => answer(401, { message: 'x' }), { message: '登录已过期，请重新登录。', status: 401 }],
  [() => answer(403, { message: 'x' }), { message: '当前账号没有操作该班级考勤的权限。', status: 403 }],
  [() => answer(409, { code: 'VERSION_CONFLICT' }), { message: '考勤数据已被其他人更新，请重新加载后再保存。' }],
  [() => answer(409, { code: 'RESOURCE_STATE_CONFLICT' }), { message: expect.stringContaining('可能已经作废') }],
  [() => answer(409, { code: 'IDEMPOTENCY_KEY_REUSED' }), { message: '保存内容已经变化，请重新加载后再提交。' }],
  [() => answer(500, '数据库正在恢复'), { message: '数据库正在恢复', status: 500 }],
  [
    () => new Response('<html>', { status: 502, headers: { 'X-Request-Id': 'req_1' } }),
    { message: '考勤服务暂时不可用', status: 502, requestId: 'req_1' },
  ],
  [() => Response.json({ ok: true }), { message: '考勤服务返回数据异常。' }],
  [
    () => Promise.reject(new TypeError('Failed to fetch')),
    { message: '暂时无法连接考勤服务，请检查网络后重试。', status: null },
  ],
])('%s is told in words for the teacher', async (fetched, expected) => {
  vi.stubGlobal('fetch', async () => fetched());
  await expect(attendanceRequest('attendance/x')).rejects.toMatchObject({ name: 'AttendanceApiError', ...expected });
});

test('a guest saves nothing, and neither does an empty roll', async () => {
  const fetched = vi.fn();
  vi.stubGlobal('fetch', async () => fetched());
  const roll = { classId: 'c', date: '2026-09-01', sessionKey: 'morning' };
  // Asked before guest preview is switched on, so it is the empty roll that stops this one, not
  // the refusal for guests.
  expect(await submitAttendanceBatch({ ...roll, rows: [] }, 'key-12345')).toBeUndefined();
  openTab();
  setGuestPreview(true);
  const rows = [{ studentId: 's', status: 'LATE' as const, expectedVersion: 0 }];
  await expect(submitAttendanceBatch({ ...roll, rows }, 'key-12345')).rejects.toMatchObject({
    status: 403,
    code: 'LOCAL_DEMO_READ_ONLY',
  });
  // Covers both attempts above: neither the empty roll nor the refused one got as far as `fetch`.
  expect(fetched).not.toHaveBeenCalled();
});
