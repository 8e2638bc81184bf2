import { expect, signIn, test } from './workbench.ts';

const names = ['王晓彤', '李宇轩', '张思涵', '刘嘉怡', '陈文浩'];
const students = Array.from({ length: 55 }, (_, index) => `${index + 1}\t${names[index % 5]}`);
const CLASSES = '/api/kelvo/v1/roster/classes';

test('a newcomer pastes her class list and sees her students; a lost answer makes no second class', async ({
  page,
}) => {
  await signIn(page);
  await page.goto('/workbench/');
  await expect(page.getByLabel('班级名称')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('班级名称长度应为 1 至 20 个字符。')).toBeVisible();
  await page.keyboard.type('高一3班');

  let isLost = true;
  await page.route(`**${CLASSES}`, async (route) => {
    if (route.request().method() === 'POST' && isLost) {
      isLost = false;
      await route.fetch();
      await route.abort();
    } else await route.continue();
  });
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('网络异常');
  await page.getByRole('button', { name: '继续' }).dblclick();

  await expect(page.getByLabel('粘贴表格文本')).toBeFocused();
  const listed = await (await page.request.get(CLASSES)).json();
  expect(listed.data.map(({ name }: { name: string }) => name)).toEqual(['高一3班']);
  await page.reload(); // goes on where she was
  await page.getByLabel('粘贴表格文本').fill(['学号\t姓名', ...students].join('\n'));
  await page.getByRole('button', { name: '解析文本' }).click();
  await page.getByRole('button', { name: '下一步：预检并查看结果' }).click();
  await page.getByRole('button', { name: '确认导入有效行' }).waitFor();
  await page.getByRole('button', { name: '继续' }).click(); // asks before it drops the list, and hears no
  await page.getByRole('button', { name: '确认导入有效行' }).click();

  await expect(page.getByRole('heading', { level: 1 })).toHaveText('学生名册');
  await expect(page.getByText('55 名学生')).toBeVisible();
  await expect(page.getByLabel('我的班级')).toContainText('高一3班');
});
