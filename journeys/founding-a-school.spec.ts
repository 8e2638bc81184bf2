import { createClass, expect, signIn, test } from './workbench.ts';

test('a teacher founds a school and finds herself in it; her own class stays where it was', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/settings');
  await page.getByRole('button', { name: '创建学校组织' }).click();
  await page.getByRole('button', { name: '创建组织' }).click();

  const dialog = page.getByRole('dialog', { name: '创建学校组织' });
  await dialog.getByLabel('省份').selectOption('浙江省');
  await dialog.getByLabel('城市').selectOption('杭州市');
  await dialog.getByLabel('区/县').selectOption('西湖区');
  await dialog.getByRole('button', { name: '找不到学校？手动输入' }).click();
  await page.keyboard.type('青禾实验学校');
  await expect(dialog.getByLabel('组织名称')).toHaveValue('青禾实验学校');
  await dialog.getByLabel('组织标识').fill('Qinghe_1');
  await dialog.getByRole('button', { name: '创建组织' }).click();

  await expect(page).toHaveURL(/\/workbench\/school\/overview$/);
  await expect(page.getByText('当前角色具备学校管理能力。')).toBeVisible();
  await page.getByRole('link', { name: '返回教学工作台' }).click();
  const place = page.getByRole('navigation', { name: '当前位置' });
  await expect(place).toContainText('青禾实验学校');
  await expect(page.getByText('创建第一个班级')).toBeVisible();
});
