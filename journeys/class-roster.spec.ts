import type { Page } from '@playwright/test';
import { createClass, expect, signIn, test } from './workbench.ts';

/** A new teacher with one class, on the page of its roster. */
async function openRoster(page: Page, className: string) {
  await signIn(page);
  await createClass(page, className);
  await page.goto('/workbench/class/roster');
}

test('a class is made, renamed, deleted and brought back, and the class picker knows', async ({ page }) => {
  await openRoster(page, '初二3班');
  const picker = page.getByLabel('我的班级');
  await expect(page.getByText('还没有学生，快来添加吧！')).toBeVisible();

  await page.getByRole('button', { name: '新建班级' }).click();
  const creation = page.getByRole('dialog', { name: '新建班级' });
  await creation.getByLabel('班级名称').fill('  ');
  await page.keyboard.press('Enter');
  await expect(creation).toContainText('班级名称长度应为 1 至 20 个字符。');
  await creation.getByLabel('班级名称').fill('初二9班');
  await page.keyboard.press('Enter');
  await expect(creation).toHaveCount(0);
  await expect(picker.locator('option:checked')).toHaveText('初二9班'); // it is filled next

  await page.getByRole('button', { name: '编辑班级' }).click();
  await page.getByRole('dialog').getByLabel('班级名称').fill('初二9班（实验）');
  await page.keyboard.press('Enter');
  await expect(picker).toContainText('初二9班（实验）');

  await page.getByRole('button', { name: '更多班级操作' }).click();
  await page.getByRole('menuitem', { name: '删除班级' }).click();
  await page.getByRole('button', { name: '移入回收站' }).click();
  await page.getByRole('button', { name: '确认移入回收站？' }).click();
  await expect(picker).toContainText('初二3班');
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.getByRole('button', { name: '更多班级操作' }).click();
  await page.getByRole('menuitem', { name: '回收站' }).click();
  await page.getByRole('button', { name: '恢复' }).click();
  await expect(page.getByText('“初二9班（实验）”已恢复到班级列表。')).toBeVisible();
  await page.getByRole('link', { name: '返回学生名册' }).click();
  await expect(picker).toContainText('初二3班');
});
