import type { Locator } from '@playwright/test';
import { expect, middleOf, signIn, test } from './workbench.ts';

test.use({ withSample: true });

/** As a finger slips: the second press follows by itself, wherever the first one has led, here as soon as `next` is there. */
async function slip(button: Locator, next?: Locator) {
  await button.scrollIntoViewIfNeeded();
  const { mouse } = button.page();
  const { x, y } = await middleOf(button);
  await mouse.move(x, y);
  await mouse.down({ clickCount: 1 });
  await mouse.up({ clickCount: 1 });
  if (next) await expect(next).toBeEnabled();
  else await button.page().waitForTimeout(80);
  await mouse.down({ clickCount: 2 });
  await mouse.up({ clickCount: 2 });
}

/** Of what is shown there is one more then, or one less, and no other follows. */
async function slipOnce(button: Locator, shown: Locator, change: 1 | -1) {
  const after = (await shown.count()) + change;
  await slip(button);
  await expect(shown).toHaveCount(after);
  await button.page().waitForTimeout(500);
  await expect(shown).toHaveCount(after);
}

test.beforeEach(({ page }) => signIn(page, '13800000001'));

test('a double click takes one step of homework, though the next step has its place by then', async ({ page }) => {
  await page.goto('/workbench/tasks/assignments');
  const [withdraw, publish] = ['撤回', '发布'].map((name) => page.getByRole('button', { name, exact: true }));
  if (!withdraw || !publish) throw new Error('Two buttons are looked for.');
  for (const [pressed, next] of [
    [withdraw, publish],
    [publish, withdraw],
  ] as const) {
    await slip(pressed, next);
    await page.waitForTimeout(500);
    await expect(next).toBeEnabled();
  }
});

test('a double click takes one row, makes one invitation, counts one praise and leaves a dialog open', async ({
  page,
}) => {
  await page.goto('/workbench/tools/courseware');
  const bins = page.getByRole('button', { name: '删除文本' });
  for (let sent = 1; sent <= 3; sent += 1) {
    await page.getByLabel('发送文本').fill(`第${sent}条`);
    await page.getByRole('button', { name: '发送', exact: true }).click();
    await expect(bins).toHaveCount(sent);
  }
  await slipOnce(bins.first(), bins, -1);

  await page.goto('/workbench/affairs/parent-contact');
  const invitations = page.getByText('当前邀请', { exact: true });
  await expect(page.getByRole('button', { name: '生成邀请' })).toBeEnabled();
  await expect(invitations).toHaveCount(1); // that of the sample
  await slipOnce(page.getByRole('button', { name: '生成邀请' }), invitations, 1);
  await page.getByRole('button', { name: '生成邀请' }).click();
  await expect(invitations).toHaveCount(3);

  await page.goto('/workbench/class/attendance');
  await slipOnce(page.getByRole('button', { name: '提交考勤' }), page.getByRole('dialog'), 1);

  await page.goto('/workbench/growth/evaluate');
  await page.getByRole('button', { name: '陈思远' }).first().click();
  const rule = page.getByRole('dialog').getByRole('button', { name: '诚实守信' });
  const said = page.getByRole('dialog').getByRole('status');
  await slip(rule);
  await expect(said).toHaveText('已点评「诚实守信」');
  await rule.click();
  await expect(said).toHaveText('已点评「诚实守信」×2');
});
