import { readFile } from 'node:fs/promises';
import { createClass, expect, signIn, test } from './workbench.ts';

test('a poster is dragged, exported in full size and printed on one sheet that lies as it does', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/resources/poster?template=celebration');
  await page.getByRole('button', { name: '添加文字' }).click();
  // A line break of a text program, which no picture can hold.
  await page.getByLabel('文字内容').fill('高一3班\u000b主题班会\n5月18日 15:50');

  const layer = page.getByRole('button', { name: /^拖动文字移动：高一3班/ });
  const before = await layer.boundingBox();
  if (!before) throw new Error('The text has no place.');
  await page.mouse.move(before.x + 20, before.y + 10);
  await page.mouse.down();
  await page.mouse.move(before.x + 80, before.y - 30, { steps: 4 });
  await page.mouse.up();
  await expect.poll(async () => Math.round(((await layer.boundingBox())?.x ?? 0) - before.x)).toBe(60);

  await page.getByRole('button', { name: '保存到本机' }).click();
  await page.getByRole('button', { name: '读书分享' }).click();
  await page.getByRole('button', { name: '载入草稿' }).click();
  await expect(layer).toBeVisible();

  for (const [label, width, height] of [
    ['A4 纵向', 1600, 2264],
    ['A4 横向', 2264, 1600],
  ] as const) {
    await page.getByRole('radio', { name: label }).click();
    const download = page.waitForEvent('download');
    await page.getByRole('button', { name: '导出 PNG' }).click();
    expect((await download).suggestedFilename()).toBe('节日板报.png');
    const picture = await readFile(await (await download).path());
    expect([picture.readUInt32BE(16), picture.readUInt32BE(20)]).toEqual([width, height]);

    const paper = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
    const sheets = [...paper.matchAll(/\/MediaBox\s*\[0 0 (\S+) (\S+)\]/g)].map(
      (box) => Number(box[1]) > Number(box[2]),
    );
    expect(sheets).toEqual([width > height]);
  }
});
