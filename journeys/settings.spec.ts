/*
 * Checks the settings window for keyboard users, once over a roll call in progress and once on a
 * narrow screen. The first test follows the focus into the window, round its edges, through a
 * dialog on top of it and back to the button that opened it, then compares the page beneath with
 * what it was before. The second opens the window by its address and moves through its groups as
 * tabs.
 */
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

test('over a half-taken roll call the settings open and close by keyboard, and the roll is as it was', async ({
  page,
}) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/attendance');
  await expect(page.getByText('讲台', { exact: true })).toBeVisible(); // the seats put others first
  const student = page.locator('[data-student-cell]').first();
  await student.click();
  // The page can hold several buttons of this name, and a locator that matches more than one can't
  // be clicked; the last is taken.
  await page.getByRole('button', { name: '迟到', exact: true }).last().click();
  await expect(student).toHaveAccessibleName(/，迟到/);
  const address = page.url();

  const account = page.getByRole('button', { name: '打开个人信息与设置' });
  await expect(page.getByRole('dialog')).toHaveCount(0); // the student's card gives the focus back
  await account.press('Enter');
  await page.getByRole('menuitem', { name: '设置', exact: true }).press('Enter');
  const settings = page.getByRole('dialog', { name: '设置' });
  await expect(settings.getByRole('button', { name: '关闭设置' })).toBeFocused();
  // This is the last stop in the window. It has to be there before Shift+Tab, or the step
  // backwards would end somewhere else.
  await expect(settings.getByRole('button', { name: '删除账号资料' })).toBeVisible();
  // The focus goes round in a circle: back from the first button to the last, and forward from the
  // last to the first.
  await page.keyboard.press('Shift+Tab');
  await expect(settings.getByRole('button', { name: '删除账号资料' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(settings.getByRole('button', { name: '关闭设置' })).toBeFocused();

  const stage = settings.getByLabel('学段');
  // Space opens the choice, the arrow moves on by one and Enter takes it. Saving must not throw
  // the focus out of the field.
  await stage.press('Space');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(settings.getByText('学段已保存')).toBeVisible();
  await expect(stage).toBeFocused();

  // Only what lies on top closes.
  await settings.getByRole('button', { name: '删除账号资料' }).press('Enter');
  await expect(page.getByRole('dialog', { name: '删除账号资料' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: '删除账号资料' })).toHaveCount(0);
  // Using a button of the settings here shows that Escape closed just the upper dialog.
  await settings.getByRole('button', { name: '常规' }).press('Enter');
  await expect(settings.getByRole('heading', { level: 2 })).toHaveText('常规');
  await page.keyboard.press('Escape');

  await expect(settings).toHaveCount(0);
  await expect(page).toHaveURL(address);
  await expect(account).toBeFocused();
  await expect(student).toHaveAccessibleName(/，迟到/);
});

test('on a phone the arrow keys lead through all groups', async ({ page }) => {
  await page.setViewportSize({ width: 375, height: 700 });
  await signIn(page, '13800000001');
  await page.goto('/workbench/settings');
  const tab = (name: string) => page.getByRole('dialog').getByRole('tab', { name });
  // The first tab has none to its left, so the arrow wraps round to the last one, and its panel is
  // shown without a further key.
  await tab('个人与账号').press('ArrowLeft');
  await expect(tab('教学设置')).toBeFocused();
  await expect(page.getByRole('tabpanel')).toHaveAccessibleName('教学设置');
  await page.keyboard.press('Home');
  await expect(tab('个人与账号')).toHaveAttribute('aria-selected', 'true');
  await page.mouse.click(3, 3); // beside the window
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The window was opened by its own address, with no page beneath to return to, so closing it
  // leads to the start of the workbench.
  await expect(page).toHaveURL(/\/workbench\/$/);
});
