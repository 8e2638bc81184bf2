import { createClass, expect, signIn, test } from './workbench.ts';

const slides = { name: '分数的意义.pptx', mimeType: 'application/octet-stream', buffer: Buffer.from('slides') };

test('slides from the phone stand on the classroom computer, are kept, downloaded and gone from both', async ({
  page: phone,
  browser,
  baseURL,
}) => {
  await signIn(phone);
  await createClass(phone);
  await phone.setViewportSize({ width: 375, height: 800 });
  const classroom = await browser.newContext({ baseURL, storageState: await phone.context().storageState() });
  const computer = await classroom.newPage();
  for (const page of [phone, computer]) await page.goto('/workbench/tools/courseware');
  await expect(computer.getByText('还没有传递内容')).toBeVisible();

  await phone.getByLabel('选择文件').setInputFiles(slides);
  await phone.getByLabel('发送文本').fill(' 视频：https://example.com/1。 ');
  await phone.getByRole('button', { name: '发送', exact: true }).click();
  await expect(computer.getByText(slides.name)).toBeVisible({ timeout: 6_000 });
  await expect(computer.getByRole('link', { name: 'https://example.com/1', exact: true })).toBeVisible({
    timeout: 6_000,
  });

  const download = computer.waitForEvent('download');
  await computer.getByRole('button', { name: `下载 ${slides.name}` }).click();
  expect((await download).suggestedFilename()).toBe(slides.name);

  await computer.getByRole('button', { name: '收藏', exact: true }).first().click();
  await phone.getByRole('button', { name: '收藏', exact: true }).last().click();
  await expect(phone.getByRole('tab', { name: '收藏 (2)' })).toBeVisible();

  await computer.getByRole('button', { name: `删除 ${slides.name}` }).click();
  await expect(phone.getByText(slides.name, { exact: true })).toHaveCount(0, { timeout: 6_000 });
  await classroom.close();
});

test('what was shared into the phone’s app and could not be sent is tried again, once', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.addInitScript(() => {
    const shares = [{ id: 's1', name: '板书.jpg', size: 2_000_000 }];
    const sent: string[] = [];
    const plugin = {
      getPendingShares: async () => ({ items: [...shares], accountContextSupported: true }),
      uploadShare: async ({ id }: { id: string }) => {
        sent.push(id);
        await new Promise((resolve) => setTimeout(resolve, 300));
        if (sent.length === 1) throw new Error('网络中断');
        shares.length = 0;
      },
    };
    Object.assign(window, { sent, Capacitor: { isNativePlatform: () => true, Plugins: { KelvoShare: plugin } } });
  });
  await page.goto('/workbench/tools/courseware');
  await expect(page.getByText('网络中断', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '重试上传' }).click();
  await expect(page.getByText('「板书.jpg」已上传到课件传递空间')).toBeVisible();
  await expect(page.getByText('待上传的分享文件')).toHaveCount(0);
  expect(await page.evaluate(() => (window as unknown as { sent: string[] }).sent)).toEqual(['s1', 's1']);
});
