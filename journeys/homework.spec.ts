import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const TEACHER = '13800000001';
const register = (page: Page) => page.getByRole('group', { name: '按学号登记完成状态' });
const student = (page: Page, number: string) =>
  register(page).getByRole('button', { name: new RegExp(`^班内学号 ${number}，`) });

test("a morning's homework: set, pressed on as fast as one can, with a note, and found again in the roster", async ({
  page,
}) => {
  await signIn(page, TEACHER);
  await page.goto('/workbench/tasks/assignments');
  await page.getByRole('button', { name: '新建作业或任务' }).click();
  const creation = page.getByRole('dialog', { name: '新建作业或任务' });
  await creation.getByRole('button', { name: '发布作业' }).click();
  await expect(creation.getByRole('alert')).toHaveText('请选择至少一个班级并填写任务名称。');
  await creation.getByLabel('名称').fill('背诵第三课');
  await page.keyboard.press('Enter');
  await expect(creation).toHaveCount(0);
  await page.getByRole('button', { name: /^背诵第三课/ }).click();

  const done = page.getByText('名学生已完成');
  await expect(done).toContainText('0 / 45');
  await student(page, '02').focus();
  for (const state of ['已完成', '缺交']) {
    await page.keyboard.press('Enter');
    await expect(student(page, '02')).toHaveAccessibleName(new RegExp(`当前${state}`));
  }
  for (const number of ['01', '03', '04', '05']) await student(page, number).click();
  await expect(done).toContainText('4 / 45');

  const second = register(page)
    .getByRole('button', { name: /点击添加快速备注$/ })
    .nth(1);
  const name = await second.textContent();
  await second.click();
  const note = page.getByRole('dialog', { name: `快速备注 ${name}` });
  await note.getByLabel('备注').fill('本子忘在家里');
  await note.getByRole('button', { name: '保存备注' }).click();
  await expect(page.getByText(`已保存 ${name} 的备注。`)).toBeVisible();

  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: '导出' }).click();
  const file = await saving;
  expect(file.suggestedFilename()).toBe('背诵第三课-提交明细.csv');
  expect(await readFile(await file.path(), 'utf8')).toContain(`"${name}","20250302","缺交",""`);

  await page.getByRole('button', { name: '撤回' }).click();
  await expect(page.getByText('任务已撤回，学生端已停止显示。')).toBeVisible();
  await expect(student(page, '02')).toBeDisabled();
  await page.getByRole('button', { name: '发布', exact: true }).click();
  await expect(student(page, '02')).toBeEnabled();

  await page.goto('/workbench/class/roster');
  const row = page.getByRole('row', { name: new RegExp(`${name}`) });
  await expect(row.getByRole('img', { name: '背诵第三课：缺交' })).toBeVisible();
});

test('of two teachers at one register the slower is told, and a press without a line goes back', async ({
  page,
  context,
}) => {
  await signIn(page, TEACHER);
  const colleague = await openWindow(page);
  for (const tab of [page, colleague]) {
    await tab.goto('/workbench/tasks/assignments');
    await expect(student(tab, '08')).toBeEnabled();
  }
  await student(colleague, '08').click();
  const told = await colleague.getByText(/^已将 .+ 标记为.+。$/).textContent();
  const marked = new RegExp(`当前${told?.match(/标记为(.+)。/)?.[1]}`);
  await student(page, '08').click();
  await expect(page.getByText('该学生状态已被其他窗口更新，已刷新当前数据。')).toBeVisible();
  await expect(student(page, '08')).toHaveAccessibleName(marked);

  await context.setOffline(true);
  await student(page, '08').click();
  await expect(page.getByRole('alert').filter({ hasText: '网络异常' }).first()).toBeVisible();
  await expect(student(page, '08')).toHaveAccessibleName(marked);
  await context.setOffline(false);
});

test('homework that a teacher may not see moves her to no other class', async ({ page }) => {
  await signIn(page, '13800000002');
  await page.goto('/workbench/tasks/assignments');
  const top = page.getByRole('combobox', { name: '我的班级' });
  await top.selectOption({ label: '合唱团 · 流动班' });
  const refusal = page.getByRole('heading', { name: '当前账号没有查看合唱团作业的权限' });
  await expect(refusal).toBeVisible();
  await page.getByRole('radio', { name: '打卡' }).click();
  await expect(refusal).toBeVisible();
  await expect(top.locator('option:checked')).toHaveText('合唱团 · 流动班');

  await page.getByRole('combobox', { name: '选择班级' }).selectOption('初三1班');
  await expect(page.getByRole('button', { name: /^社会实践安全承诺/ })).toBeVisible();
  await expect(top.locator('option:checked')).toHaveText('初三1班');
});

