import type { Page } from '@playwright/test';
import { changeAccount, expect, newestMessage, newPhone, signIn, test } from './workbench.ts';

test.use({ withSample: true });

/** Lets the administrator invite somebody, and reads the link in the mail. */
async function inviteByMail(page: Page, address: string): Promise<string> {
  await signIn(page, '13800000001');
  await page.goto('/workbench/');
  await changeAccount(page, '青禾实验学校');

  await page.goto('/workbench/school/directory/invitations');
  await page.getByLabel('教师邮箱').fill(address);
  await page.keyboard.press('Enter');
  await expect(page.getByText('邀请已发送，请让教师从邮件链接完成注册。')).toBeVisible();
  return /\/join-school\.html#\S+/.exec(await newestMessage(page, address))?.[0] ?? '';
}

test('a teacher joins by mail, looks after a grade as long as she may, and is out when she is removed', async ({
  page,
  browser,
  origin,
}) => {
  const link = await inviteByMail(page, 'lu@example.cn');
  const colleague = await (await browser.newContext({ baseURL: origin, locale: 'zh-CN' })).newPage();
  await colleague.goto(link);
  const phone = newPhone();
  await colleague.getByLabel('手机号').fill(phone);
  await colleague.getByRole('button', { name: '获取验证码' }).click();
  await expect(colleague.getByLabel('验证码')).toBeFocused();
  await colleague.keyboard.type((await newestMessage(page, phone)).match(/\d{6}/)?.[0] ?? '');
  await colleague.getByLabel('姓名').fill('陆采薇');
  await colleague.getByRole('button', { name: '下一步' }).click();
  await expect(colleague.getByText(/你将以陆采薇.*加入青禾实验学校/)).toBeVisible();
  await colleague.getByRole('button', { name: '加入', exact: true }).click();
  await colleague.getByRole('link', { name: '进入课岚网' }).click();
  await expect(colleague.getByRole('navigation', { name: '当前位置' })).toContainText('青禾实验学校');

  // The next morning, too; there she has no class yet.
  const later = await colleague.context().newPage();
  await later.goto('/workbench/');
  await later.getByRole('link', { name: /你还没有加入班级/ }).click();
  await expect(later.getByText('把你加入任教班级。任教关系到期后，新学期由学校重新登记。')).toBeVisible();
  await later.close();

  await page.goto('/workbench/school/directory/departments');
  await page.getByRole('button', { name: /^年级组/ }).click();
  await page.getByRole('button', { name: /^初一年级组/ }).click();
  const grade = page.getByRole('region', { name: '初一年级组' });
  await grade.getByLabel('教师', { exact: true }).selectOption('陆采薇');
  await grade.getByRole('button', { name: '授予' }).click();
  await expect(page.getByText('请选择教师并填写至少 2 个字符的授权原因。')).toBeVisible();
  await grade.getByLabel('原因').first().fill('接任年级主任');
  // What was done is said, also when the list can't be read again.
  await page.route('**/authorizations?*', (route) => route.abort(), { times: 1 });
  await page.keyboard.press('Enter');
  await expect(grade.getByText('暂无教师授权。')).toBeVisible();
  await expect(page.getByText('组织单元权限已由上级角色明确授予。')).toBeVisible();

  await colleague.goto('/workbench/class/roster');
  await expect(colleague.getByText('52 名学生')).toBeVisible();
  await expect(colleague.getByRole('button', { name: '添加学生' })).toHaveCount(0);

  await page.goto('/workbench/school/organization?view=members');
  const row = page.getByRole('row', { name: /陆采薇/ });
  await row.getByRole('button', { name: '移除' }).click();
  await row.getByRole('button', { name: '确认移除成员？' }).click();
  await expect(page.getByText('陆采薇 已移出组织。')).toBeVisible();
  await colleague.reload();
  await expect(colleague.getByText('当前组织账号的授权已变化，请选择仍可用的账号。')).toBeVisible();
});

test('whoever had an account of her own finds her school on another device', async ({ page, browser, baseURL }) => {
  const link = await inviteByMail(page, 'qin@example.cn');
  const office = await (await browser.newContext({ baseURL, locale: 'zh-CN' })).newPage();
  const phone = await signIn(office);
  await office.goto(link);
  await office.getByRole('button', { name: '加入', exact: true }).click();
  await expect(office.getByRole('link', { name: '进入课岚网' })).toBeVisible();

  const size = { width: 390, height: 844 };
  const pocket = await (await browser.newContext({ baseURL, locale: 'zh-CN', viewport: size })).newPage();
  await signIn(pocket, phone);
  await pocket.goto('/workbench/');
  await expect(pocket.getByText('你已加入青禾实验学校')).toBeInViewport();
  await pocket.getByRole('button', { name: '进入学校' }).click();
  await expect(pocket.getByText('你还没有加入班级')).toBeVisible();
});
