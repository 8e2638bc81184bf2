import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

test('a student is drawn and praised by keyboard; the next one is somebody else', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.clock.install();
  await page.goto('/workbench/tools/random-picker');
  const picker = page.getByRole('region', { name: '随机点名' });
  await expect(picker.getByText('已点 0 / 45 人')).toBeVisible();

  const drawn: string[] = [];
  for (const count of [1, 2]) {
    await picker.getByRole('button', { name: '开始点名' }).press('Enter');
    await expect(picker.getByRole('button', { name: '点名中…' })).toBeFocused();
    await page.clock.runFor(4_000);
    await expect(picker.getByText(`已点 ${count} / 45 人`)).toBeVisible();
    drawn.push((await picker.getByRole('status').innerText()).split('，')[0] ?? '');
  }
  const [first, second = ''] = drawn;
  expect(second).not.toBe(first);

  await picker.getByRole('button', { name: '全屏', exact: true }).press('Enter');
  await picker.getByRole('button', { name: `评价${second}` }).press('Enter');
  const card = page.getByRole('dialog', { name: `点评${second}` });
  await card.getByRole('button', { name: /主动担当/ }).press('Enter');
  await expect(card.getByText('已点评「主动担当」')).toBeVisible();
  await expect(card.getByText('学生档案')).toBeHidden(); // the whole class reads along
  await page.keyboard.press('Escape');
  await expect(card).toHaveCount(0);

  await picker.getByRole('button', { name: '清空记录' }).click();
  await expect(picker.getByText('已点 0 / 45 人')).toBeVisible();
});

test('45 minutes end on the second though the computer slept, and are announced once', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.clock.install();
  await page.goto('/workbench/tools/timer');
  const timer = page.getByRole('timer');
  const minutes = page.getByLabel('自定义分钟数');
  await minutes.fill('0');
  await minutes.press('Enter');
  await expect(page.getByText('请输入 1-120 之间的分钟数')).toBeVisible();
  await minutes.fill('45');
  await minutes.press('Enter');
  await expect(timer).toHaveText('45:00');

  await page.clock.pauseAt(Date.now() + 60_000);
  await page.getByRole('button', { name: '开始' }).click();
  await page.clock.fastForward('44:59');
  await expect(timer).toHaveText('00:01');
  await page.clock.runFor(1_000);
  await expect(timer).toHaveText('00:00');
  await page.clock.resume();
  await expect(page.getByText('⏰ 时间到！')).toHaveCount(1);
  await page.getByRole('button', { name: '再来一次' }).click();
  await expect(timer).toHaveText(/^4[45]:/);
});

test('a quiet time can be neither stopped nor shortened, and pays its wood at the end', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.clock.install();
  await page.goto('/workbench/tools/timer');
  await page.getByRole('button', { name: '3 分钟' }).click();
  await expect(page.getByRole('button', { name: '开启无声树海' })).toBeDisabled();
  await page.getByRole('button', { name: '10 分钟' }).click();
  await page.getByRole('button', { name: '开启无声树海' }).click();
  await expect(page.getByText('无声树海开始生长，完成后获得 2 份共享木材')).toBeVisible();
  for (const name of ['暂停', '重置', '5 分钟', '设定', '森林正在生长']) {
    await expect(page.getByRole('button', { name, exact: true })).toBeDisabled();
  }

  await page.clock.fastForward('10:00');
  await page.route('**/hush-grove/sessions/*/complete', (route) => route.abort(), { times: 1 });
  const collect = page.getByRole('button', { name: '完成并收取共享木材' });
  await collect.click();
  await expect(collect).toBeEnabled();
  await collect.click();
  await expect(page.getByText('无声树海已完成，2 份木材已进入班级公共仓库')).toBeVisible();
  await expect(page.getByRole('button', { name: '再来一次' })).toBeEnabled();
});

test('days that two tabs count to are all kept, and the dashboard shows the chosen one', async ({ page }) => {
  await signIn(page, '13800000001');
  const other = await openWindow(page);
  for (const tab of [page, other]) await tab.goto('/workbench/tools/countdown');
  for (const [tab, name] of [
    [page, '运动会'],
    [other, '家长会'],
  ] as const) {
    await tab.getByRole('button', { name: '添加倒数日' }).first().click();
    const dialog = tab.getByRole('dialog', { name: '添加自定义倒数日' });
    await dialog.getByLabel('事件名称').fill(name);
    await dialog.getByLabel('目标日期').click();
    await tab.locator('[aria-current=date]').click();
    await dialog.getByRole('button', { name: '添加', exact: true }).click();
    await expect(tab.getByText(`「${name}」正在进行中！`)).toBeVisible();
  }

  await page.reload();
  await expect(page.getByRole('article', { name: '家长会' })).toBeVisible();
  await page.getByLabel('启用工作台倒数日卡片').check();
  await page.getByLabel('选择卡片').selectOption('运动会（自定义）');
  await page.goto('/workbench/');
  await expect(page.getByRole('link', { name: '运动会倒数日，点击进入倒数日功能' })).toBeVisible();
});

test('from a lesson that is over its own class is evaluated, whichever was open before', async ({ page }) => {
  await signIn(page, '13800000002');
  const friday = new Date();
  friday.setUTCDate(friday.getUTCDate() - ((friday.getUTCDay() + 2) % 7));
  friday.setUTCHours(12); // eight in the evening at school
  await page.clock.install({ time: friday });
  await page.goto('/workbench/');
  const openClass = page.getByLabel('我的班级').locator('option:checked');
  await expect(openClass).toHaveText('初一2班');
  await page.getByRole('radio', { name: '日' }).first().click();
  await page.getByRole('listitem').filter({ hasText: '初三1班' }).getByRole('link', { name: '进入评价' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('学生评价');
  await expect(openClass).toHaveText('初三1班');
});
