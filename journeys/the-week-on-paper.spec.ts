import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const list = (page: Page) => page.getByRole('region', { name: '行为记录名单' });
const register = (page: Page, name: string) =>
  list(page).getByRole('listitem').filter({ hasText: name }).getByRole('button', { name: '登记', exact: true }).click();

test('what was noticed in a week is registered, reported and printed', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/behavior-stats');
  await page.getByRole('textbox', { name: '新增观察行为' }).fill('没戴红领巾');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: '没戴红领巾', exact: true })).toHaveAttribute('aria-pressed', 'true');
  for (const index of [0, 3]) await list(page).getByRole('checkbox').nth(index).check();
  await page.getByRole('button', { name: '批量登记 · 2人' }).click();
  await page.getByLabel('发生次数').fill('9');
  await page.getByRole('button', { name: '确认记录' }).click();
  await expect(list(page).getByRole('status').first()).toHaveText('2 名学生已登记“没戴红领巾” 9 次，云端已同步');

  await page.getByRole('link', { name: '报告中心' }).click();
  await page.getByRole('radio', { name: '周报' }).click();
  await expect(page.getByRole('row', { name: '没戴红领巾 18 2 人' })).toBeVisible();
  await page.getByRole('textbox', { name: '班主任寄语' }).fill('下周一升旗，记得戴红领巾。');
  await expect(page.getByRole('button', { name: '打印 / 另存 PDF' })).toBeEnabled();

  await page.emulateMedia({ media: 'print' });
  await expect(page.getByRole('heading', { name: '周报' })).toBeVisible();
  await expect(page.getByText('下周一升旗，记得戴红领巾。').locator('visible=true')).toHaveCount(1);
  for (const name of ['先看本期值得核对的记录', '报告中心']) await expect(page.getByText(name).first()).toBeHidden();
  await expect(page.locator('button, textarea, nav').locator('visible=true')).toHaveCount(0);
});

test('what a teacher may not see is a gap that her report names; what was not read has to be read first', async ({
  page,
}) => {
  await signIn(page, '13800001002'); // teaches 数学, and has no right to the homework
  await page.clock.setFixedTime(Date.now() - 7 * 86_400_000); // a week that is over
  await page.goto('/workbench/growth/reports');
  await page.getByLabel('选择报告班级').selectOption({ label: '初二5班' });
  await page.getByRole('radio', { name: '周报' }).click();
  await expect(page.getByText('当前账号没有权限查看：作业，报告会注明这一缺口。')).toBeVisible();
  await expect(page.getByText('当前账号没有查看作业的权限')).toBeVisible();
  await expect(page.getByRole('link', { name: '作业跟进' })).toContainText('当前账号没有查看权限');
  const print = page.getByRole('button', { name: '打印 / 另存 PDF' });
  await expect(print).toBeEnabled();

  await page.route('**/attendance-health*', (route) => route.abort());
  await page.getByRole('button', { name: '刷新报告数据' }).click();
  await expect(page.getByText('尚未读到：考勤。刷新后再打印，避免报告缺项。')).toBeVisible();
  await expect(print).toBeDisabled();
});

