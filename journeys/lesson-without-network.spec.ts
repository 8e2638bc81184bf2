import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

test('what was praised without network arrives when the page is opened again, once', async ({ page, context }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/growth/evaluate');
  const seat = page.locator('[data-student-cell]').first();
  const name = ((await seat.getAttribute('aria-label')) ?? '').replace('点评 ', '');
  const growth = (of: typeof page) =>
    of.getByRole('list', { name: '成长排行' }).getByRole('listitem').filter({ hasText: name });
  const before = Number((await growth(page).innerText()).match(/(-?\d+)\s*成长值/)?.[1]);

  await seat.click();
  const dialog = page.getByRole('dialog');
  const tag = (label: string) => dialog.getByRole('button', { name: new RegExp(`${label}$`) });
  await expect(tag('诚实守信')).toBeVisible();
  await context.setOffline(true);
  for (const label of ['诚实守信', '主动担当', '明显进步']) await tag(label).click();
  await expect(dialog.getByText('待上传点评 3 条，正在后台同步…')).toBeVisible();
  await page.keyboard.press('Escape');
  await page.locator('[data-student-cell]').nth(1).click();
  await tag('诚实守信').click();
  await expect(dialog.getByText('待上传点评 1 条，正在后台同步…')).toBeVisible();
  await page.close();
  await context.setOffline(false);

  const later = await context.newPage();
  await later.goto('/workbench/growth/evaluate');
  await expect(growth(later)).toContainText(`${before + 8} 成长值`, { timeout: 15_000 }); // it looks every five seconds
  await later.reload();
  await expect(growth(later)).toContainText(`${before + 8} 成长值`);

  await context.setOffline(true);
  await later.locator('[data-student-cell]').first().click(); // the first child of this page
  await expect(later.getByRole('dialog').getByRole('button', { name: /诚实守信$/ })).toBeVisible();
});