test('what a colleague has ended stays open: the next press means no other homework', async ({ page }) => {
  await signIn(page, TEACHER);
  const colleague = await openWindow(page);
  for (const tab of [page, colleague]) {
    await tab.goto('/workbench/tasks/assignments');
    await tab.getByRole('button', { name: /^周练 11 订正/ }).click();
    await expect(tab.getByRole('heading', { name: '周练 11 订正' })).toBeVisible();
  }
  await colleague.getByRole('button', { name: '提交', exact: true }).click();
  await expect(colleague.getByText('任务已提交，已停止继续登记。')).toBeVisible();

  await page.getByRole('button', { name: '撤回' }).click();
  await expect(page.getByRole('alert').filter({ hasText: '内容已在别处更新' }).first()).toBeVisible();
  await expect(page.getByRole('button', { name: '撤回' })).toHaveCount(0);
  await expect(page.getByRole('heading', { name: '周练 11 订正' })).toBeVisible();
});

test('a check-in that was just published is the one that is ticked, here and in the register', async ({ page }) => {
  await signIn(page, TEACHER);
  await page.goto('/workbench/tasks/assignments?view=collections');
  await page.getByRole('button', { name: /^社会实践安全承诺/ }).click();
  await page.getByRole('button', { name: '新建打卡' }).click();
  await page.getByLabel('打卡主题').fill('到校确认');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: '到校确认' })).toBeVisible();
  await page.getByRole('button', { name: /^2号，.+，待填写$/ }).click();
  await expect(page.getByText(/^已登记 2 号 .+。$/)).toBeVisible();
  await expect(page.getByRole('button', { name: /^到校确认/ })).toContainText('1/45 已填');

  // The register beside the homework has the same record.
  await page.goto('/workbench/tasks/assignments');
  await page.getByRole('button', { name: /^到校确认/ }).click();
  await expect(page.getByText('名学生已完成')).toContainText('1 / 45');
  await student(page, '03').click();
  await expect(page.getByText(/^已登记 3 号 .+。$/)).toBeVisible();
  await page.goto('/workbench/tasks/assignments?view=collections');
  await expect(page.getByRole('button', { name: /^到校确认/ })).toContainText('2/45 已填');
});

test('a child hands in a text, corrects it, and the teacher lets it pass', async ({ page }) => {
  await signIn(page, TEACHER);
  await page.goto('/workbench/tasks/assignments');
  await page.getByRole('button', { name: /^Unit 7 课文朗读/ }).click();
  await expect(page.getByText('Unit 7 课文朗读').nth(1)).toBeVisible();
  const child = await openWindow(page);
  await child.goto('/dev/homework');
  const children = child.locator('select[name=student]');
  // One of those who have not answered yet.
  const chosen = children.locator('option', { hasText: '初二3班' }).nth(20);
  const name = ((await chosen.textContent()) ?? '').replace(/^.* /, '');
  await children.selectOption(await chosen.getAttribute('value'));
  const answer = child.getByLabel('文字回执');
  await answer.fill('读了一遍');
  await child.keyboard.press('Enter');
  await expect(child.getByText('已提交').first()).toBeVisible();

  const open = async () => {
    await page.getByRole('button', { name: /^Unit 7 课文朗读/ }).click();
    await register(page)
      .getByRole('button', { name: new RegExp(`^${name}，`) })
      .click();
    return page.getByRole('dialog');
  };
  const editor = await open();
  await expect(editor).toContainText('读了一遍');
  await editor.getByRole('button', { name: '退回订正' }).click();
  await editor.getByLabel('订正建议 (必填)').fill('请再读一遍');
  await editor.getByRole('button', { name: '确认批改' }).click();
  await expect(page.getByText(`已退回 ${name} 订正。`)).toBeVisible();

  await child.reload();
  await expect(child.getByText('需要订正：请再读一遍')).toBeVisible();
  await answer.fill('读了两遍');
  await child.keyboard.press('Enter');
  await expect(child.getByText('需要订正')).toHaveCount(0);
  await (await open()).getByRole('button', { name: '通过' }).click();
  await editor.getByRole('button', { name: '确认批改' }).click();
  await expect(page.getByText(`已通过 ${name} 的作业。`)).toBeVisible();
});
