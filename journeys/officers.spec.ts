import type { Locator } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const centreOf = async (card: Locator) => {
  const { x, y, width, height } = (await card.boundingBox()) as { x: number; y: number; width: number; height: number };
  return { x: x + width / 2, y: y + height / 2 };
};

test('officers are appointed and arranged by keyboard, and the roster knows them', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/cadres');
  const card = (role: string) => page.getByRole('button', { name: new RegExp(`^任命岗位 ${role}，`) });

  await page.getByRole('button', { name: '心理委员', exact: true }).press('Enter');
  const dialog = page.getByRole('dialog', { name: '任命 · 心理委员' });
  await expect(dialog.getByRole('combobox')).toBeFocused();
  await page.keyboard.type('xjy');
  await page.keyboard.press('Enter');
  await expect(dialog.getByRole('option', { name: /夏嘉怡/ })).toHaveAttribute('aria-selected', 'true');
  await dialog.getByRole('combobox').fill('');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(dialog.getByRole('option', { selected: true })).toHaveCount(2);
  await expect(page.getByText(/^已任命 (?!夏嘉怡).* 为心理委员/)).toBeAttached();
  await page.keyboard.press('Enter');
  await expect(dialog.getByRole('option', { selected: true })).toHaveCount(1);
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
  await expect(card('心理委员')).toContainText('夏嘉怡');
  await expect(card('心理委员')).toBeFocused();

  // Out of sight, a card comes into view with the focus; its menu moves it, and the focus goes along.
  for (let step = 0; step < 5; step++) await page.getByRole('button', { name: '放大架构画布' }).press('Enter');
  await card('卫生委员').focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: '岗位上移' }).press('Enter');
  await expect(card('卫生委员')).toBeFocused();
  await expect(card('卫生委员')).toBeInViewport({ ratio: 1 });
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: '编辑岗位归属' }).press('Enter');
  await page.getByLabel('卫生委员所属部门').selectOption('班委会');
  await page.getByRole('button', { name: '完成' }).press('Enter');
  await expect(card('卫生委员')).toBeFocused();
  await expect(page.locator('[data-cadre-node-id]', { hasText: '班委会' })).toContainText('卫生委员');

  await page.goto('/workbench/class/roster');
  await page.getByRole('searchbox', { name: /姓名/ }).first().fill('夏嘉怡');
  await expect(page.getByText('心理委员').first()).toBeVisible();
});

test('what is typed survives a reload, and positions go where mouse and finger take them', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/cadres');
  const card = (role: string) => page.locator(`[data-cadre-role-name="${role}"]`);
  const department = (name: string) => page.locator('[data-cadre-node-id]', { hasText: name });
  await expect(page.getByText('已与班级云端同步')).toBeVisible();

  const [from, to] = [await centreOf(card('电教委员')), await centreOf(card('劳动委员'))];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 5 });
  await page.mouse.up();
  await expect(department('生活部')).toContainText('电教委员');
  await expect(page.getByRole('dialog')).toHaveCount(0); // the press was no click

  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints });
  const [first, second] = [await centreOf(card('班长')), await centreOf(card('副班长'))];
  await touch('touchStart', first);
  for (const part of [0.2, 0.6, 1])
    await touch('touchMove', { x: first.x + (second.x + 30 - first.x) * part, y: first.y });
  await touch('touchEnd');
  await expect(department('班委会').locator('[data-cadre-role-name]').first()).toContainText('副班长');

  await page.getByRole('radio', { name: '列表' }).click();
  const duty = page.getByLabel('体育委员岗位职责');
  await duty.fill('带操，收体育器材');
  await page.reload();
  await page.getByRole('radio', { name: '列表' }).click();
  await expect(duty).toHaveValue('带操，收体育器材');
});
