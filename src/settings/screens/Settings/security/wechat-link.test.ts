/*
 * Tests how a WeChat binding ends: which failures are read from the returning window's address,
 * which scan addresses are accepted, and how the waiting loop finishes. The windows are plain
 * objects and the statuses come from a list, so neither a browser window nor the service is
 * needed.
 */
import { expect, test, vi } from 'vitest';
import type { AccountSecurityStatus } from '#core/account/account-security.ts';
import { readWechatLinkFailure, waitForWechatLink } from './wechat-link.ts';
import { wechatAddress } from './wechat-popup.ts';

const HERE = 'https://school.test';

// "toString" is a name every plain object inherits; it has to get the general message like any
// unknown reason.
test.each([
  ['?wechat_link=failed&reason=identity_conflict', '该微信已绑定其他账号，请使用其他微信，或先解除原账号绑定'],
  ['?wechat_link=failed&reason=provider_denied', '已取消微信授权，可以重新扫码'],
  ['?wechat_link=failed&reason=toString', '微信绑定失败，请重新扫码'],
  ['?wechat_link=failed', '微信绑定失败，请重新扫码'],
  ['', null],
])('WeChat sends the window back with "%s"', (query, message) => {
  expect(readWechatLinkFailure(`${HERE}/wechat-done.html${query}`, HERE)).toBe(message);
  // The same query on another origin says nothing about the binding.
  expect(readWechatLinkFailure(`https://elsewhere.test/${query}`, HERE)).toBeNull();
});

// The third address begins with the allowed origin as text but has another host, so comparing only
// the beginning would let it through.
test.each([
  ['https://open.wechat.test/qr?state=1', true],
  ['http://open.wechat.test/qr', false],
  ['https://open.wechat.test.thief.test/qr', false],
  ['javascript:alert(1)', false],
  [undefined, false],
])('the scan page may be %s: %s', (address, isGood) => {
  const check = () => wechatAddress(address, 'https://open.wechat.test');
  if (isGood) expect(check()).toBe(address);
  else expect(check).toThrow('微信扫码地址无效');
});

/**
 * Each status request takes the next entry of `linked`, and false once the list is empty. The
 * short times make a timeout come after about 50 ms.
 */
const wait = (popup: object, linked: boolean[], handle = new AbortController()) => {
  const loadStatus = vi.fn(async () => ({ wechatLinked: linked.shift() ?? false }) as AccountSecurityStatus);
  return waitForWechatLink({
    popup: { closed: false, location: { href: 'about:blank' }, ...popup } as Window,
    signal: handle.signal,
    workbenchOrigin: HERE,
    loadStatus,
    longestMs: 50,
    intervalMs: 5,
  });
};

test('the wait ends with the binding, or says why there is none', async () => {
  expect(await wait({}, [false, true])).toMatchObject({ wechatLinked: true });
  // The window is closed, yet the first status already says bound, and that wins. In the next case
  // the first answer is false, so the closed window ends the wait before the second is asked for.
  expect(await wait({ closed: true }, [true])).toMatchObject({ wechatLinked: true });
  await expect(wait({ closed: true }, [false, true])).rejects.toThrow('扫码窗口已关闭，尚未确认绑定成功');
  await expect(wait({}, [])).rejects.toThrow('扫码等待已超时');
  const failed = { location: { href: `${HERE}/wechat-done.html?wechat_link=failed` } };
  await expect(wait(failed, [true])).rejects.toThrow('微信绑定失败');
  const handle = new AbortController();
  const stopped = wait({}, [], handle);
  // Aborts while the loop is still waiting; the promise has to reject with the signal's own
  // reason.
  handle.abort(new Error('stopped'));
  await expect(stopped).rejects.toThrow('stopped');
});
