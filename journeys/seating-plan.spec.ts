/*
 * Journeys over a class's seating plan: generating and swapping seats, saving against another
 * teacher's saves, leaving with unsaved changes, resizing the room, and keeping a draft. Plans are
 * compared as one string of names that room builds from positions on the screen, so a chart can be
 * checked against an earlier state or against the roll call. Saved versions are counted from the
 * number read at the start of a test, since the class may already have been saved by other
 * journeys.
 */
import type { Page } from '@playwright/test';
import { changeAccount, expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const SEATING = '/workbench/tools/seating';
const ZHOU = '13800000002';
const SAVED_PLAN = /\/seating-plan$/;

/**
 * The accessible name begins with the place and a full-width comma. The anchor and the comma keep
 * "1行1列" from also matching "11行1列" or "1行10列".
 */
const seat = (page: Page, place: string) => page.getByRole('button', { name: new RegExp(`^${place}，`) });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const help = (page: Page) => page.locator('#seating-keyboard-adjustment-help');

/** Several journeys of one worker save plans of the same class. */
async function savedVersion(page: Page): Promise<number> {
  const shown = page.getByRole('heading', { name: /^当前 v\d+$/ });
  // Cuts off the four characters before the number, so "当前 v12" gives 12. textContent waits for
  // the heading to appear.
  return Number((await shown.textContent())?.slice('当前 v'.length));
}

async function startEditing(page: Page) {
  await button(page, '基于此版本编辑').click();
  await expect(help(page)).toHaveText(/^已基于此版本开始编辑/);
}

/**
 * The first click picks a student, the second exchanges the two. Waiting for the message means a
 * chart read afterwards already shows the swap.
 */
async function swap(page: Page, one: string, other: string) {
  await seat(page, one).click();
  await seat(page, other).click();
  await expect(help(page)).toHaveText('已交换两名学生，方案尚未保存。');
}

/** Who sits where, row by row from the front, as the students see it. */
const room = (page: Page, names: string) =>
  page.locator(names).evaluateAll((found) =>
    found
      .map((name) => ({ name: name.textContent, place: name.closest('button, [role=img]')?.getBoundingClientRect() }))
      .sort((a, b) => (a.place && b.place ? a.place.top - b.place.top || a.place.left - b.place.left : 0))
      .map(({ name }) => name)
      .join(' '),
  );
/**
 * Seats are sorted by their top edge, then by their left, so the order in the DOM does not matter
 * and two equal strings mean the same order of names in the room.
 */
const chart = (page: Page) => room(page, '[data-seat-id] .seat-name');

test('new seats for Monday: worked out, changed by hand, saved, and there at the roll call', async ({ page }) => {
  await signIn(page, ZHOU);
  await page.goto(SEATING);
  const version = await savedVersion(page);
  await startEditing(page);
  await button(page, '生成座位').click();
  // The button is enabled once a plan has been worked out; names read earlier could still be those
  // of the old one.
  await expect(button(page, '保存并应用')).toBeEnabled();

  // By keyboard alone.
  const names = await Promise.all(['1行1列', '2行3列'].map((place) => seat(page, place).textContent()));
  await seat(page, '1行1列').press('Enter');
  await seat(page, '2行3列').press('Enter');
  // The texts of both seats have to cross over: what the first seat held is now in the second, and
  // the other way round.
  await expect(seat(page, '2行3列')).toHaveText(names[0] ?? '');
  await expect(seat(page, '1行1列')).toHaveText(names[1] ?? '');
  await button(page, '保存并应用').click();
  await expect(page.getByText(`已保存为座位快照（版本 ${version + 1}）。`)).toBeVisible();
  const saved = await chart(page);

  await page.goto('/workbench/class/attendance');
  // The roll call opens from the other point of view, and its order of names would not match the
  // chart without this switch.
  await button(page, '切换视角').click();
  // Below the room follow those who have no seat.
  await expect.poll(() => room(page, '[data-student-cell] .kit-name')).toMatch(new RegExp(`^${saved}`));
});

test('of two teachers who save at once none overwrites the other, and a lost answer is no conflict', async ({
  page,
  browser,
  origin,
}) => {
  await signIn(page, ZHOU);
  await page.goto(SEATING);
  // The address is handed to the second teacher below. Without the class in it, her page would not
  // be told which class to open.
  await expect(page).toHaveURL(/classId=/);
  // A context of its own has its own cookies, so both teachers can be signed in at once.
  const lin = await (await browser.newContext({ baseURL: origin, locale: 'zh-CN' })).newPage();
  await signIn(lin, '13800000001');
  await lin.goto('/workbench/');
  await changeAccount(lin, '青禾实验学校');
  await lin.goto(page.url());
  const version = await savedVersion(page);

  // Both start from the same version before either saves; that is what makes the first teacher's
  // draft outdated later.
  for (const teacher of [page, lin]) await startEditing(teacher);
  await swap(page, '1行1列', '1行2列');
  const mine = await chart(page);

  // The service stores what Lin saves, but its answer never arrives; she goes on.
  await swap(lin, '3行1列', '4行2列');
  await lin.route(SAVED_PLAN, async (route) => {
    await route.fetch();
    await route.abort();
  });
  await button(lin, '保存并应用').click();
  await expect(lin.getByText('网络异常，请检查连接')).toBeVisible();
  // Without this the next save would lose its answer too.
  await lin.unroute(SAVED_PLAN);
  await swap(lin, '5行1列', '6行2列');
  await button(lin, '保存并应用').click();
  // If the version was 7, the save with the lost answer made 8 and this one makes 9. Her own
  // unseen save must not be reported to her as somebody else's.
  await expect(lin.getByText(`已保存为座位快照（版本 ${version + 2}）。`)).toBeVisible();

  await button(page, '保存并应用').click();
  await expect(page.getByText('数据已被其他人更新')).toBeVisible();
  // The refused save leaves the draft on the screen untouched.
  expect(await chart(page)).toBe(mine);
  // Reading again moves the draft onto the newest version but keeps the seats moved by hand. The
  // next save then succeeds, as version 10 in the example above.
  await button(page, '重新读取当前版本').click();
  await expect(help(page)).toContainText(`v${version + 2}`);
  await button(page, '保存并应用').click();
  await expect(page.getByText(`已保存为座位快照（版本 ${version + 3}）。`)).toBeVisible();
  expect(await chart(page)).toBe(mine);
  await lin.context().close();
});

test('what was moved by hand survives a slip of the finger and every way out of the page', async ({ page }) => {
  await signIn(page, ZHOU);
  await page.goto('/workbench/');
  await page.getByRole('button', { name: '工具', exact: true }).click();
  await page.getByRole('link', { name: '座位表' }).click();
  await startEditing(page);
  await swap(page, '1行1列', '2行2列');
  const mine = await chart(page);

  const freeSeat = page.getByRole('button', { name: /，空座$/ }).first();
  // A locator is looked up anew at each use, and the click may change the accessible name that
  // found the free seat. Its id pins down the same seat for both clicks.
  const slip = page.locator(`[data-seat-id=${await freeSeat.getAttribute('data-seat-id')}]`);
  // One click on the free seat leaves a state that can't be saved; the second click takes it back.
  await slip.click();
  await expect(button(page, '保存并应用')).toBeDisabled();
  await slip.click();
  await expect(button(page, '保存并应用')).toBeEnabled();

  const questions: string[] = [];
  // Once a listener is registered, Playwright leaves the answer to it, and an unanswered dialog
  // would block the page. Dismissing means staying.
  page.on('dialog', (dialog) => {
    questions.push(dialog.type());
    return dialog.dismiss();
  });
  // Four ways out follow, each asking once: another kind of seating, another class, a link, and
  // the browser's way back.
  await page.getByRole('radio', { name: '分组座位' }).click();
  await page.getByLabel('我的班级').selectOption({ index: 1 });
  await page.getByRole('link', { name: '工作台' }).first().click();
  // page.goBack would wait for a navigation that the dismissed question prevents; the same goes
  // for the reload below.
  await page.evaluate(() => history.back());
  await expect.poll(() => questions.length).toBe(4);
  await page.evaluate(() => location.reload());
  await expect.poll(() => questions).toEqual(['confirm', 'confirm', 'confirm', 'confirm', 'beforeunload']);
  expect(await chart(page)).toBe(mine);

  // Undoing the one swap leaves nothing to lose, so the page can be left without a sixth question.
  await button(page, '撤销').click();
  await page.goto('/workbench/');
  expect(questions).toHaveLength(5);
});

test('a look at the size of the room changes nothing, and what is typed there counts with the next press', async ({
  page,
}) => {
  await signIn(page, ZHOU);
  await page.goto(SEATING);
  await startEditing(page);
  const mine = await chart(page);
  await button(page, '规则与策略').click();
  await button(page, '课堂布局').click();
  const rows = page.getByLabel('行', { exact: true });
  // Focusing the field and leaving it again fires its blur without any typing, which must not
  // rebuild the room.
  await rows.focus();
  await page.getByLabel('显示行号').focus();
  await button(page, '完成').click();
  expect(await chart(page)).toBe(mine);

  await button(page, '规则与策略').click();
  // No Enter follows: the press on the preview button has to pick up the 9 by itself, and a seat
  // in row 9 proves that it did.
  await rows.fill('9');
  await button(page, '生成座位预览').click();
  await expect(page.getByLabel('座位快照面板').getByText('候选方案')).toBeVisible();
  await expect(seat(page, '9行1列')).toBeVisible();
});

test('desks that a teacher has set up stay until she lets go of them', async ({ page }) => {
  await signIn(page, ZHOU);
  await page.goto(`${SEATING}?view=function-room`);
  await startEditing(page);
  const desks = page.locator('[data-desk-id]');
  const made = await desks.count();
  await button(page, '八边形桌 8 个座位').click();
  await expect(desks).toHaveCount(made + 1);

  await page.reload();
  const questions: string[] = [];
  // Registered after the reload, so that the list holds just what the edit button asks.
  page.on('dialog', (dialog) => {
    questions.push(dialog.message());
    return dialog.dismiss();
  });
  await button(page, '基于此版本编辑').click();
  // Dismissing the question has kept the draft, and this returns to it with the added desk still
  // there.
  await button(page, '返回草稿').click();
  await expect(desks).toHaveCount(made + 1);
  expect(questions).toEqual([expect.stringContaining('桌子布局')]);
});

test('a subject teacher is told at once that her draft stays a draft, and can try all the same', async ({ page }) => {
  await signIn(page, ZHOU);
  await page.goto(SEATING);
  await page.getByLabel('我的班级').selectOption('初一1班');
  await expect(page.getByText('草稿不能应用到班级')).toBeVisible();
  await startEditing(page);
  await button(page, '生成座位').click();
  await expect(page.getByText('候选方案')).toBeVisible();
  // The button is missing, not just disabled. The candidate is awaited first, so the count is not
  // taken before the plan is shown.
  await expect(button(page, '保存并应用')).toHaveCount(0);
});
