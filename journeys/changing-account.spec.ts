import type { Page } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const LIN = '13800000001'; // with a personal account, and administrator of a school

const card = (page: Page) => page.getByRole('button', { name: '打开个人信息与设置' });
const accounts = (page: Page) => page.getByRole('menuitem', { name: '打开账号管理' });

test('a teacher changes to her school and to her role there; signing out leaves nothing of either', async ({
  page,
}) => {
  await signIn(page, LIN);
  await page.goto('/workbench/class/roster');
  const place = page.getByRole('navigation', { name: '当前位置' });
  await expect(place).toContainText('林晓雨');

  await card(page).click();
  await accounts(page).click();
  await page.getByRole('menuitemradio', { name: /青禾实验学校/ }).click();
  await expect(place).toContainText('青禾实验学校');
  await expect(page).toHaveURL(/\/workbench\/$/);

  // Her role by the keyboard alone: past the other account to the next role.
  const role = page.getByRole('menuitemradio', { name: /^班主任 · / }).first();
  await card(page).press('Enter');
  await expect(accounts(page)).toBeFocused();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowDown');
  await expect(role).toBeFocused();
  await page.keyboard.press('ArrowLeft');
  await expect(accounts(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(role).toHaveCount(0);
  await expect(card(page)).toBeVisible();
  await page.reload();
  await expect(place).toContainText('青禾实验学校');

  // The next mornings, in new windows: what they show of the school and of her class there has come along with the page.
  for (const className of ['初一1班', '初二5班']) {
    const later = await page.context().newPage();
    const asked: string[] = [];
    later.on('request', (request) => asked.push(new URL(request.url()).pathname));
    await later.goto('/workbench/');
    await expect(later.getByRole('navigation', { name: '当前位置' })).toContainText('青禾实验学校');
    const picker = later.getByLabel('我的班级');
    await expect(picker.locator(':checked')).toHaveText(className);
    expect(asked.filter((path) => path.includes('/roster/classes'))).toEqual([]);
    const loaded = later.waitForEvent('load');
    await picker.selectOption('初二5班');
    await loaded;
    await later.close();
  }

  // A page without clubs goes back to the class before the club, not to the first of the list.
  const withClub = await page.context().newPage();
  await withClub.goto('/workbench/');
  const loaded = withClub.waitForEvent('load');
  await withClub.getByLabel('我的班级').selectOption('合唱团 · 流动班');
  await loaded;
  await withClub.goto('/workbench/growth/reports');
  await expect(withClub.getByLabel('我的班级').locator(':checked')).toHaveText('初二5班');
  await withClub.close();

  await card(page).click();
  await page.getByRole('menuitem', { name: '退出登录' }).click();
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
  expect(await page.evaluate(() => sessionStorage.getItem('kelvo.selected-account-context'))).toBeNull();
});

test('whoever stays for what is not saved stays in her account', async ({ page }) => {
  await signIn(page, LIN);
  await page.goto('/workbench/class/observations');
  const note = page.getByRole('textbox', { name: '观察记录正文' });
  await note.fill('今天大扫除');
  const question = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await card(page).click();
  await accounts(page).click();
  await page.getByRole('menuitemradio', { name: /青禾实验学校/ }).click();
  await question;
  await page.getByRole('button', { name: '保存记录' }).click();
  await expect(page.getByText('观察记录已保存')).toBeVisible();
  await expect(note).toHaveValue('今天大扫除');
  await expect(page.getByRole('navigation', { name: '当前位置' })).toContainText('林晓雨');
});
