import type { Page } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const isCut = (page: Page) =>
  page.getByRole('table').evaluate(({ parentElement: box }) => box !== null && box.scrollWidth > box.clientWidth);

test('a class is printed whole, and nothing but the class', async ({ page }) => {
  await signIn(page, '13800000002');
  await page.goto('/workbench/class/roster');
  await page.getByRole('row').nth(55).waitFor();
  const paper = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
  expect(paper.match(/\/Type\s*\/Page\b/g)).toHaveLength(2);

  await page.emulateMedia({ media: 'print' });
  const box = page.getByRole('table').locator('..');
  expect(await box.evaluate((element) => element.scrollHeight - element.clientHeight)).toBe(0);
  for (const outside of [page.getByRole('navigation'), page.getByText('今日出勤', { exact: true })]) {
    await expect(outside.locator('visible=true')).toHaveCount(0);
  }
});

test('of scores in pages, paper gets all', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/data/grades?tab=scores');
  await page.getByRole('row').nth(40).waitFor();
  await page.evaluate(() => window.dispatchEvent(new Event('beforeprint')));
  await expect(page.getByRole('row')).toHaveCount(46);
  await page.evaluate(() => window.dispatchEvent(new Event('afterprint')));
  await expect(page.getByRole('row')).toHaveCount(41);
});

test('on the screen of a classroom columns are whole, stay where they are, and so does a dialog', async ({ page }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/roster');
  const offer = page
    .getByRole('button', { name: /的班级职务$/ })
    .filter({ hasText: '—' })
    .first();
  await offer.waitFor();
  const head = page.getByRole('columnheader', { name: '在校类型' });
  const before = await head.boundingBox();
  await offer.hover();
  await expect(page.getByText('添加职务').locator('visible=true')).toHaveCount(1);
  expect(await head.boundingBox()).toEqual(before);
  expect(await isCut(page)).toBe(false);

  await page
    .getByRole('button', { name: /^预览.+的学生档案卡片$/ })
    .first()
    .click();
  await expect(page.getByRole('complementary', { name: '学生档案卡片' })).toBeVisible();
  await expect(head).toBeHidden();
  expect(await isCut(page)).toBe(false);

  await page.getByRole('button', { name: '导入学生' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByRole('tab', { name: '文本导入' })).toHaveAttribute('aria-selected', 'true');
  const edge = (await dialog.boundingBox())?.y;
  await dialog.getByRole('tab', { name: '逐个添加' }).click();
  await expect(dialog.getByRole('tab', { name: '逐个添加' })).toHaveAttribute('aria-selected', 'true');
  expect((await dialog.boundingBox())?.y).toBe(edge);
});
