import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const seat = (page: Page, place: number) => page.locator('[data-student-cell]').nth(place);
const ranking = (page: Page) => page.getByRole('list', { name: '成长排行' });

/** The growth value of the student at a place in the room, as the ranking has it. */
async function growthOf(
  page: Page,
  place: number,
): Promise<{ name: string; row: ReturnType<Page['locator']>; value: number }> {
  const name = ((await seat(page, place).getAttribute('aria-label')) ?? '').replace('点评 ', '');
  const row = ranking(page).getByRole('listitem').filter({ hasText: name });
  const value = Number((await row.innerText()).match(/(-?\d+)\s*成长值/)?.[1]);
  return { name, row, value };
}

test('a praise by keyboard alone shows in the ranking', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/evaluate');
  await expect(seat(page, 0)).toBeVisible();
  const { name, row, value } = await growthOf(page, 9);

  await seat(page, 9).focus();
  await page.keyboard.press('Enter');
  const dialog = page.getByRole('dialog', { name: `点评${name}` });
  await dialog.getByRole('button', { name: /主动担当/ }).press('Enter');
  await expect(dialog.getByText('已点评「主动担当」')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
  await expect(seat(page, 9)).toBeFocused();
  await expect(row).toContainText(`${value + 3} 成长值`);
  await expect(page.getByRole('listitem').filter({ hasText: name }).first()).toContainText(/\d\d:\d\d/); // evaluated last
});

test('on a phone several are praised at once', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/evaluate');
  await page.getByRole('button', { name: '批量选择' }).click();
  for (const place of [0, 1, 9]) await seat(page, place).click();
  await expect(page.getByText('已选择 3 / 45 人')).toBeVisible();
  await page.getByRole('button', { name: '点评学生' }).click();
  const dialog = page.getByRole('dialog', { name: '点评 3 名学生' });
  await dialog
    .getByRole('button', { name: /帮助同学/ })
    .first()
    .click();
  await expect(page.getByText('已为 3 名学生点评「帮助同学」')).toBeVisible();
  await dialog.getByRole('button', { name: '关闭点评卡片' }).click();
  await expect(page.getByText('已选择 0 / 45 人')).toBeVisible();
});

test('the room and the table of a class stay as she left them', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/evaluate');
  const show = (view: string) => page.getByRole('radio', { name: view }).click();
  await page.getByRole('button', { name: '切换视角' }).click();
  await show('表格模式');
  await page.getByPlaceholder('搜索姓名、学号或首字母').fill('王');
  await page.getByRole('button', { name: '学生', exact: true }).click();
  const rows = await page.getByRole('row').allInnerTexts();
  await show('座位点名');
  await expect(page.getByText('学生视角')).toBeVisible();
  await show('表格模式');
  await expect(page.getByRole('row')).toHaveText(rows, { useInnerText: true });
});

test('a balance that was asked for before a redemption never shows after it', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/rewards?view=store');
  const student = page.getByLabel('选择兑换学生').locator('option').nth(1);
  await expect(student).toBeAttached();
  await page.getByLabel('选择兑换学生').selectOption({ index: 1 });
  const before = await student.innerText();

  let deliver = () => {};
  const later = new Promise<void>((resolve) => {
    deliver = resolve;
  });
  const asked = page.waitForRequest(/growth-balances$/);
  await page.route(
    /growth-balances$/,
    async (route) => {
      const response = await route.fetch();
      await later;
      await route.fulfill({ response }).catch(() => {}); // called off
    },
    { times: 1 },
  );
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await asked;
  await page.getByRole('listitem').filter({ hasText: '中性笔一支' }).getByRole('button', { name: '兑换发放' }).click();
  await page.getByRole('button', { name: '确认发放' }).click();
  await expect(student).not.toHaveText(before);
  const after = await student.innerText();
  deliver();
  await page.waitForTimeout(300);
  await expect(student).toHaveText(after);
});

test('of two who spend the same 星粒 the second is told, and an answer that was lost costs nothing twice', async ({
  page,
}) => {
  await signIn(page, '13800000001');
  const other = await openWindow(page);
  const beans = async (of: Page) =>
    Number((await of.getByLabel('选择兑换学生').locator('option').first().innerText()).match(/(\d+) 星粒/)?.[1]);
  const buy = (of: Page) =>
    of.getByRole('listitem').filter({ hasText: '风筝' }).getByRole('button', { name: '兑换发放' }).click();
  const confirm = (of: Page) => of.getByRole('button', { name: '确认发放' });

  await page.goto('/workbench/growth/rewards?view=store');
  await page.getByRole('button', { name: '添加奖品' }).click();
  const before = await beans(page);
  const price = Math.floor(before / 2) + 1;
  await page.getByLabel('奖品名称').fill('风筝');
  await page.getByLabel('星粒价格').fill(`${price}`);
  await page.getByLabel('库存').fill('5');
  await page.getByLabel('创建原因').fill('春天到了');
  await page.getByRole('button', { name: '保存奖品' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: '风筝' })).toContainText('库存 5');
  await other.goto('/workbench/growth/rewards?view=store');
  await buy(other);
  await expect(other.getByText(`当前服务端余额：${before} 星粒`)).toBeVisible();

  await buy(page);
  await page.route(
    /\/redemptions$/,
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await confirm(page).click();
  await expect(page.getByRole('status').filter({ hasText: `已扣除 ${price} 星粒并更新库存。` })).toBeVisible();
  expect(await beans(page)).toBe(before - price);

  await confirm(other).click();
  await expect(other.getByRole('dialog').getByText('星粒余额或库存已经变化，请刷新后重试。')).toBeVisible();
  await other.keyboard.press('Escape');
  await expect(other.getByRole('listitem').filter({ hasText: '风筝' }).first()).toContainText('库存 4');
});
