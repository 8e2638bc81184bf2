import { utils, writeXLSX } from '@e965/xlsx';
import { expect, newPhone, signIn, signInByCode, test, verify } from './workbench.ts';

const owner = newPhone();
test.use({ settings: { OPERATOR_PHONE: owner } });

const blankRoster = () => {
  const sheet = utils.aoa_to_sheet([['事项', '周一'], ['扫地']]);
  return writeXLSX({ SheetNames: ['值日'], Sheets: { 值日: sheet } }, { type: 'buffer' }) as Buffer;
};

test('a table goes from its draft to a teacher, and back when something is wrong with it', async ({
  page,
  browser,
}) => {
  await page.goto('/workbench/admin');
  await signInByCode(page, owner);
  await page.getByRole('button', { name: '验证并进入后台' }).click();
  await verify(page, owner);

  await page.getByRole('link', { name: '内容管理' }).click();
  await page.getByRole('button', { name: '新建草稿' }).click();
  await page.getByLabel('标题').fill('一天值日表');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: '一天值日表' })).toBeVisible();
  const purpose = page.getByLabel('用途说明');
  await purpose.fill('打印后贴在教室');
  const file = { name: '值日表.xlsx', mimeType: '', buffer: blankRoster() };
  await page.getByLabel('上传文档原件（PDF、DOCX、XLSX）').setInputFiles(file);
  await expect(page.getByText('原文件 · 值日表.xlsx')).toBeVisible();
  await expect(purpose).toHaveValue('打印后贴在教室');
  await page.getByRole('button', { name: '保存草稿' }).click();
  await page.getByRole('button', { name: '提交审核' }).click();
  await page.getByRole('button', { name: '审核通过' }).click();
  await page.getByLabel('若由本人提交').check();
  await page.getByRole('button', { name: '继续本人验证' }).click();
  await verify(page, owner);

  const teacher = await browser.newPage();
  await signIn(teacher);
  await teacher.goto('/resources/');
  await teacher.getByRole('link', { name: '一天值日表' }).click();
  await expect(teacher.getByText('打印后贴在教室')).toBeVisible();
  const download = teacher.waitForEvent('download');
  await teacher.getByRole('link', { name: '值日表.xlsx' }).click();
  expect((await download).suggestedFilename()).toBe('值日表.xlsx');

  await page.getByRole('button', { name: '新建版本' }).click();
  await expect(page.getByText('已发布 · 第 2 版（草稿） · ')).toBeVisible();
  await page.getByRole('button', { name: '下架资源' }).click();
  await page.getByLabel('原因').fill('表头写错了');
  await page.getByRole('button', { name: '继续本人验证' }).click();
  await verify(page, owner);
  await expect(page.getByText('已下架 · 第 2 版')).toBeVisible();
  await expect(page.getByRole('button', { name: '保存草稿' })).toBeEnabled();
  await teacher.reload();
  await expect(teacher.getByRole('heading', { name: '资源已下架' })).toBeVisible();
  await teacher.close();
});
