/*
 * Follows files through a team's shared library: from a draft through approval to a download, and
 * through an upload that fails halfway. Both tests reach the team by searching for it in
 * openLibrary. The first needs two signed-in people, one who submits and one who approves, and
 * ends by comparing the downloaded bytes with those uploaded.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { expect, type Page } from '@playwright/test';
import { signIn, test } from './workbench.ts';

test.use({ withSample: true });

async function openLibrary(page: Page, phone: string) {
  await signIn(page, phone);
  await page.goto('/workbench/community/friends');
  await page.getByPlaceholder('搜索团队或学校名称').fill('青禾实验');
  await page.keyboard.press('Enter');
  await page.getByRole('link', { name: /青禾实验学校.*已建团队/ }).click();
  await page.getByRole('tab', { name: '资源共享' }).click();
}

test('a worksheet goes from a draft to a colleague, past the manager of the circle', async ({ browser, page }) => {
  // Just a PDF's opening marker and some text; the content matters only for the comparison at the
  // end.
  const bytes = Buffer.from('%PDF-1.7 小数练习');
  // Without a listener Playwright dismisses dialogs, which would cancel any step that asks for
  // confirmation.
  page.on('dialog', (dialog) => dialog.accept());
  await openLibrary(page, '13800000002');
  await page.getByRole('tab', { name: '我的投稿' }).click();
  await page.getByPlaceholder('例如：三年级分数单元练习').fill('小数单元练习');
  await page
    .getByLabel('选择附件')
    .first()
    .setInputFiles({ name: '小数练习.pdf', mimeType: 'application/pdf', buffer: bytes });
  await page.getByRole('button', { name: '保存为草稿' }).click();
  // Found by its heading, because the attachments inside a draft are list items too.
  const draft = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: '小数单元练习' }) });
  await expect(draft).toContainText('小数练习.pdf');
  await draft.getByRole('button', { name: '提交审核' }).click();
  await expect(draft).toContainText('待审核');

  const manager = await (await browser.newContext({ baseURL: new URL(page.url()).origin })).newPage();
  await openLibrary(manager, '13800000001');
  await manager.getByRole('tab', { name: /审核与举报/ }).click();
  // The field for the reason carries the worksheet's title, the button does not. Going up to the
  // parent finds the button beside that field, so no other submission is published by mistake.
  await manager
    .getByLabel('退回原因：小数单元练习')
    .locator('xpath=..')
    .getByRole('button', { name: '通过并发布' })
    .click();
  await manager.getByRole('tab', { name: '资源库' }).click();
  // Starts waiting before the click and is awaited after it; a wait begun later could miss the
  // download.
  const download = manager.waitForEvent('download');
  await manager.getByRole('button', { name: '下载小数练习.pdf' }).click();
  expect(await readFile(await (await download).path())).toEqual(bytes);
});

test('files chosen again after a lost connection are attached once', async ({ page }, info) => {
  // outputPath lies in a folder of this test's own, so parallel runs don't share the files.
  const files = ['小数.pdf', '分数.pdf'].map((name) => info.outputPath(name));
  for (const file of files) await writeFile(file, `%PDF-1.7 ${file}`);
  await openLibrary(page, '13800000002');
  await page.getByRole('tab', { name: '我的投稿' }).click();
  await page.getByPlaceholder('例如：三年级分数单元练习').fill('计算练习');
  // Each call chooses both files again, just as someone would who does not know which of them
  // arrived.
  const save = async () => {
    await page.getByLabel('选择附件').first().setInputFiles(files);
    await page.getByRole('button', { name: '保存为草稿' }).click();
  };
  // File names travel percent-encoded in a header, so they are decoded before comparing. Only the
  // second file is cut off; the first is stored.
  await page.route(/\/files$/, (route) =>
    decodeURIComponent(route.request().headers()['x-file-name'] ?? '') === '分数.pdf'
      ? route.abort()
      : route.continue(),
  );
  await save();
  const draft = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: '计算练习' }) });
  // Given an array, toContainText also demands as many items as entries: one here, and two after
  // the second save, where a repeated first file would make three.
  await expect(draft.getByRole('listitem')).toContainText(['小数.pdf']);

  await page.unrouteAll();
  await save();
  await expect(draft.getByRole('listitem')).toContainText(['小数.pdf', '分数.pdf']);
});
