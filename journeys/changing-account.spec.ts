import type { Page } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const LIN = '13800000001'; // with a personal account, and administrator of a school

async function chooseInAccountMenu(page: Page, entry: string | RegExp) {
  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  await page.getByRole('menuitem', { name: '打开账号管理' }).click();
  await page.getByRole('menuitemradio', { name: entry }).first().click();
}

test('a teacher changes to her school and to her role there; signing out leaves nothing of either', async ({
  page,
}) => {
  await signIn(page, LIN);
  await page.goto('/workbench/class/roster');
  const place = page.getByRole('navigation', { name: '当前位置' });
  await expect(place).toContainText('林晓雨');

  await chooseInAccountMenu(page, /^青禾实验学校/);
  await expect(place).toContainText('青禾实验学校');
  await expect(page).toHaveURL(/\/workbench\/$/);
  await chooseInAccountMenu(page, '班主任');
  await expect(page.getByRole('button', { name: '打开个人信息与设置' })).toBeVisible();
  await page.reload();
  await expect(place).toContainText('青禾实验学校');

  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  await page.getByRole('menuitem', { name: '退出登录' }).click();
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
  expect(await page.evaluate(() => sessionStorage.getItem('kelvo.selected-account-context'))).toBeNull();
});
