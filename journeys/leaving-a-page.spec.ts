import { createClass, expect, signIn, test } from './workbench.ts';

test('only what is typed and not yet saved keeps her from turning to another class or note', async ({ page }) => {
  let questions = 0;
  page.on('dialog', (question) => {
    questions += 1;
    void question.dismiss();
  });
  await signIn(page);
  for (const name of ['初二3班', '初一2班']) await createClass(page, name);
  await page.goto('/workbench/class/observations');
  const classes = page.getByRole('combobox', { name: '我的班级' });
  const shown = await classes.locator('option:checked').innerText();
  const other = shown === '初二3班' ? '初一2班' : '初二3班';
  const note = page.getByRole('textbox', { name: '观察记录正文' });
  for (const text of ['今天大扫除', '今天大扫除，很整齐']) {
    await note.fill(text);
    await classes.selectOption(other);
    await page.getByRole('button', { name: '新建当天记录' }).click();
    await expect(note).toHaveValue(text);
    await page.getByRole('button', { name: '保存记录' }).click();
  }
  expect(questions).toBe(4);

  await page.getByRole('button', { name: '打开芽宝助手' }).click();
  await page.getByLabel('告诉芽宝你要做什么').fill(`打开${other}的成员页面`);
  await classes.selectOption(other);
  await expect(note).toHaveValue('');
  expect(questions).toBe(4);

  // No page speaks for this text: it is never saved.
  await page.goto('/workbench/growth/reports');
  await page.getByRole('textbox', { name: '班主任寄语' }).fill('继续加油');
  await classes.selectOption(shown);
  expect(questions).toBe(5);
});
