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
