import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import { build, type PreviewServer, preview } from 'vite';

// The components as their gallery shows them, in React's strict mode, which mounts everything twice.
let server: PreviewServer;
test.describe.configure({ mode: 'serial' });
test.beforeAll(async ({ browserName: _ }, { project }) => {
  const gallery = 'src/core/kit/gallery.html';
  const outDir = join(project.outputDir, 'gallery');
  await build({ mode: 'development', logLevel: 'error', build: { outDir, rolldownOptions: { input: gallery } } });
  server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
});
test.afterAll(() => server.close());

test.beforeEach(async ({ page }) => {
  await page.clock.install();
  await page.goto(`${server.resolvedUrls?.local[0]}src/core/kit/gallery.html`);
});

test('arrow keys choose a view, around both ends', async ({ page }) => {
  const views = page.getByRole('radiogroup', { name: '名册视图' });
  await views.getByRole('radio', { name: '全部' }).focus();
  for (const [key, view] of [
    ['ArrowLeft', '已归档'],
    ['ArrowDown', '全部'],
    ['ArrowRight', '待关注'],
  ] as const) {
    await page.keyboard.press(key);
    await expect(views.getByRole('radio', { name: view })).toBeChecked();
    await expect(views.getByRole('radio', { name: view })).toBeFocused();
  }
});

test('a delete button acts on the second press only, within three seconds', async ({ page }) => {
  const ask = page.getByRole('button', { name: '移入回收站', exact: true });
  const confirm = page.getByRole('button', { name: '确认移入回收站？' }).first();
  await ask.click();
  await page.clock.runFor(2900);
  await expect(confirm).toBeVisible();
  await page.clock.runFor(200);
  await expect(ask).toBeVisible();
  await expect(page.getByText('已移入 0 次')).toBeVisible();

  // The other half of a double click and an Enter that is held answer nothing.
  await ask.dblclick();
  await page.clock.runFor(600);
  await expect(confirm).toBeEnabled();
  await confirm.focus();
  await page.clock.runFor(3000);
  for (let press = 0; press < 5; press += 1) {
    await page.keyboard.down('Enter');
    await page.clock.runFor(400);
  }
  await page.keyboard.up('Enter');
  await expect(page.getByText('已移入 0 次')).toBeVisible();

  await confirm.click();
  await expect(ask).toBeVisible();
  await expect(page.getByText('已移入 1 次')).toBeVisible();
});

test('a double click opens a dialog, presses nothing in it and leaves it open', async ({ page }) => {
  const open = page.getByRole('button', { name: '对话框', exact: true });
  await open.dblclick();
  await page.clock.runFor(600);
  await expect(page.getByRole('dialog')).toBeVisible();
});

test('composing Chinese text loses nothing, and a paste is cut in the middle of it', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  const note = page.getByRole('textbox', { name: '考勤备注' });
  await note.fill('');
  const keyboard = await context.newCDPSession(page);
  for (const text of ['j', 'jia', 'jiazhang']) {
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await keyboard.send('Input.insertText', { text: '家长' });
  await expect(note).toHaveValue('家长');

  await page.evaluate(() => navigator.clipboard.writeText('一二三四五六七八九十'.repeat(2)));
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Control+v');
  await expect(note).toHaveValue('家一二三四五六七八九十一二三四五六七八长');
  await expect(page.getByText('已截断到 20 字')).toBeVisible();
});

test('a dialog takes the focus to its first field and gives it back', async ({ page }) => {
  const open = page.getByRole('button', { name: '对话框', exact: true });
  await open.click();
  const dialog = page.getByRole('dialog', { name: '编辑班级资料' });
  await expect(dialog.getByRole('textbox')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(dialog).toBeHidden();
  await expect(open).toBeFocused();
});

test('a page of several views keeps the chosen one in its address', async ({ page }) => {
  await page.goto(`${page.url()}?view=nothing&from=mail`);
  await expect(page.getByText('视图：unread')).toBeVisible();
  await page.getByRole('radiogroup', { name: '通知视图' }).getByRole('radio', { name: '全部' }).click();
  await expect(page).toHaveURL(/gallery\.html\?view=all$/);
  await page.getByRole('radiogroup', { name: '通知视图' }).getByRole('radio', { name: '未读' }).click();
  await expect(page).toHaveURL(/gallery\.html$/);
});
