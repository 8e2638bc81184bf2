import type { Page, Route } from '@playwright/test';
import { expect, signIn, test, today } from './workbench.ts';

test.use({ withSample: true });

const SAVED_ROLL = /attendance:batch$/;

/** The roll of a class of 55, at this hour of today; the sample has called only that of the morning. */
async function openRoll(page: Page, time: string) {
  await signIn(page, '13800000002');
  await page.clock.install({ time: new Date(`${today()}T${time}+08:00`) });
  await page.goto('/workbench/class/attendance');
}

const student = (page: Page, place: number) => page.locator('[data-student-cell]').nth(place);
/** Two of the class are on long leave, and stand last: they have no mark. */
const EXPECTED = 53;
const AWAY = 54;

test('a roll asks about marks that the teacher has made or could not save, not about those it begins with', async ({
  page,
}) => {
  let questions = 0;
  page.on('dialog', (question) => {
    questions += 1;
    return question.dismiss();
  });
  await openRoll(page, '19:00');
  const session = page.getByLabel('考勤场次').first();
  const submit = page.getByRole('button', { name: `提交考勤（${EXPECTED}）` });
  await expect(submit).toBeVisible();
  await session.selectOption('morning');
  await expect(session).toHaveValue('morning');
  await session.selectOption('evening');
  await expect(submit).toBeVisible();
  expect(questions).toBe(0);

  await page.route(SAVED_ROLL, (route) => route.abort());
  await submit.click();
  await page.getByRole('button', { name: '确认提交' }).click();
  await expect(page.getByText('暂时无法连接考勤服务，请检查网络后重试。')).toBeVisible();
  await session.selectOption('morning');
  await expect(session).toHaveValue('evening');
  expect(questions).toBe(1);
});

for (const { device, viewport, time } of [
  { device: 'computer', viewport: { width: 1440, height: 900 }, time: '14:02' },
  { device: 'phone', viewport: { width: 390, height: 844 }, time: '19:02' },
]) {
  test(`on a ${device} a class with three exceptions takes seven presses, and nothing is lost with the connection`, async ({
    page,
  }) => {
    await page.setViewportSize(viewport);
    await openRoll(page, time);
    let presses = 0;
    const press = async (target: ReturnType<Page['locator']>) => {
      await target.click();
      presses += 1;
    };
    // The service stores the first save, but its answer never arrives.
    await page.route(SAVED_ROLL, async (route) => {
      await route.fetch();
      await route.abort();
    });
    for (const [place, status] of [
      [4, '迟到'],
      [20, '请假'],
      [52, '缺勤'],
    ] as const) {
      await press(student(page, place));
      await press(page.getByRole('button', { name: status, exact: true }).last()); // the card before is still closing
    }
    const submit = page.getByRole('button', { name: /^提交考勤/ });
    await expect(submit).toHaveText(`提交考勤（${EXPECTED}）`);
    await press(submit);
    expect(presses).toBe(7);

    await expect(page.getByText('暂时无法连接考勤服务，请检查网络后重试。')).toBeVisible();
    await expect(student(page, 20)).toHaveAccessibleName(/，请假/);
    await page.unroute(SAVED_ROLL);
    await submit.click();
    await expect(page.getByText(`本次更新 ${EXPECTED} 人 · 本场共 55 人`)).toBeVisible();
    await expect(submit).toHaveText('提交考勤');
    await page.reload();
    for (const [place, status] of [
      [4, '迟到'],
      [20, '请假'],
      [52, '缺勤'],
      [5, '正常'],
      [AWAY, '未知'],
    ] as const) {
      await expect(student(page, place)).toHaveAccessibleName(new RegExp(`，${status}$`));
    }
  });
}

test('nobody can be pressed before the room is known, and moves away under the finger', async ({ page }) => {
  await signIn(page, '13800000002');
  await page.goto('/workbench/');
  const asked = new Promise<Route>((resolve) => page.route(/seating-plan$/, resolve));
  await page.getByRole('button', { name: '班级', exact: true }).click();
  await page.getByRole('link', { name: '考勤点名' }).click();
  await expect(page.getByText('正在加载座位方案…')).toBeVisible();
  await expect(student(page, 0)).toHaveCount(0);
  await (await asked).continue();
  await expect(page.getByRole('group', { name: '座位点名矩阵' })).toBeVisible();
});

