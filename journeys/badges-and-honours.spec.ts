import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

test('badges are confirmed, and the exams of a class become honours, once', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/rewards?view=badges');
  const badge = (name: string) => page.getByRole('listitem').filter({ hasText: name });
  await expect(badge('五育同行')).toContainText('10 / 10周');
  await page.getByRole('button', { name: '核对并更新荣誉' }).click();
  await expect(badge('五育同行')).toContainText('已获得');

  await page.getByRole('button', { name: '结算考试荣誉' }).click();
  const dialog = page.getByRole('dialog', { name: '结算考试荣誉' });
  const create = dialog.getByRole('button', { name: '创建结算草稿' });
  await dialog.getByLabel('结算名称').fill('期中荣誉');
  for (const subject of ['语文', '数学']) {
    await dialog.getByRole('checkbox', { name: new RegExp(`期中考试.*${subject}`) }).check();
  }
  await expect(dialog.getByRole('checkbox', { name: /月考.*已选择同一学科的另一场考试/ })).toHaveCount(2);
  await dialog.getByLabel('及格线').fill('90');
  await expect(dialog.getByText('优秀线不能低于及格线。')).toBeVisible();
  await expect(create).toBeDisabled();
  await dialog.getByLabel('及格线').fill('60');
  await dialog.getByLabel('对比基线').selectOption({ index: 1 });

  // The answer is lost; pressed again it is the same draft.
  const keys: (string | undefined)[] = [];
  page.on('request', (sent) => {
    if (sent.url().endsWith('/assessments')) keys.push(sent.headers()['idempotency-key']);
  });
  await page.route(
    /\/assessments$/,
    async (route) => {
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await create.click();
  await expect(dialog.getByRole('alert')).toBeVisible();
  await create.click();
  await expect(dialog).toContainText('已冻结同届 45 人的成绩范围');
  expect(new Set(keys).size).toBe(1);

  await dialog.getByRole('button', { name: '确认结算并更新荣誉' }).click();
  await expect(dialog).toHaveCount(0);
  await expect(page.getByText('考试荣誉已结算，正在读取最新图鉴。')).toBeVisible();
  await page.getByRole('radio', { name: '个人徽章' }).click();
  await page.getByLabel('按徽章状态筛选').selectOption('已获得');
  await expect(page.getByRole('listitem').filter({ hasText: '期中荣誉：' }).first()).toBeVisible();
});
