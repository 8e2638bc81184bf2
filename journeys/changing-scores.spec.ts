import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const revision = (page: Page) => page.getByRole('dialog', { name: '成绩修订' });

async function openRevision(page: Page) {
  await page.goto('/workbench/data/grades?tab=scores');
  await page.getByRole('button', { name: /^修订/ }).first().press('Enter');
}

async function revise(page: Page, score: string, reason: string) {
  const dialog = revision(page);
  await dialog.getByLabel('状态', { exact: true }).selectOption('正常');
  await dialog.getByLabel('分数').fill(score);
  await dialog.getByLabel(/^修订原因/).fill(reason);
  await page.keyboard.press('Tab');
  await dialog.getByRole('button', { name: '保存修订' }).press('Enter');
}

test('of two who revise one score the second is told, and keeps what was typed', async ({ page }) => {
  await signIn(page, '13800000001');
  const other = await openWindow(page);
  await openRevision(page);
  await openRevision(other);
  await revise(page, '61.5', '复核更正');
  await expect(revision(page)).toContainText('修订已保存，成绩列表已同步。');

  await revise(other, '62', '登分错误');
  await revision(other).getByRole('button', { name: '读取最新版本，保留草稿' }).click();
  await expect(revision(other)).toContainText('服务器成绩 61.5');
  await expect(revision(other).getByLabel('分数')).toHaveValue('62');
  await revision(other).getByRole('button', { name: '保存修订' }).click();
  await expect(revision(other)).toContainText('修订已保存，成绩列表已同步。');
  await expect(revision(other)).toContainText('登分错误');

  // Until the newest version is there, nothing can be typed upon what was read before.
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(/\/grades\/scores\/[^/]+$/, (route) => isAnswered.then(() => route.continue()));
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: /^修订/ }).first().press('Enter');
  await expect(revision(page)).toContainText('正在读取成绩详情…');
  await expect(revision(page).getByLabel('分数')).toBeHidden();
  answer();
  await expect(revision(page).getByLabel('分数')).toHaveValue('62');

  await page.reload();
  await expect(page.getByRole('row').nth(1)).toContainText('62');
});

test('an import that broke off goes on where it was', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/data/grades');
  await page.getByRole('button', { name: '导入成绩' }).click();
  const dialog = page.getByRole('dialog', { name: '导入成绩' });
  const names = await page.evaluate(async () => {
    const read = async (path: string) => (await (await fetch(`/api/kelvo/v1/roster/${path}`)).json()).data;
    const { id } = (await read('classes')).find(({ name }: { name: string }) => name === '初二3班');
    const students: { fullName: string }[] = await read(`classes/${id}/students`);
    return students.map(({ fullName }) => fullName);
  });
  await dialog.getByRole('radio', { name: '粘贴表格' }).click();
  await dialog.getByRole('radio', { name: /按学号 \/ 姓名匹配名册/ }).check();
  const lines = names.map((name, index) => `${name}\t${index + 40}\t${index + 50}`);
  await dialog.getByLabel(/^粘贴成绩内容/).fill(['姓名\t语文\t数学', ...lines].join('\n'));
  await dialog.getByLabel('考试名称').fill('单元测验');

  // The second subject's rows are lost on the way.
  let lost = 0;
  await page.route('**/imports/*/rows', (route) =>
    route.request().method() === 'PUT' && ++lost === 2 ? route.abort() : route.continue(),
  );
  await dialog.getByRole('button', { name: '预检' }).click();
  await expect(dialog).toContainText('数学：预检失败，可重试');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '导入成绩' }).click();
  await dialog.getByRole('button', { name: '预检' }).click();
  await dialog.getByRole('checkbox', { name: /我已核对匹配结果/ }).check();

  let commits = 0;
  await page.route('**/imports/*/commit', (route) => (++commits === 2 ? route.abort() : route.continue()));
  await dialog.getByRole('button', { name: /^确认导入/ }).click();
  await expect(dialog).toContainText('提交失败，可重试');
  await dialog.getByRole('button', { name: '重试未完成科目' }).click();
  await expect(dialog).toContainText(`写入成绩 ${names.length * 2} 条`);
  expect(commits).toBe(3);

  await dialog.getByRole('button', { name: '关闭' }).last().click();
  await page.getByRole('tab', { name: /考试管理/ }).click();
  await expect(page.getByRole('row', { name: /单元测验/ })).toHaveCount(2);
});

test('what was refused can be corrected, and no exam is made twice', async ({ page }) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/data/grades');
  await page.getByRole('button', { name: '导入成绩' }).click();
  const dialog = page.getByRole('dialog', { name: '导入成绩' });
  await dialog.getByRole('radio', { name: '粘贴表格' }).click();
  await expect(dialog.getByRole('button', { name: '预检' })).toHaveAccessibleDescription('请先粘贴成绩内容。');
  await dialog.getByLabel(/^粘贴成绩内容/).fill('初二3班随堂测验\n姓名\t语文\t数学\n王晓彤\t80\t90');
  await dialog.getByLabel('考试名称').fill('随堂测验');

  const refusal = { ok: false, error: { code: 'FORBIDDEN', message: '当前账号没有可以登记“数学”成绩的班级' } };
  await page.route('**/grades/exams', (route) =>
    route.request().postDataJSON()?.subjectName === '数学'
      ? route.fulfill({ status: 403, json: refusal })
      : route.continue(),
  );
  await dialog.getByRole('button', { name: '预检' }).click();
  await expect(dialog.getByRole('alert')).toContainText(refusal.error.message);
  await expect(dialog.getByLabel('考试名称')).toHaveValue('随堂测验');
  await expect(dialog.getByLabel('考试名称')).toBeEnabled();

  await page.unroute('**/grades/exams');
  await dialog.getByRole('button', { name: '预检' }).click();
  await expect(dialog).toContainText('可导入 2 ');

  // The full score was wrong.
  page.once('dialog', (question) => question.accept());
  await dialog.getByRole('button', { name: '开始新导入' }).click();
  await dialog.getByRole('radio', { name: '粘贴表格' }).click();
  await dialog.getByLabel(/^粘贴成绩内容/).fill('姓名\t语文\t数学\n王晓彤\t110\t90');
  await dialog.getByLabel('考试名称').fill('随堂测验');
  await dialog.getByLabel(/满分/).first().fill('120');
  await dialog.getByRole('button', { name: '预检' }).click();
  await expect(dialog).toContainText('可导入 2 ');
  await dialog.getByRole('button', { name: '关闭' }).last().click();
  await page.getByRole('tab', { name: /考试管理/ }).click();
  await expect(page.getByRole('row', { name: /随堂测验/ })).toHaveCount(2);
});
