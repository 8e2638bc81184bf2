import type { Page } from '@playwright/test';
import { changeAccount, expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const CLASS = '初一2班';
const DAYS = ['周一', '周二', '周三', '周四', '周五'];
const PERIODS = [1, 2, 3, 4, 5, 6, 7, 8];
const timetable = DAYS.flatMap((day) => PERIODS.map((period) => `${day} 第${period}节 ${day}课${period}`));

const lesson = (page: Page, name: string) => page.getByRole('button', { name: `${name}，点击编辑` });

async function openTimetable(page: Page) {
  await page.goto('/workbench/tools/timetable');
  await page.getByLabel('切换班级').selectOption(CLASS);
  await expect(page.getByRole('button', { name: /^周一第1节：/ })).toBeVisible();
}

test('a timetable of 40 lessons is pasted by the homeroom teacher, and the school sees it', async ({
  page,
  browser,
  baseURL,
}) => {
  await signIn(page, '13800000002');
  await openTimetable(page);
  await page.getByRole('button', { name: '导入', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: '导入课表' });
  const text = dialog.getByLabel('课表文本导入内容');
  const replace = dialog.getByRole('button', { name: '导入并替换' });
  await text.fill([...timetable, '周六 上午 书法'].join('\n'));
  await expect(dialog.getByText('第 41 行无法识别：「周六 上午 书法」')).toBeVisible();
  await expect(replace).toBeDisabled();
  await text.fill(timetable.join('\n'));
  await expect(dialog.getByText('已识别 40 节课，导入将替换现有课表。')).toBeVisible();
  await replace.click();
  await expect(dialog).toHaveCount(0);
  await expect(lesson(page, '周五第8节：周五课8')).toBeVisible();

  const elsewhere = await browser.newContext({ baseURL });
  const colleague = await elsewhere.newPage();
  await signIn(colleague, '13800000001');
  await colleague.goto('/workbench/');
  await changeAccount(colleague, '青禾实验学校');
  await openTimetable(colleague);
  await expect(lesson(colleague, '周一第1节：周一课1')).toBeVisible();
  await expect(lesson(colleague, '周五第8节：周五课8')).toBeVisible();
  await elsewhere.close();
});
