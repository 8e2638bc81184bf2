import { createClass, expect, signIn, test } from './workbench.ts';

test('a lesson cancelled today is there again next week, and today once that is taken back', async ({ page }) => {
  await signIn(page);
  await createClass(page, '初二3班');
  await page.clock.setFixedTime(new Date(2026, 8, 7, 9)); // a Monday
  await page.goto('/workbench/');

  const own = page.locator('section', { has: page.getByRole('heading', { name: '我的课表' }) });
  await own.getByRole('button', { name: '添加周一第3节课程' }).press('Enter');
  await page.getByLabel('学科').selectOption('数学');
  await page.getByRole('button', { name: '加入课表' }).click();
  const lesson = own.getByRole('button', { name: '数学 初二3班' });
  await expect(lesson).toBeFocused();

  await lesson.press('Enter');
  const editor = page.getByRole('dialog', { name: '编辑个人课程' });
  await editor.getByLabel('课程类型').selectOption('单日停课');
  await editor.getByLabel('要调整的循环课程').selectOption('周一 · 数学 · 第3节');
  const saved = page.waitForResponse((answer) => answer.request().method() === 'PUT');
  await editor.getByRole('button', { name: '保存到个人课表' }).click();
  await expect(editor).toHaveCount(0);
  await saved;

  await page.reload();
  await expect(lesson).toBeVisible(); // every week but this
  await own.getByRole('radio', { name: '日' }).click();
  const ofDay = own.getByRole('listitem').filter({ hasText: '初二3班' });
  await expect(ofDay).toContainText('已停课');
  await expect(own.getByText('共 0 节教学安排')).toBeVisible();
  for (let day = 0; day < 7; day += 1) await own.getByRole('button', { name: '后一天' }).click();
  await expect(ofDay).toContainText('待上课');

  await own.getByRole('button', { name: '回到今天' }).click();
  await ofDay.getByRole('button').click();
  await editor.getByRole('button', { name: '删除' }).click();
  await expect(ofDay).not.toContainText('已停课');
});

test('a course is there where it was added, also on a day that only its class has moved', async ({ page }) => {
  await signIn(page);
  await createClass(page, '初二3班');
  await page.clock.setFixedTime(new Date(2026, 8, 9, 9)); // a Wednesday
  await page.goto('/workbench/tools/timetable');
  await page.getByRole('link', { name: '9月9日 调课映射' }).click();
  await page.getByLabel('原因').fill('运动会');
  await page.getByRole('button', { name: '添加映射' }).click();
  await expect(page.getByText('调课调休已保存。')).toBeVisible();

  await page.goto('/workbench/tools/personal-timetable');
  await page.getByRole('button', { name: '添加周三第3节课程' }).click();
  const slot = page.getByRole('dialog', { name: '安排这节课' });
  await expect(slot.getByText('9月9日按周一课表')).toBeVisible();
  await slot.getByLabel('学科').selectOption('数学');
  const saved = page.waitForResponse((answer) => answer.request().method() === 'PUT');
  await slot.getByRole('button', { name: '加入课表' }).click();
  await saved;
  await page.reload();
  await expect(page.getByRole('button', { name: '数学 初二3班' })).toHaveCount(2); // on Monday, too
  await page.getByRole('radio', { name: '日' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: '数学 · 按周一课表' })).toBeVisible();
});
