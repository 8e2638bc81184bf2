import type { FrameLocator, Page } from '@playwright/test';
import { wechatStandIn } from '../src/service/platforms/stand-in/wechat.ts';
import { createClass, expect, loginDialog, signIn, testWithPlatforms } from './workbench.ts';

const { platforms, app, troubles } = wechatStandIn();

const test = testWithPlatforms(platforms, { WECHAT_APP: `${app.id}:${app.secret}` });

/** Holds a phone before the code, and presses there. */
async function scan(shown: Page | FrameLocator, page: Page, who: string) {
  const opened = page.context().waitForEvent('page');
  await shown.getByAltText('二维码').click();
  const phone = await opened;
  await expect(shown.getByText('扫描成功')).toBeVisible();
  await phone.getByRole('link', { name: who }).click();
  await phone.close();
}

test('a teacher scans the code in the dialog; one that WeChat refuses is said there, and the next one works', async ({
  page,
}) => {
  await page.goto('/workbench/?invitation=some-token');
  const frame = page.frameLocator('iframe[title="微信扫码登录"]');
  const [outer, code] = [page.getByTitle('微信扫码登录'), frame.getByAltText('二维码')];
  await expect(code).toBeVisible();
  const [room, size] = [await outer.boundingBox(), await code.boundingBox()];
  expect(size?.y).toBeGreaterThanOrEqual(room?.y ?? 0);
  expect((size?.y ?? 0) + (size?.height ?? 0)).toBeLessThan((room?.y ?? 0) + (room?.height ?? 0));
  expect(size?.x).toBeGreaterThanOrEqual(room?.x ?? 0);
  expect((size?.x ?? 0) + (size?.width ?? 0)).toBeLessThan((room?.x ?? 0) + (room?.width ?? 0));

  troubles.add('授权码被拒绝');
  await scan(frame, page, '小雨');
  await expect(frame.getByText('请刷新二维码后重新扫码')).toBeVisible();
  troubles.clear();
  await loginDialog(page).getByRole('button', { name: '刷新二维码' }).click();
  await scan(frame, page, '小雨');
  await expect(page.getByRole('navigation').first()).toBeVisible();
  await expect(loginDialog(page)).toHaveCount(0);
  expect((await (await page.request.get('/api/me')).json()).user.displayName).toBe('小雨');
});

test('she binds her WeChat and confirms with it in a window of its own; the page says what went wrong there', async ({
  page,
}) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  await page.getByRole('menuitem', { name: '设置', exact: true }).click();
  const settings = page.getByRole('dialog', { name: '设置' });
  const scanIn = async (button: string, who: string) => {
    const opened = page.waitForEvent('popup');
    await page.getByRole('button', { name: button }).click();
    await scan(await opened, page, who);
  };

  await scanIn('绑定微信', '小雨');
  await expect(settings.getByText('该微信已绑定其他账号')).toBeVisible();
  await scanIn('绑定微信', '木子');
  await expect(settings.getByText('微信绑定成功')).toBeVisible();

  await settings.getByRole('button', { name: '删除账号资料' }).click();
  const deletion = page.getByRole('dialog', { name: '删除账号资料', exact: true });
  await deletion.getByText('微信扫码').click();
  await scanIn('打开扫码验证', '小雨');
  await expect(deletion.getByText('这不是当前账号绑定的微信')).toBeVisible();
  await scanIn('打开扫码验证', '木子');
  await expect(deletion.getByText('微信扫码验证通过')).toBeVisible();
});
