import type { Page } from '@playwright/test';
import { changeAccount, expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

/** Both have read the same before either saves. */
async function twoAt(page: Page, address: string, open: (of: Page) => Promise<void>): Promise<Page> {
  await signIn(page, '13800000001');
  await page.goto(address);
  const colleague = await openWindow(page);
  await colleague.goto(page.url());
  for (const of of [page, colleague]) await open(of);
  return colleague;
}

test('cameras that a colleague has switched off stay off when a site is added', async ({ page }) => {
  const dialog = (of: Page) => of.getByRole('dialog', { name: '班级千里眼' });
  const save = (of: Page) => dialog(of).getByRole('button', { name: '保存设置' }).click();
  const colleague = await twoAt(page, '/workbench/tools/display', async (of) => {
    await of.getByRole('button', { name: /^班级千里眼/ }).click();
    if (of !== page) return;
    await dialog(of).getByLabel('启用自动拍照').check();
    await save(of);
    await expect(dialog(of).getByRole('status')).toContainText('随机拍照已开启');
  });
  await colleague.reload();
  await colleague.getByRole('button', { name: /^班级千里眼/ }).click();
  await dialog(colleague).getByLabel('启用自动拍照').uncheck();
  await save(colleague);
  await expect(dialog(colleague).getByRole('status')).toContainText('随机拍照已关闭');

  await dialog(page)
    .getByLabel(/^课间娱乐网站域名/)
    .fill('video.example');
  await save(page);
  await expect(dialog(page).getByRole('status')).toContainText('随机拍照已关闭');
  await expect(dialog(page).getByLabel('启用自动拍照')).not.toBeChecked();
});

test("a colleague's note on a homework is read before it can be replaced", async ({ page }) => {
  const note = (of: Page) => of.getByRole('dialog', { name: /^快速备注/ });
  const save = (of: Page) => note(of).getByRole('button', { name: '保存备注' }).click();
  const colleague = await twoAt(page, '/workbench/tasks/assignments', async (of) => {
    const student = of.getByRole('button', { name: /点击添加快速备注$/ }).first();
    await expect(student).toBeVisible();
    await student.click();
  });
  await note(colleague).getByLabel('备注').fill('已联系家长，孩子住院');
  await save(colleague);
  await expect(note(colleague)).toHaveCount(0);

  await note(page).getByLabel('备注').fill('明天补交');
  await save(page);
  await expect(note(page).getByRole('region', { name: '已保存的备注' })).toContainText('孩子住院');
  await save(page);
  await expect(note(page)).toHaveCount(0);
});

test('two who add children to a follow-up both find theirs in it', async ({ page }) => {
  const child = (of: Page, index: number) =>
    of.getByRole('region', { name: '调整关联学生' }).getByRole('checkbox').nth(index);
  const save = (of: Page) => of.getByRole('button', { name: '保存关联学生' }).click();
  const colleague = await twoAt(page, '/workbench/class/followups', async (of) => {
    await of.getByRole('button', { name: '调整关联学生' }).click();
  });
  await child(colleague, 20).check();
  await save(colleague);
  await expect(colleague.getByText('关联学生已更新；历史只保留追加审计。').first()).toBeVisible();

  await child(page, 30).check();
  await save(page);
  await expect(page.getByText('该事项已被更新').first()).toBeVisible();
  for (const index of [20, 30]) await expect(child(page, index)).toBeChecked();
  await save(page);
  await expect(page.getByText('关联学生已更新；历史只保留追加审计。').first()).toBeVisible();
});

test('of two who edit a member of the directory the second sees the new number and can go on', async ({ page }) => {
  await signIn(page, '13800000001');
  const colleague = await openWindow(page);
  await page.goto('/workbench/');
  await changeAccount(page, '青禾实验学校');
  await page.goto('/workbench/school/directory/members');
  await page.getByRole('button', { name: '添加成员' }).click();
  await page.getByRole('dialog').getByLabel('姓名').fill('陆采薇');
  await page.keyboard.press('Enter');
  await expect(page.getByText('成员已加入通讯录。')).toBeVisible();
  await colleague.goto('/workbench/school/directory/members'); // it begins in the account chosen last
  const editor = (of: Page) => of.getByRole('dialog', { name: '编辑通讯录成员' });
  const phone = (of: Page) => editor(of).getByRole('textbox', { name: '手机号' });
  const save = (of: Page) => editor(of).getByRole('button', { name: '保存' }).click();
  for (const of of [page, colleague]) await of.getByRole('button', { name: '编辑', exact: true }).click();
  await phone(colleague).fill('13911112222');
  await save(colleague);
  await expect(editor(colleague)).toHaveCount(0);

  await phone(page).fill('13933334444');
  await save(page);
  await expect(editor(page).getByRole('region', { name: '已保存的手机号' })).toContainText('13911112222');
  await save(page);
  await expect(editor(page)).toHaveCount(0);
});
