import { devices, type Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const TEACHER = '13800000001';
const details = (page: Page) => page.getByRole('region', { name: '学生完整档案' });

/** The students of the teacher's first class, as its roster names them. */
async function listStudents(page: Page) {
  await signIn(page, TEACHER);
  await page.goto('/workbench/class/roster');
  await expect(page).toHaveURL(/classId=/);
  const classId = new URL(page.url()).searchParams.get('classId');
  const list = await page.request.get(`/api/kelvo/v1/roster/classes/${classId}/students?status=ACTIVE`);
  return (await list.json()).data as { id: string; fullName: string }[];
}

test('a phone opens the details of one student, and they are gone with that student', async ({
  page,
  browser,
  origin,
}) => {
  const [first, second] = await listStudents(page);
  await page.goto(`/workbench/class/roster/${first?.id}`);
  await page.getByRole('tab', { name: '档案' }).click();
  await expect(details(page)).not.toContainText('杭州市');
  const asked = page.waitForResponse((answer) => answer.url().endsWith('/profile-access/unlock'));
  await details(page).getByRole('button', { name: '扫码解锁' }).click();
  const { token } = (await (await asked).json()).data;
  await expect(page.getByRole('img', { name: '微信扫码解锁二维码' })).toBeVisible();

  // The phone is signed out: it is asked to sign in, and what it has scanned waits.
  const phone = await (await browser.newContext({ ...devices['Pixel 7'], baseURL: origin })).newPage();
  // On a server of its own there is no stand-in for WeChat.
  await phone.route('**/api/auth/config', (route) => route.fulfill({ json: { phoneLoginConfigured: true } }));
  await phone.goto(`/profile-access/confirm?token=${token}`);
  await phone.getByRole('button', { name: '确认查看' }).click();
  await expect(phone.getByRole('dialog', { name: '登录课岚网' })).toBeVisible();
  await phone.context().addCookies(await page.context().cookies());
  await phone.reload();
  await phone.getByRole('button', { name: '确认查看' }).click();
  await expect(phone.getByText('已确认授权，请返回档案页查看敏感信息。')).toBeVisible();
  await phone.context().close();

  await expect(details(page)).toContainText('杭州市西湖区文三路');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  const kept = await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]));
  expect(kept).not.toContain('杭州市');

  // Another student within the same page, and back.
  await page.evaluate((path) => {
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `/workbench/class/roster/${second?.id}`);
  for (const student of [second, first]) {
    await expect(page.getByRole('heading', { level: 1 })).toContainText(student?.fullName ?? '');
    await page.getByRole('tab', { name: '档案' }).click();
    await expect(details(page)).not.toContainText('杭州市');
    if (student === second) await page.goBack();
  }
});

test('private observations are changed, and gone after five minutes with whatever is being typed', async ({ page }) => {
  const [, , student] = await listStudents(page);
  await page.clock.install();
  await page.goto(`/workbench/class/roster/${student?.id}`);
  await page.getByRole('tab', { name: '档案' }).click();
  const profile = page.getByRole('region', { name: '学生私密画像' });
  await profile.getByRole('button', { name: '确认后查看', exact: true }).click();
  await page.getByRole('checkbox', { name: /我确认本次仅为查看并支持该学生/ }).check();
  await page.getByRole('button', { name: '确认并查看' }).click();

  await profile.getByRole('button', { name: '调整基础维度' }).click();
  await profile.getByRole('combobox', { name: '身高', exact: true }).selectOption('具体值');
  await profile.getByLabel('身高具体值').fill('153.5');
  await profile.getByRole('button', { name: '保存更改' }).click();
  await expect(profile).toContainText('153.5 cm');

  await profile.getByRole('button', { name: '调整基础维度' }).click();
  await page.clock.fastForward('05:00');
  await expect(profile).toContainText('本次私密画像授权已过期，画像内容已清理。');
  await expect(profile).not.toContainText('153.5');
  await expect(profile.getByRole('button', { name: '保存更改' })).toHaveCount(0);
});

test('a student leaves, comes back into another class, and goes for good; two teachers do not undo each other', async ({
  page,
}) => {
  const [, , , student] = await listStudents(page);
  const choose = async (action: string) => {
    await page.getByRole('button', { name: '更多' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  const archive = async () => {
    await choose('归档');
    await page.getByLabel('归档原因').fill('已转学至外校');
    await page.getByRole('button', { name: '确认归档' }).dblclick();
    await expect(page.getByText('已归档', { exact: true })).toHaveCount(0);
    await page.getByRole('button', { name: '确认归档？' }).click();
    await expect(page.getByText('已归档', { exact: true })).toBeVisible();
  };
  await page.goto(`/workbench/class/roster/${student?.id}`);
  const colleague = await openWindow(page);
  await colleague.goto(page.url());

  await page.getByRole('button', { name: '编辑档案' }).click();
  await page.getByLabel('监护人姓名').fill('陈岚');
  await page.getByLabel('监护人电话').fill('13900000000');
  await colleague.getByRole('button', { name: '编辑档案' }).click();
  await colleague.getByLabel('监护人电话').fill('13911112222');
  const save = { name: '保存基础信息' };
  await colleague.getByRole('button', save).click();
  await expect(colleague.getByRole('dialog')).toHaveCount(0);
  await page.getByRole('button', save).click();
  await expect(page.getByRole('alert')).toContainText('已在别处更新');
  await expect(page.getByRole('region', { name: '已保存的监护人电话' })).toContainText('13911112222');
  await expect(page.getByRole('textbox', { name: '监护人电话' })).toHaveValue('13900000000');
  await page.getByRole('button', save).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await archive();
  await choose('恢复在读');
  await page.getByLabel('加入班级').selectOption({ index: 1 });
  await page.getByLabel('恢复原因').fill('转学申请撤销');
  await page.getByRole('button', { name: '确认恢复' }).click();
  await expect(page.getByText('在读', { exact: true })).toBeVisible();

  await archive();
  await choose('彻底删除');
  await page.getByLabel('确认学生姓名').fill(` ${student?.fullName} `);
  await page.getByRole('button', { name: '确认彻底删除' }).click();
  await expect(page).toHaveURL(/class\/roster(\?|$)/);
});
