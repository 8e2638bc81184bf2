import type { Page } from '@playwright/test';
import { createClass, expect, signIn, test } from './workbench.ts';

test('without a connection the workbench stays open, and a page that could not come comes afterwards', async ({
  page,
}) => {
  await signIn(page);
  await createClass(page);
  const toasts = page.waitForResponse(/ToastHost/); // what tells of the loss comes soon after the first screen
  await page.goto('/workbench/');
  await toasts;
  await page.context().setOffline(true);
  await page.getByRole('button', { name: '事务' }).click();
  await page.getByRole('link', { name: '待办日历' }).click();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page.getByText('网络异常，请检查连接')).toBeVisible();

  await page.context().setOffline(false);
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('待办日历');
});

test('settings that could not be read come back at the first attempt to change them', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/');
  const tools = page.getByRole('region', { name: '常用操作' });
  const change = async (name: string) => {
    await tools.getByRole('button', { name: '自定义常用操作' }).click();
    await page.getByRole('menuitemcheckbox', { name }).click();
    await page.keyboard.press('Escape');
  };
  await change('快速加分');
  await expect(tools).toContainText('3 项');
  // The copy is written once the save is answered.
  await page.waitForFunction(() => Object.keys(localStorage).some((name) => name.includes('quickActions')));

  await page.evaluate(() => localStorage.clear()); // another computer
  await page.route('**/api/kelvo/v1/preferences*', (route) => route.abort());
  await page.getByRole('button', { name: '事务' }).click();
  await page.getByRole('link', { name: '待办日历' }).click();
  await page.getByRole('link', { name: '工作台' }).first().click();
  await expect(tools).toContainText('4 项');
  await page.unroute('**/api/kelvo/v1/preferences*');
  await change('教师协作');
  await expect(tools.getByRole('link')).toHaveText(['作业收集', '教师协作', '行为记录']);
  await change('教师协作');
  await expect(tools.getByRole('link')).toHaveText(['作业收集', '行为记录']);
});

test('todos that were read stay without a connection, and no draft is named where there is none', async ({ page }) => {
  // In the middle of a week: a new todo is due the next day, and the list shows that of the week.
  await page.clock.install({ time: new Date('2027-03-03T10:00:00+08:00') });
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/');
  const todos = page.getByRole('region', { name: '个人待办' });
  await todos.getByRole('button', { name: '新建' }).click();
  await todos.getByLabel('添加任务').fill('订校车');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '提交云端' }).click();
  await expect(page.getByText('到云端')).toBeHidden();

  await page.getByRole('button', { name: '事务' }).click();
  await page.getByRole('link', { name: '待办日历' }).click();
  await page.route('**/api/**', (route) => route.abort());
  await page.getByRole('link', { name: '工作台' }).first().click();
  const failure = page.getByText('个人待办未能更新');
  await expect(failure).toBeVisible();
  await expect(todos).toContainText('订校车');
  await expect(page.getByText('草稿')).toBeHidden();
  await page.unroute('**/api/**');
  await page.getByRole('button', { name: '重试' }).first().click();
  await expect(failure).toBeHidden();
});

test('where the connection was lost while the workbench came, the page offers to load again', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.route(/\/assets\/index-[^.]*\.js/, (route) => route.abort());
  await page.goto('/workbench/');
  const again = page.getByRole('button', { name: '重新加载' });
  await expect(again).toBeHidden();
  await expect(again).toBeVisible({ timeout: 15_000 });
  await page.unrouteAll();
  await again.click();
  await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
});

/** A follow-up that is not saved yet. */
async function beginFollowup(page: Page) {
  await signIn(page);
  await createClass(page);
  const words = page.waitForResponse(/MissingPanel/); // what tells of the loss comes soon after the first screen
  await page.goto('/workbench/class/followups');
  await words;
  await page.getByRole('button', { name: '新建事项' }).click();
  await page.getByLabel('事项描述').fill('周三起没有交作业');
}

test('a press that needs a connection costs nothing that is unsaved, and is answered once the connection is back', async ({
  page,
}) => {
  await beginFollowup(page);
  await page.context().setOffline(true);
  await page.getByRole('button', { name: /^消息通知/ }).click();
  await expect(page.getByText('连接恢复后，这里会自动打开。')).toBeVisible();
  await page.context().setOffline(false);
  await expect(page.getByRole('dialog', { name: '通知中心' })).toContainText('全部已读', { timeout: 15_000 });
  await expect(page.getByLabel('事项描述')).toHaveValue('周三起没有交作业');
});

test('where a release has taken a part away, the page loads anew, but not with something unsaved', async ({ page }) => {
  await beginFollowup(page);
  await page.route(/BellPanel/, (route) => route.fulfill({ status: 404 }));
  const bell = page.getByRole('button', { name: /^消息通知/ });
  await bell.click();
  const card = page.getByRole('dialog', { name: '通知中心' });
  await expect(card).toContainText('课岚网已更新');
  await page.keyboard.press('Escape');
  await expect(card).toHaveCount(0);
  await page.getByLabel('事项描述').fill('');
  const loaded = page.waitForEvent('load');
  await bell.click();
  await loaded;
});
