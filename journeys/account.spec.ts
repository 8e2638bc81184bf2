import type { Page } from '@playwright/test';
import { createClass, expect, newestMessage, signIn, test } from './workbench.ts';

const login = (page: Page) => page.getByRole('dialog', { name: '登录课岚网' });
const classPicker = (page: Page) => page.getByLabel('我的班级');

async function signInWithPassword(page: Page, identifier: string, password: string) {
  await page.getByRole('button', { name: '登录 / 注册' }).click();
  await login(page).getByLabel('账号', { exact: true }).fill(identifier);
  await login(page).getByLabel('密码', { exact: true }).fill(password);
  await login(page).getByRole('checkbox').check();
  await login(page).getByRole('button', { name: '登录', exact: true }).click();
  await expect(login(page)).toHaveCount(0);
}

test('a teacher secures her account, signs the old computer out, and is back at it with her password', async ({
  page,
  browser,
  baseURL,
}) => {
  const phone = await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await expect(classPicker(page)).toContainText('初二3班');

  const security = '/api/kelvo/v1/auth';
  const email = `${phone}@school.example`;
  await page.request.post(`${security}/email/bind-start`, { data: { email } });
  const mail = await newestMessage(page, email);
  await page.request.post(`${security}/change-password`, { data: { newPassword: '岚山课后三点半见' } });

  const atHome = await browser.newContext({ baseURL });
  const home = await atHome.newPage();
  await home.goto(/http\S+/.exec(mail)?.[0] ?? '');
  await home.getByRole('button', { name: '确认绑定' }).click();
  await expect(home.getByText(`已绑定 ${email}。`)).toBeVisible();
  await home.getByRole('link', { name: '课岚网' }).click();
  await signInWithPassword(home, email, '岚山课后三点半见');
  await expect(classPicker(home)).toContainText('初二3班');

  const devices = await (await home.request.get(`${security}/account-security/sessions`)).json();
  const old = devices.data.find(({ current }: { current: boolean }) => !current);
  await home.request.post(`${security}/account-security/sessions/revoke`, { data: { sessionId: old.id } });
  await atHome.close();

  await page.getByRole('button', { name: '新建班级' }).click();
  await page.getByRole('dialog').getByLabel('班级名称').fill('初二9班');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/workbench\/$/);
  await signInWithPassword(page, phone, '岚山课后三点半见');
  await expect(classPicker(page)).toContainText('初二3班');
});
