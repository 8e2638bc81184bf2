/*
 * Exercises the weekly duty sheet: a full sheet is edited, kept over a change of page, saved and
 * printed, and two windows then edit the same week at once. The first journey fills the sheet
 * through the API, because only its size matters there. The second works through the page alone,
 * since the order of loading, writing and saving in both windows is what it tests.
 */
import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const DUTY = '/api/kelvo/v1/duty-rosters';

test('a duty sheet with three names in every cell is changed, saved and printed on one page', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/tools/duty');
  await expect(page.getByRole('table', { name: '班级卫生值日周表' })).toBeVisible();
  const classId = new URL(page.url()).searchParams.get('classId');
  const { data } = await (await page.request.get(`${DUTY}/context?classId=${classId}`)).json();
  const { roster, students } = data;
  const studentIds: string[] = students.slice(0, 3).map((student: { id: string }) => student.id);
  // Three pupils for each of five weekdays make 15 assignments per task, the fullest sheet this
  // journey has to fit on one page.
  const assignments = roster.layout.tasks.flatMap((task: string) =>
    [1, 2, 3, 4, 5].flatMap((weekday) => studentIds.map((studentId) => ({ studentId, weekday, task, note: null }))),
  );
  const filled = await page.request.put(`${DUTY}/rosters/${roster.id}/grid`, {
    headers: { 'If-Match': String(roster.version) },
    data: { name: roster.name, layout: roster.layout, assignments },
  });
  expect(filled.ok()).toBe(true);
  // The page was loaded before the sheet was filled behind its back, and editing must start from
  // the new version.
  await page.getByRole('button', { name: '刷新' }).click();

  // What is not saved yet survives a look at another page.
  const cell = page.getByRole('button', { name: '编辑周三倒垃圾' });
  await cell.click();
  // The fourth pupil, as the first three already stand in every cell.
  await page.getByRole('list', { name: '学生列表' }).getByRole('button').nth(3).click();
  await page.getByRole('textbox', { name: '格子文字' }).fill('公益岗 *');
  await page.getByRole('button', { name: '确认填充' }).click();
  await expect(page.getByText('有未保存修改')).toBeVisible();
  await page.getByRole('link', { name: '座位表' }).click();
  await expect(page.getByRole('heading', { name: '座位表' }).first()).toBeVisible();
  await page.getByRole('link', { name: '值日表' }).click();
  await expect(cell).toContainText(students[3].fullName);
  await expect(cell).toContainText('公益岗 *');
  await page.getByRole('button', { name: '保存值日表' }).click();
  await expect(page.getByText('值日表已保存')).toBeVisible();
  await expect(page.getByText('有未保存修改')).toHaveCount(0);

  await page.getByRole('button', { name: 'A4 打印' }).click();
  await expect(page.getByRole('button', { name: '打印 / 另存为 PDF' })).toBeEnabled();
  const preview = page.frameLocator('iframe[title="A4 值日表打印预览"]');
  await expect(preview.getByRole('cell', { name: '公益岗 *' })).toBeVisible();
  // PDF output covers a whole page and not a single frame, so the preview is copied into a page of
  // its own. The outer HTML lacks the doctype, without which the copy would be laid out in quirks
  // mode.
  const sheet = await preview.locator('html').evaluate((html) => `<!doctype html>${html.outerHTML}`);
  const paper = await page.context().newPage();
  await paper.setContent(sheet);
  const pdf = await paper.pdf({ preferCSSPageSize: true });
  // Latin-1 turns each byte into one character, so the binary file can be searched as text. The
  // word boundary keeps "/Pages", the node of the page tree, out of the count.
  expect(pdf.toString('latin1').match(/\/Type\s*\/Page\b/g)).toHaveLength(1);
  await paper.close();

  await preview.getByRole('cell', { name: '公益岗 *' }).click(); // the focus is in the sheet, as after printing
  // Key presses inside a frame don't reach the document around it by themselves, yet Escape has to
  // close the dialog from there too.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('of two who arrange the week the second goes on with the work of both', async ({ page }) => {
  await signIn(page, '13800000001');
  const other = await openWindow(page);
  const cell = (of: Page, name: string) => of.getByRole('button', { name: `编辑${name}` });
  async function write(of: Page, name: string, text: string) {
    await cell(of, name).click();
    await of.getByRole('textbox', { name: '格子文字' }).fill(text);
    await of.getByRole('button', { name: '确认填充' }).click();
  }
  const save = (of: Page) => of.getByRole('button', { name: '保存值日表' }).click();
  // Both windows load before either writes, so they start from the same state and the later save
  // meets a newer one.
  for (const each of [page, other]) await each.goto('/workbench/tools/duty');
  await write(page, '周一倒垃圾', '先到先得');
  await write(page, '周二倒垃圾', '轮流');
  // Tuesday is the one cell that both change; Monday belongs to the first window and Wednesday to
  // the second.
  await write(other, '周二倒垃圾', '抽签');
  await write(other, '周三倒垃圾', '自愿');
  await save(page);
  await expect(page.getByText('值日表已保存')).toBeVisible();

  // This save ends in a notice and not in success: the sheets are merged, and for Tuesday the
  // window goes on showing its own text. It takes another save to store the result.
  await save(other);
  await expect(other.getByText('两边都改过、现在显示这里的内容：周二倒垃圾')).toBeVisible();
  await save(other);
  await expect(other.getByText('值日表已保存')).toBeVisible();
  await page.reload();
  await expect(cell(page, '周一倒垃圾')).toContainText('先到先得');
  await expect(cell(page, '周二倒垃圾')).toContainText('抽签');
  await expect(cell(page, '周三倒垃圾')).toContainText('自愿');

  // What a snapshot takes the place of can be had back.
  await page.getByRole('button', { name: '快照', exact: true }).click();
  await page.getByRole('button', { name: '应用' }).last().click();
  await expect(cell(page, '周一倒垃圾')).not.toContainText('先到先得');
  await page.getByRole('button', { name: '快照', exact: true }).click();
  // Applying a snapshot has put the replaced sheet among the snapshots, and this entry brings it
  // back.
  await page.getByRole('listitem').filter({ hasText: '更换前' }).getByRole('button', { name: '应用' }).click();
  await expect(cell(page, '周一倒垃圾')).toContainText('先到先得');
});
