import { changeAccount, createClass, expect, openWindow, signIn, test } from './workbench.ts';

test('a school takes its directory over from its enterprise platform; then its staff sign in there', async ({
  page,
  browser,
  origin,
}) => {
  await signIn(page);
  await createClass(page);
  // Founded through the service with the page's session. The workbench is loaded afterwards, so
  // that the new school can be chosen as an account.
  const founded = await page.request.post('/api/kelvo/v2/org/organizations', {
    data: { name: '青禾实验学校', slug: 'qinghe-sso' },
  });
  expect(founded.ok()).toBe(true);
  await page.goto('/workbench/');
  await changeAccount(page, '青禾实验学校');

  await page.goto('/workbench/school/directory/sso');
  await page.getByRole('button', { name: '添加认证源' }).first().click();
  const source = page.getByRole('dialog', { name: '添加学校认证源' });
  // The blanks are deliberate: the issuer address filled in from this value has to end in
  // "/qinghe", without them.
  await source.getByLabel('企业标识').fill(' qinghe ');
  await expect(source.getByLabel('Issuer URL')).toHaveValue(/\/qinghe$/);
  await source.getByLabel('AgentId').fill('1000002');
  await source.getByLabel('Client ID').fill('kelan');
  await source.getByLabel('Client Secret').fill('secret');
  await source.getByLabel('保存状态').selectOption('保存并启用');
  await source.getByRole('button', { name: '保存' }).click();
  await expect(page.getByText('认证源已保存。密钥不会在页面回显。')).toBeVisible();

  // Who works there is written down at the stand-in for the platform.
  const platform = await openWindow(page);
  await platform.goto('/dev/work-chat');
  await platform.getByRole('link', { name: /企业微信/ }).click();
  // One department and one member are entered, which is why the review further down must count 1
  // and 1.
  await platform.getByLabel(/^部门/).fill('1,教务处');
  await platform.getByLabel(/^成员/).fill('sunyue,孙悦,数学教师,T1,,,1');
  await platform.getByRole('button', { name: '保存通讯录' }).click();
  await expect(platform.getByLabel(/^部门/)).toHaveValue('1,教务处');

  await page.getByRole('link', { name: '同步记录' }).click();
  await page.getByRole('button', { name: /^配置/ }).click();
  const config = page.getByRole('dialog', { name: '配置通讯录同步' });
  await config.getByLabel('同步状态').selectOption('启用');
  await config.getByRole('button', { name: '保存' }).click();
  await page.getByRole('button', { name: /^立即同步/ }).click();
  // The pull yields a preview; the confirmation in the dialog is what applies it.
  await page.getByRole('button', { name: '核对并应用' }).click();
  const review = page.getByRole('dialog', { name: '核对同步预览' });
  await expect(review).toContainText('部门 1 · 成员 1');
  await review.getByRole('button', { name: '确认应用' }).click();
  await expect(page.getByText('同步预览已由 Core 原子应用。')).toBeVisible();

  // A fresh context carries no session from the administrator, so the colleague really has to sign
  // in.
  const colleague = await (await browser.newContext({ baseURL: origin, locale: 'zh-CN' })).newPage();
  const signInAs = async (name: string) => {
    await colleague.goto('/sso');
    // Blanks and capitals as people type them; the school was founded as "qinghe-sso" and must be
    // found all the same.
    await colleague.getByLabel('学校地址').fill(' Qinghe-SSO ');
    await colleague.keyboard.press('Enter');
    await colleague.getByRole('link', { name: /企业微信/ }).click();
    await colleague.getByLabel('谁在登录').selectOption(name);
    await colleague.getByRole('button', { name: '确认登录' }).click();
  };
  // A person missing from the directory is refused even though the platform vouches for them. This
  // runs after the sync, so the refusal can't be due to an empty directory.
  await signInAs('不在通讯录中的人');
  await expect(colleague.getByText('学校还没有邀请你')).toBeVisible();
  await signInAs('孙悦');
  await expect(colleague).toHaveURL(/\/workbench\/$/);
  await expect(colleague.getByRole('heading', { level: 1 })).toContainText('孙悦');
  // The member arrives in the school's account, which shows that the sign-in is tied to the school
  // and not just to a person.
  await expect(colleague.getByRole('navigation', { name: '当前位置' })).toContainText('青禾实验学校');
});
