import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

async function send(page: Page, path: string, data: object = {}) {
  const answer = await page.request.post(`/api/kelvo/v1/${path}`, { data });
  const body = await answer.json();
  if (!body.ok) throw new Error(`${path}: ${body.error.message}`);
  return body.data;
}

/** A class whose students are to fetch something, and the link for its display. */
async function remindStudents(page: Page, ...names: string[]) {
  const { id: classId } = await send(page, 'roster/classes', { name: '初二3班', code: '2026-初二3班' });
  const rows = names.map((fullName, index) => ({
    sourceRowRef: `row-${index}`,
    originalRowNumber: index + 1,
    studentNo: String(index + 1),
    fullName,
  }));
  const list = { templateVersion: '1.0', sourceFingerprint: names.join(), classId, rows };
  const { taskId } = await send(page, 'student-import/precheck', list);
  await send(page, `student-import/tasks/${taskId}/commit`);
  const students = await page.request.get(`/api/kelvo/v1/roster/classes/${classId}/students`);
  const studentIds = (await students.json()).data.map(({ id }: { id: string }) => id);
  const draft = { studentIds, content: '到办公室领取校服', expiresHours: 12, scheduledAt: null };
  await send(page, `daily-work/classes/${classId}/personal-reminders`, draft);
  return send(page, `daily-work/classes/${classId}/viewer-tokens`, { label: '初二3班大屏' });
}

test('a student answers on the display, and the teacher reads it at the bell and in the inbox', async ({ page }) => {
  await signIn(page);
  const { viewerToken } = await remindStudents(page, '陈思远', '孙逸');
  await page.goto('/workbench/');
  const bell = page.getByRole('button', { name: /^消息通知/ });
  await expect(bell).toHaveAccessibleName('消息通知');

  const display = await openWindow(page);
  await display.goto(`/student/screen?viewerToken=${viewerToken}`);
  await display.getByRole('region', { name: '个人提醒' }).getByRole('button', { name: '收到' }).click();
  await display.getByLabel('孙逸的回复').fill('马上来');
  await display.keyboard.press('Enter');
  await expect(display.getByText('已送出')).toBeVisible();
  await display.keyboard.press('Escape');
  await display.getByRole('region', { name: '个人提醒' }).getByRole('button', { name: '收到' }).click();
  await expect(display.getByRole('region', { name: '个人提醒' })).toBeHidden();
  await display.close();

  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(bell).toHaveAccessibleName(/^消息通知，\d 条未读$/);
  await bell.press('Enter');
  const panel = page.getByRole('dialog', { name: '通知中心' });
  await panel.getByRole('button', { name: '查看孙逸文字回复了大屏提醒详情' }).click();
  const notice = page.getByRole('dialog', { name: '孙逸文字回复了大屏提醒' });
  await expect(notice.getByRole('region', { name: '个人提醒详情' })).toContainText('文字回复：马上来');
  await page.keyboard.press('Escape');
  await expect(bell).toBeFocused();

  await bell.press('Enter');
  await panel.getByRole('link', { name: '查看全部通知' }).click();
  await expect(page).toHaveURL(/\/workbench\/notifications$/);
  await expect(panel).toHaveCount(0);
  await page.getByRole('button', { name: /^未读/ }).click();
  await page.getByRole('button', { name: '全部已读' }).click();
  await expect(bell).toHaveAccessibleName('消息通知');
  await expect(page.getByText('当前没有通知。')).toBeVisible();
  await page.getByRole('button', { name: '全部', exact: true }).click();
  await expect(page.getByRole('button', { name: '孙逸文字回复了大屏提醒，已读' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('button', { name: '孙逸文字回复了大屏提醒，已读' })).toBeVisible();
  await expect(bell).toHaveAccessibleName('消息通知');
});

test('the inbox goes back beyond the newest hundred notices, and stays there when new ones come', async ({ page }) => {
  await signIn(page);
  const { viewerToken } = await remindStudents(page, '陈思远');
  const headers = { authorization: `Bearer ${viewerToken}` };
  const screen = await (await page.request.get('/api/kelvo/v1/screen/state', { headers })).json();
  const [reminder] = screen.data.reminders;
  const answers = `/api/kelvo/v1/screen/reminders/${reminder.id}/students/${reminder.students[0].id}`;
  const reply = async (text: string) =>
    expect((await page.request.post(answers, { headers, data: { text } })).ok()).toBe(true);
  for (let number = 1; number <= 102; number++) await reply(`第${number}句`);

  await page.goto('/workbench/notifications');
  const first = page.getByText(/第1句$/);
  await expect(page.getByText(/第3句$/)).toBeVisible();
  await expect(first).toHaveCount(0);
  await expect(page.getByRole('button', { name: '未读 (102)' })).toBeVisible();
  const earlier = page.getByRole('button', { name: '查看更早的通知' });
  await earlier.click();
  await expect(first).toBeVisible();
  await expect(earlier).toBeHidden();

  await reply('第103句');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(page.getByText(/第103句$/)).toBeVisible();
  await expect(first).toBeVisible();
});

test('a notice about a class leads there also from a page that needs no classes', async ({ page }) => {
  await signIn(page);
  const { id: classGroupId } = await send(page, 'roster/classes', { name: '初二3班', code: '2026-初二3班' });
  const notice = {
    id: '1',
    type: '系统',
    title: '事项已逾期：陈思远',
    receivedAt: new Date().toISOString(),
    read: true,
  };
  const items = [{ ...notice, payload: { kind: 'followup', followupId: '2', classGroupId } }];
  await page.goto('/workbench/notifications');
  await page.route('**/api/notifications?*', (route) =>
    route.fulfill({ json: { ok: true, data: { items, unreadCount: 0, total: 1 } } }),
  );
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByRole('button', { name: '查看事项已逾期：陈思远详情' }).click();
  await expect(page.getByRole('link', { name: '前往事项跟进' })).toBeVisible();
});

test('a share that keeps failing leads to its page once and then leaves the teacher alone', async ({ page }) => {
  await signIn(page);
  await send(page, 'roster/classes', { name: '初二3班', code: '2026-初二3班' });
  await page.addInitScript(() => {
    const items = [{ id: 'share', name: '课件.pptx', size: 1 }];
    const KelvoShare = {
      getPendingShares: async () => ({ items, accountContextSupported: true }),
      uploadShare: () => Promise.reject(new Error('课件传递空间不足')),
    };
    Object.assign(window, { Capacitor: { isNativePlatform: () => true, Plugins: { KelvoShare } } });
  });
  await page.goto('/workbench/');
  await expect(page).toHaveURL(/\/tools\/courseware$/);
  await expect(page.getByText('课件传递空间不足').first()).toBeVisible();
  await page.getByRole('link', { name: '工作台' }).first().click();
  await expect(page.getByText('正在上传「课件.pptx」…').first()).toBeVisible();
  await expect(page).toHaveURL(/\/workbench\/$/);
});
