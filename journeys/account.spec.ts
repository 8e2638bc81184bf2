/*
 * Takes accounts through binding, passwords, sign-out from afar and deletion, partly in the pages
 * and partly by direct requests that share a page's cookies. A second browser context plays the
 * other computer, with a session of its own. Signing in with a password is split in two, so that
 * the form can also be filled where the page has opened it unasked. Later steps use the phone
 * number that signIn returns and the password set on the way.
 */
import type { Page } from '@playwright/test';
import { createClass, expect, newestMessage, signIn, test } from './workbench.ts';

const login = (page: Page) => page.getByRole('dialog', { name: '登录课岚网' });
const classPicker = (page: Page) => page.getByLabel('我的班级');

async function signInWithPassword(page: Page, identifier: string, password: string) {
  await page.getByRole('button', { name: '登录 / 注册' }).click();
  await fillLogin(page, identifier, password);
}

async function fillLogin(page: Page, identifier: string, password: string) {
  // Labels match by part unless told otherwise, so exact keeps a longer label that contains the
  // same word from being found too.
  await login(page).getByLabel('账号', { exact: true }).fill(identifier);
  await login(page).getByLabel('密码', { exact: true }).fill(password);
  await login(page).getByRole('checkbox').check();
  await login(page).getByRole('button', { name: '登录', exact: true }).click();
  // Waiting for the dialog to go means that a refused sign-in makes this helper fail. The deletion
  // test counts on that.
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
  // Building the address from the phone number ties the mailbox to this account, so the newest
  // message there is the one just asked for.
  const email = `${phone}@school.example`;
  await page.request.post(`${security}/email/bind-start`, { data: { email } });
  const mail = await newestMessage(page, email);
  await page.request.post(`${security}/change-password`, { data: { newPassword: '岚山课后三点半见' } });

  const atHome = await browser.newContext({ baseURL });
  const home = await atHome.newPage();
  // The first stretch from http up to a blank is the link in the mail. It is opened in a context
  // that is not signed in, so confirming must work without a session.
  await home.goto(/http\S+/.exec(mail)?.[0] ?? '');
  await home.getByRole('button', { name: '确认绑定' }).click();
  await expect(home.getByText(`已绑定 ${email}。`)).toBeVisible();
  await home.getByRole('link', { name: '课岚网' }).click();
  await signInWithPassword(home, email, '岚山课后三点半见');
  await expect(classPicker(home)).toContainText('初二3班');

  const devices = await (await home.request.get(`${security}/account-security/sessions`)).json();
  // The list is requested from home, so the session marked as current is the one there and the
  // other belongs to the first page.
  const old = devices.data.find(({ current }: { current: boolean }) => !current);
  await home.request.post(`${security}/account-security/sessions/revoke`, { data: { sessionId: old.id } });
  await atHome.close();

  // This page has not been told that its session is gone. It finds out when it tries to save the
  // class, and then asks her to sign in.
  await page.getByRole('button', { name: '新建班级' }).click();
  const name = page.getByRole('dialog').getByLabel('班级名称');
  await name.fill('初二9班');
  await page.keyboard.press('Enter');
  await fillLogin(page, phone, '岚山课后三点半见'); // over the page, which keeps what she has typed
  // The name is not filled in again: Enter sends what the form has kept.
  await name.press('Enter');
  await expect(classPicker(page)).toContainText('初二9班');
});

test('a teacher makes sure of her account in the settings, and later deletes it: her phone finds nothing of it', async ({
  page,
}) => {
  const phone = await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  await page.getByRole('menuitem', { name: '设置', exact: true }).click();
  const settings = page.getByRole('dialog', { name: '设置' });

  // The wait begins before the click, because a popup that opens at once would otherwise be
  // missed.
  const scan = page.waitForEvent('popup');
  await settings.getByRole('button', { name: '绑定微信' }).click();
  await (await scan).getByRole('button', { name: '确认' }).click();
  await expect(settings.getByText('微信绑定成功')).toBeVisible();
  await settings.getByRole('button', { name: '设置密码' }).click();
  await settings.getByPlaceholder('新密码（至少 8 位）').fill('岚山课后三点半见');
  await settings.getByPlaceholder('再次输入新密码').fill('岚山课后三点半见');
  await page.keyboard.press('Enter');
  await expect(settings.getByText('密码已设置，其他设备已退出登录。')).toBeVisible();
  // The button has changed its label with the password set, and the focus must return to it rather
  // than get lost.
  await expect(settings.getByRole('button', { name: '修改密码' })).toBeFocused();

  await settings.getByRole('button', { name: '删除账号资料' }).click();
  const deletion = page.getByRole('dialog', { name: '删除账号资料', exact: true });
  // The keys that follow go to the focused field, so the focus is checked before each typing.
  await expect(deletion.getByPlaceholder('输入当前密码')).toBeFocused();
  await page.keyboard.type('岚山课后三点半见');
  await page.keyboard.press('Enter');
  await expect(deletion.getByLabel('输入"删除账号"确认')).toBeFocused();
  await page.keyboard.type('删除账号');
  await page.keyboard.press('Enter');
  // The account goes, but the answer that says so is lost.
  await page.route('**/api/me/deletion', async (route) => {
    // Fetching first lets the server carry out the deletion. Aborting afterwards leaves the page
    // with a failed request, from which it must still find its way to the signed-out state.
    await route.fetch();
    await route.abort();
  });
  await page.getByRole('button', { name: '确认删除' }).click();
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
  expect(await page.evaluate(() => Object.keys(localStorage).filter((name) => name.includes('preference')))).toEqual(
    [],
  );

  // The sign-in is meant to fail, so the helper's error is swallowed. The alert in the dialog is
  // the real check: had she got in, there would be no dialog to hold it.
  await signInWithPassword(page, phone, '岚山课后三点半见').catch(() => undefined);
  await expect(login(page).getByRole('alert')).toBeVisible();
});
