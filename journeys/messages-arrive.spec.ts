import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { mailStandIn } from '../src/service/platforms/stand-in/mail.ts';
import { servePlatforms } from '../src/service/platforms/stand-in/serve.ts';
import { smsStandIn } from '../src/service/platforms/stand-in/sms.ts';
import { agreementDialog, createClass, expect, loginDialog, newPhone, startWorkbench, test } from './workbench.ts';

const SITE_URL = 'https://kelan.example.cn';
const sms = smsStandIn();
let [platforms, mail, workbench] = [] as unknown as [
  Awaited<ReturnType<typeof servePlatforms>>,
  Awaited<ReturnType<typeof mailStandIn>>,
  Awaited<ReturnType<typeof startWorkbench>>,
];
test.beforeAll(async () => {
  platforms = await servePlatforms(sms.platforms);
  mail = await mailStandIn();
  const settings = { SMS_URL: sms.settings.aliyun, PLATFORMS_URL: platforms.address, SITE_URL, ...mail.settings };
  workbench = await startWorkbench(false, settings);
});
test.afterAll(async () => {
  await workbench.remove();
  platforms.stop();
  mail.stop();
});

test('a code reaches a phone and a link a mailbox, and neither stays behind', async ({ browser }) => {
  const page = await browser.newPage({ baseURL: workbench.origin });
  const phone = newPhone();
  await page.goto('/workbench/');
  await page.getByRole('button', { name: '登录 / 注册' }).click();
  const dialog = loginDialog(page);
  await dialog.getByRole('tab', { name: '验证码登录' }).click();
  await page.getByLabel('手机号').fill(phone);
  sms.troubles.add('余额不足');
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(dialog).toContainText('验证码发送失败，请稍后重试');
  sms.troubles.clear();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect.poll(() => sms.phones[0]?.to).toBe(phone);
  const code = sms.phones[0]?.text.match(/\d{6}/)?.[0] ?? '';
  await page.getByLabel('验证码', { exact: false }).last().fill(code);
  await page.keyboard.press('Enter');
  await agreementDialog(page).getByRole('button', { name: '确认' }).click();
  await expect(dialog).toHaveCount(0);

  await expect(page).toHaveURL(/onboarding/);
  await createClass(page);
  await page.goto('/workbench/settings');
  const settings = page.getByRole('dialog', { name: '设置' });
  await settings.getByRole('button', { name: '个人与账号', exact: true }).click();
  await settings.getByRole('button', { name: '绑定邮箱' }).click();
  await settings.getByLabel('新邮箱').fill('lin@example.cn');
  mail.troubles.add('收件人不存在');
  await settings.getByRole('button', { name: '发送验证邮件' }).click();
  await expect(settings).toContainText('邮件没有发出，请稍后重试');
  mail.troubles.clear();
  await settings.getByRole('button', { name: '发送验证邮件' }).click();
  await expect.poll(() => mail.mails[0]?.to).toBe('lin@example.cn');
  const link = mail.mails[0]?.text.match(/https:\S+/)?.[0] ?? '';
  expect(link).toMatch(new RegExp(`^${SITE_URL}/`));
  await page.goto(link.slice(SITE_URL.length));
  await page.getByRole('button', { name: '确认绑定' }).click();
  await expect(page.getByText('已绑定 lin@example.cn')).toBeVisible();

  expect(await (await page.request.get('/dev/outbox.json')).json()).toEqual([]);
  await workbench.stop();
  const files = await readdir(workbench.folder, { recursive: true, withFileTypes: true });
  const token = link.split('#').at(-1) ?? '';
  for (const file of files.filter((entry) => entry.isFile())) {
    const bytes = await readFile(join(file.parentPath, file.name));
    for (const secret of [token, `验证码 ${code}`]) expect(bytes.includes(secret), file.name).toBe(false);
  }
  await page.close();
});
