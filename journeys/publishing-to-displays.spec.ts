/*
 * Browser journeys that send things from the workbench to a class: an announcement with a picture,
 * a convention written article by article, personal reminders, and a voice reply. Tests enter
 * through openHub, which signs in, opens the display tool and returns the dialog in which the
 * later lookups are made. Failures and prepared answers are staged with page.route, so a handler
 * has to stand before the request it is meant to catch: before openHub for what the dialog reads
 * on opening, after it for what a button sends.
 */
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

async function openHub(page: Page, content: string) {
  await signIn(page, '13800000001');
  await page.goto('/workbench/tools/display');
  await page.getByRole('group', { name: '发布内容类型' }).getByRole('button', { name: content }).click();
  return page.getByRole('dialog');
}

test('an announcement whose answer was lost stands there once, and is taken back', async ({ page }) => {
  const hub = await openHub(page, '发布班级公告');
  const content = hub.getByRole('textbox', { name: /^公告内容/ });
  await content.fill('明早七点半操场集合');
  // PIXEL is declared at the foot of the file; that works because a test body runs only after the
  // whole module has been evaluated.
  const picture = { name: '操场.png', mimeType: 'image/png', buffer: Buffer.from(PIXEL, 'base64') };
  await hub.getByLabel('公告图片', { exact: true }).and(page.locator('input')).setInputFiles(picture);
  await expect(hub.getByText('已插入 操场.png（1KB）')).toBeVisible();

  await page.route(
    /\/announcements$/,
    async (route) => {
      // fetch carries the request to the service and waits for the answer; abort then shows the
      // page a network failure. With abort alone nothing would have been stored, and the single
      // list item expected below would say nothing about duplicates.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await hub.getByRole('button', { name: '发布公告' }).click();
  await expect(hub.getByRole('alert')).toHaveText('暂时无法连接班级公告服务，请检查网络后重试。');
  await expect(content).toHaveValue('明早七点半操场集合');
  // Sends the same draft a second time. The first press has already stored it, so a service that
  // took this for a new announcement would show two items.
  await hub.getByRole('button', { name: '发布公告' }).click();
  await expect(hub.getByRole('status')).toHaveText('公告已发布，大屏将在下次刷新时展示。');
  const announcement = hub.getByRole('listitem').filter({ hasText: '明早七点半操场集合' });
  await expect(announcement).toHaveCount(1);
  const image = announcement.getByRole('img', { name: '公告图片' });
  // naturalWidth is 0 until an image has loaded, so 1, the width of PIXEL, shows that the stored
  // picture really comes back. Loading goes on after the item appears, hence the poll.
  await expect.poll(() => image.evaluate((element: HTMLImageElement) => element.naturalWidth)).toBe(1);

  await announcement.getByRole('button', { name: /^撤回通知/ }).click();
  await announcement.getByRole('button', { name: '确认撤回' }).click();
  await expect(announcement).toContainText('已撤回');
});

test('a convention is written by keyboard alone', async ({ page }) => {
  const hub = await openHub(page, '发布班级公约');
  const article = hub.getByLabel('新条文内容');
  for (const text of ['按时到校', '保持安静']) {
    await article.fill(text);
    await article.press('Enter');
  }
  // Shift+F10 is the keyboard's way to a context menu, which replaces the right click here.
  await hub.getByRole('group', { name: /^第一条/ }).press('Shift+F10');
  await page.getByRole('menuitem', { name: '设置子项目' }).press('Enter');
  await hub.getByLabel('第一个子项目').fill('不迟到');
  await hub.getByRole('button', { name: '保存子项目' }).press('Enter');
  // Playwright treats runs of whitespace in an expected string as one space, so the line break
  // matches any gap between the article and its sub-item.
  await expect(hub.getByRole('group', { name: '公约汇总预览' })).toContainText('第一条 按时到校\n（一）不迟到');
  await hub.getByRole('button', { name: '按条发布公约' }).press('Enter');
  await expect(hub.getByRole('status')).toContainText('班级公约已按条发布');
  await hub.getByRole('tab', { name: '班级公告' }).click();
  await expect(hub.getByRole('listitem').filter({ hasText: '第二条 保持安静' })).toContainText('展示中 · 重要');
});

test('a pasted list of names gets one reminder in the next break', async ({ page }) => {
  const hub = await openHub(page, '个人提醒');
  const students = hub.getByRole('checkbox');
  // allInnerTexts does not wait. Without this line it could read a list that is still loading and
  // return no names.
  await expect(students.first()).toBeVisible();
  // The name stands before the first " · " in an item, so "甲 · 初一" would give "甲". The first two
  // list items of the dialog have to be students.
  const names = (await hub.getByRole('listitem').allInnerTexts()).slice(0, 2).map((text) => text.split(' · ')[0]);
  const search = hub.getByLabel('搜索提醒对象');
  // Dispatches a paste event with its own DataTransfer, which needs no clipboard permission. A
  // dispatched event inserts no text by itself, so the result below must come from the page's
  // paste handler.
  await search.evaluate(
    (field, text) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text', text);
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    },
    `${names.join('、')}、赵无名`,
  );
  // Two names from the list and one that belongs to nobody were pasted, joined by "、": two are
  // added and the third is named as unmatched.
  await expect(hub.getByText('已匹配并加入 2 人；未匹配：赵无名')).toBeVisible();

  await hub.getByRole('button', { name: '去门卫室拿东西' }).click();
  await hub.getByRole('radio', { name: '下个课间发送' }).check();
  await hub.getByRole('button', { name: '合并发布（2 人）' }).click();
  await expect(hub.getByRole('status')).toContainText(/^已安排于 .+给 2 名学生/);
  await expect(hub.getByRole('listitem').filter({ hasText: '去门卫室拿东西' })).toContainText('待发送');
});

test('students who can not be read are not taken for none', async ({ page }) => {
  // Set before openHub, because the students are read when the dialog opens.
  await page.route(/\/students\?/, (route) => route.abort());
  const hub = await openHub(page, '个人提醒');
  await expect(hub.getByRole('alert')).toHaveText('网络异常，请检查连接');
  // The dash stands where a number would: after a failed read the count is unknown, which is not
  // the same as 0.
  await expect(hub.getByRole('heading', { name: '提醒与回复' })).toHaveText('提醒与回复 — 条消息');
  await expect(hub.getByText('暂无在读学生')).toHaveCount(0);
  // The retry would be aborted as well if the handler stayed.
  await page.unrouteAll();
  await hub.getByRole('button', { name: '重试' }).click();
  await expect(hub.getByRole('checkbox').first()).toBeVisible();
});

test('a voice is played under the name of the student who has spoken', async ({ page }) => {
  // The name doubles as the id, which is why the requested studentId can be compared with "乙" at
  // the end.
  const [silent, speaker] = ['甲', '乙'].map((studentName) => ({ studentId: studentName, studentName }));
  // Only the second recipient has replied, so code that simply took the first one would ask for
  // "甲" and fail.
  const recipients = [silent, { ...speaker, voiceRepliedAt: '2026-09-01T08:00:00Z' }];
  const reminder = { id: 'one', content: '交作业', status: 'ACTIVE', recipients };
  await page.route(/\/personal-reminders\?/, (route) => route.fulfill({ json: { ok: true, data: [reminder] } }));
  let asked = '';
  // Notes whose voice is requested. The body is no playable audio; the test checks the request and
  // the label, not the sound.
  await page.route(/\/personal-reminders\/one\/voice/, (route) => {
    asked = new URL(route.request().url()).searchParams.get('studentId') ?? '';
    return route.fulfill({ contentType: 'audio/webm', body: 'sound' });
  });
  const hub = await openHub(page, '个人提醒');
  await hub.getByRole('button', { name: '播放语音回复' }).click();
  await expect(hub.getByLabel('乙的语音回复')).toBeVisible();
  expect(asked).toBe('乙');
});

/** A picture of one pixel. */
const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
