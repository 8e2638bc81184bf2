import { createClass, expect, signIn, test } from './workbench.ts';

test('a display is paired by phone, announced to, watched, locked and revoked', async ({ page, browser, baseURL }) => {
  const teacher = await signIn(page);
  await createClass(page);

  // The computer at the front of the room knows nobody.
  const room = await browser.newContext({ baseURL, viewport: { width: 1920, height: 1080 } });
  const display = await room.newPage();
  await display.goto('/student/screen');
  const code = display.getByRole('link', { name: '授权这台大屏的二维码' });
  await expect(code).toBeVisible();

  const pocket = await browser.newContext({ baseURL, viewport: { width: 390, height: 844 }, hasTouch: true });
  const phone = await pocket.newPage();
  await phone.goto((await code.getAttribute('href')) ?? '');
  await expect(phone.getByRole('heading', { name: '授权班级大屏' })).toBeVisible();
  await signIn(phone, teacher);
  await phone.reload();
  await phone.getByRole('button', { name: '确认授权大屏' }).click();
  await expect(phone.getByRole('heading', { name: '授权成功' })).toBeVisible();
  await pocket.close();
  await expect(display.getByRole('heading', { name: '初二3班' })).toBeVisible();

  await page.goto('/workbench/tools/display');
  await page.getByRole('button', { name: '发布班级公告' }).click();
  const hub = page.getByRole('dialog', { name: '发布班级公告' });
  await hub.getByRole('textbox', { name: /^公告内容/ }).fill('明天带圆规');
  await hub.getByRole('button', { name: '发布公告' }).click();
  await expect(display.getByRole('region', { name: '班级公告' })).toContainText('明天带圆规');
  await expect(hub.getByText('公告已发布')).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: '查看大屏' }).click();
  const detail = page.getByRole('dialog', { name: '设备详情' });
  await detail.getByRole('button', { name: '开始巡视' }).click();
  await expect(detail.getByText('实时巡视中')).toBeVisible();
  await detail.getByRole('button', { name: '停止巡视' }).click();
  await detail.getByRole('button', { name: '锁屏', exact: true }).click();
  await expect(display.getByText('大屏已锁定')).toBeVisible();
  await display.reload();
  await expect(display.getByText('大屏已锁定')).toBeVisible();
  await detail.getByRole('button', { name: '解除大屏锁定' }).click();
  await expect(display.getByText('大屏已锁定')).toBeHidden();
  await detail.getByRole('button', { name: '返回设备列表' }).click();

  await page.getByRole('button', { name: /^设备菜单/ }).click();
  await page.getByRole('menuitem', { name: '撤销授权' }).click();
  await expect(code).toBeVisible();
  expect(await display.content()).not.toContain('明天带圆规');
  await expect(page.getByText('当前班级没有扫码授权设备。')).toBeVisible();
  await room.close();
});
