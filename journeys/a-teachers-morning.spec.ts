import type { Page } from '@playwright/test';
import { createClass, expect, openWindow, signIn, test } from './workbench.ts';

/**
 * The last test calls signIn alone, because there the missing class is what the workbench has to
 * react to.
 */
async function signInWithClass(page: Page) {
  await signIn(page);
  await createClass(page);
}

const todos = (page: Page) => page.getByRole('region', { name: '个人待办' });
/** The button that opens a todo. */
const todo = (page: Page, title: string) => todos(page).getByRole('button', { name: new RegExp(`^${title}`) });

/** Types with an input method: first the letters, then the word that they stand for. */
async function compose(page: Page, letters: string, word: string) {
  // Playwright's ordinary typing starts no composition, so the keys go through the DevTools
  // protocol, which ties this helper to Chromium.
  const keyboard = await page.context().newCDPSession(page);
  // The letters stand in the field as unfinished text with the caret behind them: for
  // "shou'zuo'ye" both ends of the selection are 11. Code that reacts to input too early would
  // take these letters for a title.
  await keyboard.send('Input.imeSetComposition', {
    text: letters,
    selectionStart: letters.length,
    selectionEnd: letters.length,
  });
  // Committing the word ends the composition, and the word replaces the letters.
  await keyboard.send('Input.insertText', { text: word });
}

test('todos made in two tabs are both there, and reach another computer', async ({ page, browser, origin }) => {
  await signInWithClass(page);
  await page.goto('/workbench/');
  const other = await openWindow(page);
  await other.goto('/workbench/');
  for (const tab of [page, other]) {
    await tab.getByRole('radio', { name: '月' }).click(); // tomorrow may be in another week
    await todos(tab).getByRole('button', { name: '新建' }).press('Enter');
  }

  await compose(page, "shou'zuo'ye", '收作业');
  await page.keyboard.press('Enter');
  // After the first Enter the field is ready for another title. Two blanks and an Enter must add
  // nothing, which the count of 2 further down confirms.
  await page.keyboard.type('  ');
  await page.keyboard.press('Enter');
  await other.keyboard.type('开家长会');
  await other.keyboard.press('Enter');
  for (const tab of [page, other]) {
    await expect(todo(tab, '收作业')).toBeVisible();
    await expect(todo(tab, '开家长会')).toContainText('初二3班');
  }

  await todo(page, '收作业').press('Enter');
  const editor = page.getByRole('dialog', { name: '编辑待办' });
  await editor.getByLabel('待办名称').fill('收齐作业');
  // The old name is still the right one to look for, since the new one has not been saved.
  await todo(other, '收作业').click();
  await other.getByLabel('备注说明（可选）').fill('带订正');
  await other.getByRole('button', { name: '保存草稿' }).click();
  await expect(page.getByText('带订正')).toBeVisible(); // behind the open editor
  // The focus is still in the name field that was filled, so Enter saves from there.
  await page.keyboard.press('Enter');
  await expect(editor).toHaveCount(0);
  await expect(todo(other, '收齐作业')).toContainText('带订正');

  // Submitting in one tab must also clear the button in the other, or the same drafts would seem
  // to be waiting there.
  await other.getByRole('button', { name: '提交云端' }).click();
  await expect(other.getByRole('button', { name: '提交云端' })).toHaveCount(0);
  await expect(page.getByRole('button', { name: '提交云端' })).toHaveCount(0);
  await expect(todos(page).getByRole('listitem')).toHaveCount(2);

  // The same teacher in a browser that has kept nothing.
  const cookies = await page.context().cookies();
  const elsewhere = await browser.newContext({ baseURL: origin, storageState: { cookies, origins: [] } });
  const home = await elsewhere.newPage();
  await home.goto('/workbench/');
  await home.getByRole('radio', { name: '月' }).click();
  await expect(todo(home, '收齐作业')).toBeVisible();
  await expect(todo(home, '开家长会')).toBeVisible();
  await elsewhere.close();
});

test('a todo marked as done by mistake is taken back', async ({ page }) => {
  await signInWithClass(page);
  // The clock has to be in place before the page loads, so that the page's own timers run on it
  // and can be moved on without waiting.
  await page.clock.install();
  await page.goto('/workbench/');
  await page.getByRole('radio', { name: '月' }).click();
  await todos(page).getByRole('button', { name: '新建' }).click();
  for (const title of ['甲', '乙']) {
    await page.keyboard.type(title);
    await page.keyboard.press('Enter');
  }
  await page.getByRole('button', { name: '标记完成：甲，普通优先级' }).press('Space');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.getByRole('button', { name: '撤销「甲」' }).click();
  await page.getByRole('button', { name: '标记完成：乙，普通优先级' }).click();
  // Five seconds pass on the page's clock. If the completion of 甲 still took effect after being
  // undone, the next button would count 2 instead of 1.
  await page.clock.runFor(5000);
  await todos(page).getByRole('button', { name: '已完成 1 项' }).click();
  await expect(page.getByRole('button', { name: '标记完成：甲，普通优先级' })).toBeVisible();
  await page.getByRole('button', { name: '取消完成：乙，普通优先级' }).click();
  await expect(todos(page).getByRole('button', { name: /^已完成/ })).toHaveCount(0);
});

