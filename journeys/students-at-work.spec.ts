import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

async function openRoster(page: Page) {
  await page.goto('/workbench/class/roster');
  await expect(page.getByRole('row')).toHaveCount(56);
}

const names = (page: Page) => page.locator('tbody .kit-name');
const officesOf = (page: Page, row: number) => page.locator('tbody tr').nth(row).getByRole('cell').nth(1);

test('a student is found while an input method writes, and changed without a mouse', async ({ page, context }) => {
  await signIn(page, '13800000002');
  await openRoster(page);

  const search = page.getByPlaceholder('搜索姓名、学号或首字母');
  await search.focus();
  const keyboard = await context.newCDPSession(page);
  await keyboard.send('Input.imeSetComposition', { text: 'wang', selectionStart: 4, selectionEnd: 4 });
  await expect(search).toHaveValue('wang');
  await expect(names(page)).toHaveCount(55); // half a word looks for nobody
  await keyboard.send('Input.insertText', { text: '王' });
  await expect(names(page).first()).toHaveText(/^王/);
  await expect(page).toHaveURL(/q=/);
  await page.reload();
  await expect(search).toHaveValue('王');
  await expect(names(page).first()).toHaveText(/^王/);

  const [student = ''] = await names(page).allTextContents();
  await page.getByRole('button', { name: `预览${student}的学生档案卡片` }).focus();
  await page.keyboard.press('Enter');
  const panel = page.getByRole('complementary', { name: '学生档案卡片' });
  await expect(panel).toBeFocused();
  const dormitory = panel.getByRole('button', { name: '编辑字段' }).last();
  await dormitory.focus();
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('编辑字段值')).toBeFocused();
  await page.keyboard.type('1号楼 101');
  await page.keyboard.press('Enter');
  await expect(panel).toContainText('1号楼 101');
  await expect(dormitory).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(panel).toHaveCount(0);
  await expect(page.getByRole('button', { name: `预览${student}的学生档案卡片` })).toBeFocused();
});

test('who gives an office a moment later is told, and takes none away', async ({ page }) => {
  await signIn(page, '13800000002');
  const other = await openWindow(page);
  for (const tab of [page, other]) {
    await openRoster(tab);
    await tab.locator('tbody tr').nth(1).hover();
    await officesOf(tab, 1).getByRole('button').click();
  }
  await page.getByRole('button', { name: '生活委员' }).click();
  await expect(officesOf(page, 1)).toHaveText('生活委员');

  await other.getByRole('button', { name: '体育委员' }).click();
  await expect(other.getByRole('alert')).toContainText('内容已在别处更新');
  await expect(officesOf(other, 1)).toHaveText('生活委员');
  await other.getByRole('button', { name: '体育委员' }).click();
  await expect(officesOf(other, 1)).toHaveText('生活委员体育委员');
});

test('the letters beside the names follow the list, and the next page begins at its top', async ({ page }) => {
  await signIn(page, '13800000002');
  await page.goto('/workbench/class/roster?sort=NAME');
  await expect(page.getByRole('row')).toHaveCount(56);
  const letter = page.getByRole('navigation', { name: '按姓名首字母定位' }).locator('[aria-current]');
  await expect(letter).toHaveText(/[A-D]/);
  await page.locator('tbody tr').last().scrollIntoViewIfNeeded();
  await expect(letter).toHaveText(/[L-Z]/);

  await page.evaluate(() => window.scrollTo(0, 999));
  await page.getByRole('link', { name: '工作台' }).first().click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('周明远');
  await expect.poll(() => page.evaluate(() => window.scrollY)).toBe(0);
});

test('on a phone, the way back from a student leads to where she stands in the list', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await signIn(page, '13800000002');
  await page.goto('/workbench/class/roster');
  const students = page.locator('main li');
  await expect(students).toHaveCount(55);
  const student = students.nth(40);
  await student.scrollIntoViewIfNeeded();
  await expect(student).toBeInViewport();
  await student.getByRole('link', { name: /的完整档案$/ }).click();
  await expect(page.getByRole('heading', { level: 1 })).toContainText('在读');
  await page.goBack();
  await expect(student).toBeInViewport();
});
