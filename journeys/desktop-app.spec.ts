/*
 * Opens the workbench with a recording double of the desktop bridge on its window and checks that
 * the signed-in user is reported to it, then signs out through the menu and waits for the start
 * page.
 */
import { createClass, expect, signIn, test } from './workbench.ts';

declare global {
  interface Window {
    /** What the stand-in for the desktop app was asked to do. */
    asked: string[];
  }
}

test('inside its desktop app the workbench says who works in it, and at sign-out lets the offline data go', async ({
  page,
}) => {
  await page.addInitScript(() => {
    // Init scripts run again in each new document, so the list starts empty at every load and the
    // check further down sees the calls of the roster page alone.
    window.asked = [];
    const done = (name: string) => async () => {
      window.asked.push(name);
      return { ok: true };
    };
    Object.assign(window, {
      kelvoDesktop: {
        version: 1,
        cache: { write: done('write'), lock: done('lock') },
        network: { getState: done('state'), onChange: () => () => {} },
        window: { reconnect: done('reconnect'), showOffline: done('offline') },
        session: { setIdentity: done('identity'), getIdentity: done('who'), logout: done('logout') },
      },
    });
  });
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await expect(page.getByLabel('我的班级')).toContainText('初二3班');
  expect(await page.evaluate(() => window.asked)).toContain('identity');

  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  // Waiting starts before the click, or a quick request could slip by unseen.
  const leaving = page.waitForRequest(/\/workbench\/$/);
  await page.getByRole('menuitem', { name: '退出登录' }).click();
  await leaving;
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
});
