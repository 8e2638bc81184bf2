import { join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import {
  createClass,
  expect,
  newPhone,
  signIn,
  signInByCode,
  startWorkbench,
  test,
  verify,
  type Workbench,
} from './workbench.ts';

const operatorPhone = newPhone();
let workbench: Workbench;
test.beforeEach(async () => {
  workbench = await startWorkbench(false, { OPERATOR_PHONE: operatorPhone });
});
test.afterEach(() => workbench.remove());

const DAYS_LATER = `
  update users set created_at = created_at - interval '20 days';
  update usage_events set at = at - interval '20 days';
  update client_errors set at = at - interval '20 days';
  delete from teacher_facts;
  update jobs set run_at = now()`;

test('weeks after a teacher gave up her import, the console tells where she stopped and what went wrong', async ({
  browser,
}) => {
  test.slow(); // the service starts twice, and counts by and by
  const teaching = await browser.newPage({ baseURL: workbench.origin });
  const name = `老师${(await signIn(teaching)).slice(-4)}`;
  await createClass(teaching);
  await teaching.goto('/workbench/class/roster?manage=roster');
  const dialog = teaching.getByRole('dialog');
  await dialog.getByLabel('粘贴表格文本').fill('学号\t姓名\n1\t陈思远');
  await dialog.getByRole('button', { name: '解析文本' }).click();
  await expect(dialog.getByLabel('学号 *')).toHaveValue('学号');
  const sent = ['usage-events', 'telemetry/errors'].map((path) =>
    teaching.waitForResponse((response) => response.url().endsWith(path)),
  );
  await teaching.evaluate(() => void Promise.reject(new Error('预检结果无法显示')));
  await Promise.all(sent);
  await teaching.close();

  await workbench.stop();
  const database = await PGlite.create(join(workbench.folder, 'database'));
  await database.exec(DAYS_LATER);
  await database.close();
  workbench = await workbench.startAgain();
  const page = await browser.newPage({ baseURL: workbench.origin });

  await page.goto('/workbench/admin');
  await signInByCode(page, operatorPhone);
  await page.getByRole('button', { name: '验证并进入后台' }).click();
  await verify(page, operatorPhone);
  await expect(async () => {
    await page.goto('/workbench/admin/users');
    await expect(page.getByRole('row', { name })).toContainText('到达字段确认页', { timeout: 2000 });
  }).toPass();

  await page.goto('/workbench/admin/behavior?model=funnel&completionDays=14');
  await expect(page.getByText('最大流失：到达字段确认页 → 导入成功')).toBeVisible();
  await page.getByRole('button', { name: '导入成功' }).click();
  await page.getByRole('button', { name: '流失' }).click();
  await expect(page.getByRole('dialog').getByRole('link', { name })).toBeVisible();
  await page.keyboard.press('Escape');

  for (const [section, entry] of [
    ['JS 分析', 'button'],
    ['受控错误日志', 'row'],
  ] as const) {
    await page.getByRole('link', { name: section }).click();
    await expect(page.getByRole('heading', { name: section, level: 1 })).toBeVisible();
    await page.getByRole('button', { name: '30 天' }).click();
    await expect(page.getByRole(entry, { name: '预检结果无法显示' })).toContainText('/class/roster');
  }
  await page.close();
});
