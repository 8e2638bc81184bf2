import {
  agreementDialog,
  createClass,
  expect,
  loginDialog,
  newPhone,
  signIn,
  signInByCode,
  test,
} from './workbench.ts';

test('whoever is invited signs in with a phone number and is still at the invitation', async ({ page }) => {
  await page.goto('/workbench/?invitation=some-token');
  await expect(loginDialog(page)).toContainText('你收到一个班级协作邀请');
  await signInByCode(page, newPhone());
  await expect(page.getByRole('navigation').first()).toBeVisible();
  await expect(page).toHaveURL(/\?invitation=some-token$/);
  await page.goto('/workbench/', { waitUntil: 'commit' });
  await expect(page).toHaveURL(/\/workbench\/onboarding\/$/); // nobody without a class stays on the start page

  await page.context().clearCookies();
  await page.goto('/workbench/');
  await expect(page.getByRole('button', { name: '登录 / 注册' })).toBeVisible();
});

test('a visitor tries the roll, and signs in without being asked what becomes of it', async ({ page }) => {
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await page.goto('/workbench/class/attendance');
  await page.getByRole('button', { name: '全部设为正常' }).click();
  await page.getByRole('button', { name: /^提交考勤（/ }).click();
  await signInByCode(page, newPhone());
  await expect(page).toHaveURL(/\/workbench\/onboarding\/$/);
  expect(asked).toEqual([]);
});

test('an address of the demo class opens the teacher’s own class once she is signed in', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster?classId=demo-class-001');
  await expect(page.getByLabel('我的班级')).toContainText('初二3班');
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('学生名册');
  await expect(page).not.toHaveURL(/demo-/);
});

test('whoever is signed out while she works is led to the start page, and told why there', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await page.getByRole('button', { name: '事务' }).click();
  await page.getByRole('button', { name: '导入名册' }).waitFor(); // nothing else is being read
  await page.context().clearCookies();
  await page.getByRole('link', { name: '待办日历' }).click();
  await expect(page).toHaveURL(/\/workbench\/$/);
  await expect(page.getByText('登录已过期')).toBeVisible();
});

test('on the start page she signs in over it, and all that could not be read comes', async ({ page }) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/roster');
  await page.getByRole('button', { name: '导入名册' }).waitFor(); // nothing else is being read
  const session = await page.context().cookies();
  await page.context().clearCookies();
  await page.getByRole('link', { name: '工作台' }).first().click();
  await expect(loginDialog(page)).toContainText('登录已过期');
  await page.context().addCookies(session); // she has signed in in another tab
  await expect(async () => {
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await expect(loginDialog(page)).toBeHidden({ timeout: 500 });
  }).toPass();
  await expect(page.getByText('提示：直接点击表格空项可快速加课')).toBeVisible();
  await expect(page.getByText('请先登录')).toHaveCount(0);
});

test('a page with something unsaved stays when the sign-in ends: its user goes on, anybody else begins anew', async ({
  page,
}) => {
  await signIn(page);
  await createClass(page);
  await page.goto('/workbench/class/followups');
  await page.getByRole('button', { name: '新建事项' }).click();
  const text = page.getByLabel('事项描述');
  await text.fill('周三起没有交作业');
  const session = await page.context().cookies();
  const comeBack = () => page.evaluate(() => window.dispatchEvent(new Event('focus')));

  await page.context().clearCookies();
  await comeBack();
  await expect(loginDialog(page)).toContainText('登录已过期');
  await page.context().addCookies(session); // she has signed in in another tab
  await expect(async () => {
    await comeBack();
    await expect(loginDialog(page)).toBeHidden({ timeout: 500 });
  }).toPass();
  await expect(text).toHaveValue('周三起没有交作业');

  await page.context().clearCookies();
  await expect(async () => {
    await comeBack();
    await expect(loginDialog(page)).toBeVisible({ timeout: 500 });
  }).toPass();
  await signInByCode(page, newPhone());
  await expect(page).toHaveURL(/\/onboarding\/$/);
});

test('a password is asked for in the right order', async ({ page }) => {
  const sent: string[] = [];
  page.on('request', (request) => request.method() === 'POST' && sent.push(new URL(request.url()).pathname));
  await page.goto('/workbench/?invitation=some-token');
  const identifier = page.getByLabel('账号', { exact: true });
  await expect(identifier).toBeFocused();

  await page.keyboard.press('Enter');
  await expect(agreementDialog(page).getByRole('button', { name: '确认' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(loginDialog(page)).toContainText('请输入手机号或邮箱。');
  await identifier.fill(newPhone());
  await page.getByLabel('密码', { exact: true }).fill('1234567');
  await page.keyboard.press('Enter');
  await expect(loginDialog(page)).toContainText('密码至少 8 位。');
  expect(sent.filter((path) => path === '/api/login')).toEqual([]);

  await page.getByLabel('密码', { exact: true }).fill('not the password');
  await page.keyboard.press('Enter');
  await expect(loginDialog(page).getByRole('alert')).toBeVisible();
  await expect(page.getByLabel('密码', { exact: true })).toBeFocused();

  await identifier.fill('Stu20260101');
  await page.getByLabel('密码', { exact: true }).fill('1234567');
  await page.getByRole('checkbox').uncheck(); // though a message appears above the box while it is pressed
  const studentEntry = page.waitForRequest(/\/student\/login\?account=Stu20260101$/);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await studentEntry;
});

test('a WeChat scan signs in, and does so again in the same tab after signing out', async ({ page }) => {
  const scan = page.frameLocator('iframe[title="微信扫码登录"]');
  for (const time of ['first', 'second']) {
    await page.goto(`/workbench/?invitation=${time}`);
    await scan.getByRole('button', { name: '确认' }).click();
    await expect(page.getByRole('navigation').first()).toBeVisible();
    await expect(loginDialog(page)).toHaveCount(0);
    await page.request.post('/api/logout');
  }
});
