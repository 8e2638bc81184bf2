import { createClass, expect, newPhone, signInByCode, test } from './workbench.ts';

test.use({ withSample: true });

test('a visitor signs up for a public table, gets it, and begins her duty roster with it', async ({ page }) => {
  await page.goto('/resources/');
  await page.getByRole('link', { name: '五天值日表' }).click();
  const resourcePage = page.url();
  await page.getByRole('link', { name: '五天值日表.xlsx' }).click();
  const download = page.waitForEvent('download');
  await signInByCode(page, newPhone());
  expect((await download).suggestedFilename()).toBe('五天值日表.xlsx');
  await expect(page).toHaveURL(/\/workbench\/resources$/);

  await createClass(page);
  await page.goto(resourcePage);
  await page.getByRole('button', { name: '收藏' }).click();
  await expect(page.getByRole('button', { name: '收藏' })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('link', { name: '在线使用值日表' }).click();
  await page.getByRole('button', { name: '选择此模板创建' }).click();
  await page.getByRole('dialog').getByRole('button', { name: /创建/ }).last().click();
  await expect(page.getByRole('rowheader', { name: '关灯关窗' })).toBeVisible();

  await page.getByRole('link', { name: '资源专区' }).click();
  await expect(page.getByRole('region', { name: '我的公开资源' })).toContainText('第 1 版 · 已收藏');
});
