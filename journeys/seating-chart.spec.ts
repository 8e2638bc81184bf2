/*
 * Journeys over the seating chart with real pointer input, on paper and on a large screen.
 * openChart signs in and starts editing, which the later steps need; seats are then addressed by
 * row and column ids such as R1C1, and the help line tells when a step is done. The changes are
 * never saved.
 */
import type { Page } from '@playwright/test';
import { expect, finger, middleOf, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const ZHOU = '13800000002';

const seat = (page: Page, id: string) => page.locator(`[data-seat-id=${id}]`);
const nameOn = (page: Page, id: string) => seat(page, id).locator('.seat-name').textContent();
const help = (page: Page) => page.locator('#seating-keyboard-adjustment-help');

async function openChart(page: Page) {
  await signIn(page, ZHOU);
  await page.goto('/workbench/tools/seating');
  await page.getByRole('button', { name: '基于此版本编辑' }).click();
  await expect(help(page)).toHaveText(/^已基于此版本开始编辑/);
}

test('four students change places with four others: by mouse, and by finger', async ({ page }) => {
  await openChart(page);
  const before = await nameOn(page, 'R1C1');
  const [first, last] = [await middleOf(seat(page, 'R1C1')), await middleOf(seat(page, 'R2C2'))];
  // The frame starts up and left of the middle of R1C1 and ends just beyond the middle of R2C2, so
  // it takes in two rows of two seats: the 4 students of the message.
  await page.mouse.move(first.x - 50, first.y - 34);
  await page.mouse.down();
  await page.mouse.move(last.x + 20, last.y + 20, { steps: 5 });
  await page.mouse.up();
  await expect(help(page)).toHaveText(/^已选中 4 名学生/);
  // Dragging one marked student takes the other three along, two rows back. R1C1 lands on R3C1,
  // where its name is looked for.
  await seat(page, 'R1C1').dragTo(seat(page, 'R3C1'));
  await expect(help(page)).toHaveText('已批量交换学生，方案尚未保存。');
  expect(await nameOn(page, 'R3C1')).toBe(before);

  // A finger marks two, then moves both back to the front.
  const touch = await finger(page);
  await page.getByRole('radio', { name: '框选多人' }).click();
  for (const id of ['R3C1', 'R3C2']) {
    // A start and an end without a move between them is a tap, which marks one student in this
    // mode.
    await touch('touchStart', await middleOf(seat(page, id)));
    await touch('touchEnd');
  }
  await expect(help(page)).toHaveText(/^已选 2 人/);
  const [from, to] = [await middleOf(seat(page, 'R3C1')), await middleOf(seat(page, 'R1C1'))];
  await touch('touchStart', from);
  // A short move of 20 pixels comes first, so that the jump to the front is not the first movement
  // the page sees.
  await touch('touchMove', { x: from.x, y: from.y - 20 });
  await touch('touchMove', to);
  await touch('touchEnd');
  await expect(help(page)).toHaveText('已批量交换学生，方案尚未保存。');
  expect(await nameOn(page, 'R1C1')).toBe(before);
});

test('a room of ten by ten prints on one sheet and is read from the last row', async ({ page }) => {
  await openChart(page);
  await page.getByRole('button', { name: '规则与策略' }).click();
  await page.getByRole('button', { name: '课堂布局' }).click();
  await page.getByLabel('行', { exact: true }).fill('10');
  await page.getByLabel('列', { exact: true }).fill('10');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: '完成' }).click();
  await expect(seat(page, 'R10C10')).toBeVisible();

  // latin1 turns each byte into one character, so the binary PDF can be searched as text. The \b
  // keeps "/Type /Pages", the page tree, from being counted as a sheet.
  const paper = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
  expect(paper.match(/\/Type \/Page\b/g)).toHaveLength(1);

  await page.setViewportSize({ width: 1920, height: 1080 });
  await page.getByRole('button', { name: '全屏展示座位表' }).click();
  // Attached, not visible: the button need only exist for the full screen view to count as open.
  await expect(page.getByRole('button', { name: '退出全屏展示' })).toBeAttached();
  await expect(seat(page, 'R10C10')).toBeInViewport({ ratio: 1 });
  const sizes = await page
    .locator('.seat-name')
    .evaluateAll((names) => names.map((name) => Number.parseFloat(getComputedStyle(name).fontSize)));
  // The smallest name decides: with a hundred seats on a 1920 by 1080 screen none may fall below
  // 32 pixels.
  expect(Math.min(...sizes)).toBeGreaterThanOrEqual(32);
});