test('a workbench left open overnight knows what day it is', async ({ page }) => {
  await signInWithClass(page);
  // Twelve hours after 20:00 on 3 March it is 08:00 on 4 March, so the page passes midnight
  // without being loaded again.
  await page.clock.install({ time: new Date('2027-03-03T20:00:00+08:00') });
  await page.goto('/workbench/');
  const day = (date: string) => page.getByRole('button', { name: new RegExp(`^2027-03-${date}，`) });
  await expect(day('03')).toHaveAttribute('aria-pressed', 'true');
  await page.clock.fastForward('12:00:00');
  await expect(day('04')).toHaveAttribute('aria-pressed', 'true');
  // Moving to another day first makes the button do some work: it must lead to the 4th, not to the
  // day on which the page was loaded.
  await day('02').click();
  await page.getByRole('button', { name: '今天', exact: true }).click();
  await expect(day('04')).toHaveAttribute('aria-pressed', 'true');
});

test('a workbench left open shows on return what was done elsewhere, and a draft still waits', async ({ page }) => {
  await signInWithClass(page);
  await page.goto('/workbench/');
  await todos(page).getByRole('button', { name: '新建' }).click();
  await page.keyboard.type('收作业');
  await page.keyboard.press('Enter');
  const submit = page.getByRole('button', { name: '提交云端' });
  // The mark sits on the element itself. If the refresh removed the button and drew a new one,
  // even for a moment, the mark would be gone at the end.
  await submit.evaluate((button) => button.setAttribute('data-same', ''));

  // Adding eight hours before reading the UTC date gives the date in UTC+8: 17:00 UTC on the 3rd
  // becomes 01:00 on the 4th. Without the shift, the early hours there would yield the day before.
  const dueOn = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10);
  const meeting = { id: 'elsewhere', title: '开家长会', dueOn, priority: 'P2', category: '待办', attachments: [] };
  const sent = await page.request.post('/api/kelvo/v1/personal/tasks', {
    headers: { 'Idempotency-Key': 'elsewhere-append' },
    data: { items: [{ ...meeting, classId: null, className: null, remark: null }] },
  });
  expect(sent.ok()).toBe(true);
  // The event stands for her return to the window and is what should make the page fetch again.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(todo(page, '开家长会')).toBeVisible();
  await expect(submit).toHaveAttribute('data-same');
});

test('a day at the beginning of a todo becomes its due day, but not half a word of pinyin', async ({ page }) => {
  await signInWithClass(page);
  await page.goto('/workbench/affairs/todo-calendar');
  await page.getByRole('button', { name: '新建待办' }).click();
  const title = page.getByLabel('待办名称');
  await expect(title).toBeFocused();
  await compose(page, "ming'tian", '明天');
  await expect(title).toHaveValue('明天');
  // The day alone was left standing as a title. With a word behind it, 明天开会 loses its first two
  // characters and they become the due date.
  await compose(page, "kai'hui", '开会');
  await expect(title).toHaveValue('开会');
  await expect(page.getByText('已识别截止日期：明天，可在下方修改')).toBeVisible();

  await page
    .getByLabel('选择附件')
    .setInputFiles({ name: '议程.txt', mimeType: 'text/plain', buffer: Buffer.from('一') });
  await expect(page.getByRole('button', { name: '下载附件：议程.txt' })).toBeVisible();
  await page.getByRole('button', { name: '保存到本地' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.getByRole('radio', { name: '月' }).click();
  await expect(todos(page).getByRole('listitem')).toContainText('开会');
  await expect(todos(page).getByRole('img', { name: '1 个附件' })).toBeVisible();
});

test('without a class the morning begins with making one, and the chosen tools stay', async ({ page }) => {
  await signIn(page);
  await page.goto('/workbench/');
  await page.getByLabel('班级名称').fill('初一1班');
  await page.keyboard.press('Enter');
  // Two steps follow one another with the same button. Skipping both leaves the class without
  // students, which the 0 and the link to the roster rely on.
  await page.getByRole('button', { name: '跳过，稍后补充' }).click();
  await page.getByRole('button', { name: '跳过，稍后补充' }).click();
  await page.getByRole('button', { name: '进入工作台' }).click();

  await expect(page.getByRole('heading', { level: 1 })).toContainText('好，');
  await expect(page.getByRole('link', { name: '在管学生：0，进入对应页面' })).toBeVisible();
  await expect(page.getByRole('link', { name: /初一1班 还没有学生/ })).toHaveAttribute('href', /manage=roster/);

  const tools = page.getByRole('region', { name: '常用操作' });
  await tools.getByRole('button', { name: '自定义常用操作' }).click();
  // The list is full at four, so another tool can be ticked only once 快速加分 has been given up. The
  // order of the two clicks matters.
  await expect(page.getByRole('menuitemcheckbox', { name: '随机点名' })).toBeDisabled();
  await page.getByRole('menuitemcheckbox', { name: '快速加分' }).click();
  await page.getByRole('menuitemcheckbox', { name: '随机点名' }).click();
  await page.keyboard.press('Escape');
  // The array fixes number and order: the tool chosen last stands at the end, and the reload must
  // not change that.
  await expect(tools.getByRole('link')).toHaveText(['作业收集', '教师协作', '行为记录', '随机点名']);
  await page.reload();
  await expect(tools.getByRole('link')).toHaveText(['作业收集', '教师协作', '行为记录', '随机点名']);
});
