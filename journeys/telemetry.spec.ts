import { join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { createClass, expect, signIn, startWorkbench, test, type Workbench } from './workbench.ts';

let workbench: Workbench;
test.beforeEach(async () => {
  workbench = await startWorkbench();
});
test.afterEach(() => workbench.remove());

test('the use of the workbench is counted, and nothing of an address or a message that is private', async ({
  browser,
}) => {
  const context = await browser.newContext({ baseURL: workbench.origin });
  const page = await context.newPage();
  await page.goto('/workbench/?utm_source=wechat');
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
  await signIn(page);
  await createClass(page);

  await page.goto('/workbench/class/roster?token=secret');
  const sent = ['usage-events', 'traffic/events', 'performance/samples', 'telemetry/errors'].map((name) =>
    page.waitForResponse((response) => response.url().endsWith(name)),
  );
  await page.getByRole('button', { name: '新建班级' }).click();
  await page.getByRole('dialog').getByLabel('班级名称').fill('初二9班');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.evaluate(() => void Promise.reject(new Error('“陈思远”的电话 13800138000 无法读取')));
  await page.getByRole('link', { name: '工作台' }).first().click();
  await Promise.all(sent);
  await context.close();
  await workbench.stop(); // its database serves one at a time

  const database = await PGlite.create(join(workbench.folder, 'database'));
  const rows = async (query: string) => (await database.query(query, [], { rowMode: 'array' })).rows;
  expect(await rows('select event_name, result, route, user_id from usage_events')).toContainEqual([
    'class_created',
    'SUCCESS',
    '/class/roster',
    1,
  ]);
  expect(await rows('select page_id from page_views')).toContainEqual(['class.roster']);
  expect(await rows('select page_id, ended_by from performance_samples')).toContainEqual([
    'class.roster',
    'navigation',
  ]);
  expect(await rows('select route, message from client_errors')).toEqual([
    ['/class/roster', '“[已隐去]”的电话 [已隐去] 无法读取'],
  ]);
  expect(await rows('select touch, channel from acquisition_touches')).toContainEqual(['FIRST', 'WECHAT']);
  await database.close();
});