test('by keyboard alone: what is marked on one computer shows on another', async ({ page, browser, origin }) => {
  await openRoll(page, '07:40');
  const elsewhere = await browser.newContext({ baseURL: origin });
  const other = await elsewhere.newPage();
  await openRoll(other, '07:40');
  await expect(student(other, 9)).toHaveAccessibleName(/，正常$/);

  await student(page, 0).focus();
  await page.keyboard.press('ArrowDown');
  const marked = await page.evaluate(() => document.activeElement?.getAttribute('data-student-cell'));
  await page.keyboard.press('Enter');
  const normal = page.getByRole('button', { name: '正常', exact: true });
  await normal.press('Shift+Tab');
  await expect(page.getByRole('dialog').locator(':focus')).toHaveCount(1); // around, and not out of the card
  await normal.press('Tab');
  await page.keyboard.press('Enter');
  await expect(page.locator(`[data-student-cell="${marked}"]`)).toBeFocused();
  await page.getByRole('button', { name: '提交考勤（1）' }).press('Enter');
  await page
    .getByRole('dialog', { name: '再次提交本场考勤？' })
    .getByRole('button', { name: '确认更新本场' })
    .press('Enter');
  await expect(page.getByText(`本次更新 ${EXPECTED} 人 · 本场共 55 人`)).toBeVisible();

  await other.clock.runFor(6_000);
  await expect(other.locator(`[data-student-cell="${marked}"]`)).toHaveAccessibleName(/，迟到$/);
  await elsewhere.close();
});

test('of two who call the same roll the second keeps her own marks, and the absent child stays absent', async ({
  page,
  browser,
  origin,
}) => {
  const openNewRoll = async (on: Page) => {
    await openRoll(on, '12:10');
    await on.getByLabel('考勤场次').first().selectOption('custom');
    await on.getByLabel('自定义场次名称').fill('午自习');
    await on.keyboard.press('Enter');
    await expect(on.getByRole('button', { name: `提交考勤（${EXPECTED}）` })).toBeVisible();
  };
  await openNewRoll(page);
  const elsewhere = await browser.newContext({ baseURL: origin });
  const other = await elsewhere.newPage();
  await openNewRoll(other);
  const mark = async (on: Page, place: number, status: string) => {
    await student(on, place).click();
    await on.getByRole('button', { name: status, exact: true }).last().click();
  };
  await mark(page, 3, '缺勤');
  await mark(page, 5, '请假');
  await mark(other, 5, '迟到');
  await mark(other, 7, '迟到');
  await page.getByRole('button', { name: /^提交考勤/ }).click();
  await expect(page.getByText(/^本次更新 \d+ 人/)).toBeVisible();

  const submit = other.getByRole('button', { name: /^提交考勤/ });
  await submit.click();
  const name = (await student(other, 5).getAttribute('aria-label'))?.split('，')[0];
  await expect(other.getByText(`已保留你标记的 1 名学生，请核对后再次提交。`)).toContainText(`为准：${name}。`);
  await submit.click();
  await other.getByRole('button', { name: '确认更新本场' }).click();
  await expect(other.getByText(/^本次更新 \d+ 人/)).toBeVisible();
  for (const [place, status] of [
    [3, '缺勤'],
    [5, '请假'],
    [7, '迟到'],
  ] as const) {
    await expect(student(other, place)).toHaveAccessibleName(new RegExp(`，${status}$`));
  }
  await elsewhere.close();
});

test('a tab left open overnight calls the roll of the day, but keeps one that was begun', async ({ page }) => {
  await openRoll(page, '19:02');
  const date = page.getByLabel('考勤日期');
  const session = page.getByLabel('考勤场次').first();
  const evening = await date.textContent();
  await page.clock.fastForward('12:00:00');
  await expect(session).toHaveValue('morning');
  await expect(date).not.toHaveText(evening ?? '');

  const morning = await date.textContent();
  const absent = page.getByRole('button', { name: '缺勤', exact: true });
  await expect(async () => {
    await student(page, 3).click(); // closes again if the new day's roll came only now
    await expect(absent).toBeVisible({ timeout: 2_000 });
  }).toPass();
  await absent.click();
  await page.clock.fastForward('24:00:00');
  await expect(student(page, 3)).toHaveAccessibleName(/，缺勤，有未暂存修改$/);
  await expect(date).toHaveText(morning ?? '');
});

test('a hidden tab asks nothing, and without a network the roll stays as it is', async ({ page, context }) => {
  await openRoll(page, '07:40');
  await expect(student(page, 0)).toBeVisible();
  let asked = 0;
  page.on('request', (request) => {
    if (request.url().includes('/attendance?')) asked += 1;
  });
  const hide = (hidden: boolean) =>
    page.evaluate((value) => {
      Object.defineProperty(document, 'hidden', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    }, hidden);
  await hide(true);
  await page.clock.runFor(60_000);
  expect(asked).toBe(0);
  await hide(false);
  await expect.poll(() => asked).toBe(1); // at once

  await context.setOffline(true);
  await page.clock.runFor(60_000);
  await expect(page.getByText(/网络/)).toHaveCount(0);
  await expect(student(page, 0)).toBeVisible();

  // What could not be saved is told, until the roll on screen is the service's again.
  await page.getByRole('button', { name: '提交考勤' }).click();
  await page.getByRole('button', { name: '确认更新本场' }).click();
  const failure = page.getByText('暂时无法连接考勤服务，请检查网络后重试。');
  await expect(failure).toBeVisible();
  await context.setOffline(false);
  await page.clock.runFor(6_000);
  await expect(failure).toHaveCount(0);
});
