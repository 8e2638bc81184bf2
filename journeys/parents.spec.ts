import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

test('a parent comes from the code in the classroom to the child, once the teacher has looked', async ({
  page,
  browser,
  baseURL,
}) => {
  await signIn(page, '13800000001');
  await page.goto('/workbench/affairs/parent-contact');
  const region = (title: string) => page.locator('section').filter({ has: page.getByRole('heading', { name: title }) });
  const name = await region('尚未接入').getByRole('listitem').first().innerText();

  await page.getByRole('button', { name: '生成邀请' }).click();
  await expect(page.getByRole('img', { name: '家长邀请二维码' })).toBeVisible();
  const link = await page.getByText('/parent/join?token=').innerText();
  const [classCode = ''] = (await page.getByRole('button', { name: /^数字班级码/ }).innerText()).match(/\d{8}/) ?? [];

  const athome = await browser.newPage({ baseURL });
  await athome.goto(link);
  await athome.getByLabel('邀请链接、口令或班级码').fill(classCode);
  await athome.getByLabel('孩子姓名').fill(name);
  await athome.getByRole('button', { name: '提交申请' }).click();
  await expect(athome.getByText('申请已提交，请等待老师审核。')).toBeVisible();

  await page.getByRole('button', { name: '刷新家长接入' }).click();
  const claim = page.getByRole('listitem').filter({ hasText: `孩子姓名：${name}` });
  await claim.getByRole('button', { name: '通过' }).click();
  await expect(page.getByText('通过前请选择当前班级中的学生。')).toBeVisible();
  await claim.getByLabel(`为 ${name} 选择学生`).selectOption({ index: 1 }); // whoever is called so stands in front
  await claim.getByRole('button', { name: '通过' }).click();
  await expect(claim).toHaveCount(0);
  await expect(region('家庭成员关系').getByText(name)).toBeVisible();
  await expect(region('尚未接入').getByText(name)).toHaveCount(0);

  // Taken back, the invitation lets nobody else in.
  const invitations = page.getByRole('button', { name: '撤销', exact: true });
  await expect(invitations).toHaveCount(2);
  const hers = page.locator('div', { hasText: `链接尾号 ${link.slice(-4)}` }).filter({ has: invitations });
  await hers.last().getByRole('button', { name: '撤销' }).click();
  await page.getByRole('button', { name: '确认撤销邀请？' }).click();
  await expect(page.getByText('本轮邀请已撤销。')).toBeVisible();
  await expect(page.getByRole('img', { name: '家长邀请二维码' })).toHaveCount(0);
  await expect(page.getByText('/parent/join?token=')).toHaveCount(0);
  await athome.getByLabel('孩子姓名').fill('别人');
  await athome.getByRole('button', { name: '提交申请' }).click();
  await expect(athome.getByText('邀请无效、已撤销或已过期')).toBeVisible();
  await athome.close();
});