test('of two teachers who register at once the second is told, and nothing is lost', async ({ page }) => {
  await signIn(page, '13800000001');
  const other = await openWindow(page);
  for (const tab of [page, other]) {
    await tab.goto('/workbench/growth/behavior-stats');
    await tab.getByRole('button', { name: '讲话', exact: true }).click();
    await expect(list(tab).getByRole('listitem').first()).toBeVisible();
  }
  const names = await list(page).locator('.kit-name').allInnerTexts();
  const [first = '', second = ''] = names;
  await register(page, first);
  await page.getByRole('button', { name: '确认记录' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await register(other, second);
  await other.getByLabel('说明（可选）').fill('自习课');
  await other.getByRole('button', { name: '确认记录' }).click();
  await expect(other.getByRole('dialog').getByText('另一端已更新，请确认最新统计后重试')).toBeVisible();
  await other.getByRole('button', { name: '确认记录' }).click();
  await expect(other.getByRole('dialog')).toHaveCount(0);
  const today = other.getByRole('list', { name: '记录简述' });
  for (const name of [first, second]) await expect(today.getByText(name).first()).toBeVisible();
});

test('a step with a late student saves what is typed there; what could not be saved is not left unasked', async ({
  page,
}) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/behavior-stats');
  const followUps = page.getByRole('region', { name: '跟进事项' });
  const measure = followUps.getByLabel('跟进措施').first();
  const note = followUps.getByLabel('复查记录').first();
  await measure.fill('每天到校后向班主任报到');
  await followUps.getByRole('button', { name: '确认措施' }).click();
  await expect(followUps.getByRole('button', { name: '开始观察' })).toBeEnabled();

  await page.route('**/api/**/behavior-stats', (route) => route.abort());
  await note.fill('第一周全部准时');
  await note.press('Tab');
  await expect(list(page).getByRole('status').first()).toHaveText('网络异常，请检查连接');
  await expect(page.getByText('刚填写的跟进内容没有保存')).toBeVisible(); // also where she has gone meanwhile
  const question = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await page.getByRole('link', { name: '报告中心' }).click();
  await question;
  await page.unrouteAll();
  await note.focus();
  await note.press('Tab');
  await expect(list(page).getByRole('status').first()).toHaveText('已同步到云端');

  await page.reload();
  await expect(measure).toHaveValue('每天到校后向班主任报到');
  await expect(note).toHaveValue('第一周全部准时');
});

test('records that can not be read are no zeros, and why stands there whatever is pressed', async ({ page }) => {
  await signIn(page, '13800000002');
  await page.goto('/workbench/growth/behavior-stats');
  const status = list(page).getByRole('status').first();
  await expect(status).toContainText('云端已同步');
  await page.route('**/api/**/behavior-stats', (route) => route.abort());
  await page.getByLabel('选择班级').selectOption({ label: '初二5班' });
  await expect(status).toHaveText('网络异常，请检查连接');
  await page.getByRole('button', { name: '讲话', exact: true }).click();
  await expect(status).toHaveText('网络异常，请检查连接');
  const ranking = page.getByRole('region', { name: '行为排行图表' });
  await expect(ranking.getByRole('button', { name: '按讲话次数排行' })).toContainText('— 次');
  await expect(ranking.getByRole('button', { name: '按迟到次数排行' })).toContainText(/\d 次/);
  await expect(ranking.getByText('除迟到外，行为记录没有读到。')).toBeVisible();
  await list(page).getByRole('button', { name: '查看详情' }).first().click();
  await expect(page.getByRole('dialog')).toContainText('讲话：— 次');
  await expect(page.getByRole('dialog').getByText('记录历史')).toHaveCount(0);
  await page.keyboard.press('Escape');

  await page.route('**/attendance-exceptions*', () => {}); // no answer yet: what was read of some days is not the term's
  await page.getByRole('radio', { name: '本学期' }).click();
  await expect(ranking.getByRole('button', { name: '按迟到次数排行' })).toContainText('— 次');
});

test('what was praised by mistake is reversed with a reason, and both stay on record', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/behavior');
  const entries = page.getByRole('region', { name: '行为时间线' }).getByRole('listitem');
  await expect(entries.first()).not.toContainText('撤销登记');
  await entries.getByRole('button', { name: '撤销' }).first().click();
  await expect(page.getByRole('button', { name: '确认撤销' })).toBeDisabled();
  await page.getByRole('textbox', { name: '原因' }).fill('点错了学生');
  await page.getByRole('button', { name: '确认撤销' }).click();
  await expect(page.getByText('已撤销这条成长登记。')).toBeVisible();
  await expect(entries.first()).toContainText('撤销登记');
  await expect(entries.nth(1)).toContainText('已撤销');
});
