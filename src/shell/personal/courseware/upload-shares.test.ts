/*
 * Tests the sending of shared files with a fake phone plugin, by its calls, the toasts and the
 * events of the tab. The module under test remembers sent ids and the request for an update from
 * one test to the next, so the order of the tests and their ids matter.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { storeSelectedAccount } from '#core/request/request-context.ts';
import { openTab } from '#core/testing.ts';
import { connectToastHost } from '#core/toasts.tsx';
import type { AndroidSharePlugin } from './android-share.ts';
import { uploadPendingShares, uploadShare } from './upload-shares.ts';

const toasts: string[] = [];
let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
  connectToastHost(({ message }) => toasts.push(message));
  toasts.length = 0;
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Each name serves as the id too, and `refusals` maps an id to the message its upload fails with.
 */
function phoneWith(names: string[], accountContextSupported: boolean, refusals: Record<string, string> = {}) {
  const uploadShare = vi.fn<AndroidSharePlugin['uploadShare']>(async ({ id }) => {
    if (refusals[id]) throw new Error(refusals[id]);
  });
  const items = names.map((name) => ({ id: name, name, size: 1 }));
  return { uploadShare, getPendingShares: async () => ({ items, accountContextSupported }) };
}

const updates = () => tab.events.filter((name) => name === 'kelvo:android-share-upload-updated').length;

test('an app that cannot upload for an account is asked to be renewed, once', async () => {
  const plugin = phoneWith(['a', 'b', 'c'], false);
  const onShares = vi.fn();
  await uploadPendingShares(plugin, onShares);
  await uploadPendingShares(plugin, onShares);
  expect(toasts).toEqual(['请更新 Android 应用后再上传分享文件，待上传文件会保留在本机。']);
  expect(onShares).not.toHaveBeenCalled();
  expect(plugin.uploadShare).not.toHaveBeenCalled();
});

test('shares go one after the other for the selected account until one may not be uploaded', async () => {
  storeSelectedAccount('account');
  const plugin = phoneWith(['a', 'b', 'c', 'd'], true, { b: '磁盘已满', c: '会话已失效' });
  const onShares = vi.fn();
  // The second call finds the first under way and returns at once.
  await Promise.all([uploadPendingShares(plugin, onShares), uploadPendingShares(plugin, onShares)]);
  expect(onShares).toHaveBeenCalledOnce();
  // 磁盘已满 lets the loop go on to c; 会话已失效 matches the sign-in pattern and ends it before d.
  expect(plugin.uploadShare.mock.calls).toEqual(['a', 'b', 'c'].map((id) => [{ id, accountId: 'account' }]));
  expect(toasts).toEqual([
    '正在上传「a」…',
    '「a」已上传到课件传递空间',
    '正在上传「b」…',
    '磁盘已满',
    '正在上传「c」…',
    '会话已失效',
  ]);
  // One each for a and b: the return after c comes before its event.
  expect(updates()).toBe(2);
});

test('a share that the teacher tries again while it is on its way, or has gone, is sent once', async () => {
  const plugin = phoneWith(['slides'], true);
  const share = { id: 'slides', name: 'slides', size: 1 };
  // Both calls share one promise, which stays stored after success and also answers the later
  // call.
  await Promise.all([uploadPendingShares(plugin, () => {}), uploadShare(plugin, share)]);
  await uploadPendingShares(plugin, () => {});
  expect(plugin.uploadShare).toHaveBeenCalledOnce();
});
