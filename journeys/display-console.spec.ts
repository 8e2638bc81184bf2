/*
 * Plays through the console for classroom displays: authorising a screen from a phone, setting the
 * cameras and sites of a class, and editing the remark of a device. All three journeys sign in
 * with the same sample account, so what one leaves behind is there for the others. Failures are
 * staged by intercepting requests of the page, while set-up and tidying go straight to the API.
 */
import { changeAccount, createClass, expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const LIN = '13800000001'; // with a personal account, and administrator of a school

test('a phone that scanned a code still has it after the change to the account of the class', async ({ page }) => {
  await signIn(page, LIN);
  const asked = await page.request.post('/api/kelvo/v1/screen/pairings', { data: { deviceName: '走廊屏' } });
  // Path and query of the address are kept and its host dropped, so the phone view opens on the
  // server under test.
  const { pathname, search } = new URL((await asked.json()).data.address);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto(pathname + search);
  const classes = page.getByLabel('验证授权班级');
  // The class belongs to the school and must be missing under the first account; otherwise finding
  // it after the change would prove nothing.
  await expect(classes).not.toContainText('高一1班');

  await page.getByRole('button', { name: '打开导航' }).click();
  await changeAccount(page, '青禾实验学校');
  await classes.selectOption({ label: '高一1班 · 2026' });
  await page.getByRole('button', { name: '确认授权大屏' }).click();
  await expect(page.getByRole('heading', { name: '授权成功' })).toBeVisible();
});

test('a class never gets the cameras of another, and its sites are typed as a list', async ({ page }) => {
  await signIn(page, LIN);
  await createClass(page, '初一9班');
  await page.goto('/workbench/tools/display');
  const classes = page.getByRole('combobox', { name: '班级', exact: true });
  await classes.selectOption({ label: '初二3班 · 2025' });
  const cameras = page.getByRole('region', { name: '大屏功能设置' }).getByRole('button', { name: /^班级千里眼/ });
  await cameras.click();
  const dialog = page.getByRole('dialog', { name: '班级千里眼' });
  const save = dialog.getByRole('button', { name: '保存设置' });
  const sites = dialog.getByLabel(/^课间娱乐网站域名/);
  await sites.fill('');
  // Typed key by key because the field rewrites its text while it is being edited: the comma and
  // the space after "video.example" become one line break.
  await sites.pressSequentially('video.example, a.example');
  await expect(sites).toHaveValue('video.example\na.example');
  await dialog.getByLabel('启用自动拍照').check();
  await save.click();
  await expect(dialog.getByRole('status')).toHaveText('随机拍照已开启（上课时段 1-5 张）；课表自动锁屏已关闭。');
  await page.keyboard.press('Escape');
  await expect(cameras).toContainText('已开启');
  await expect(cameras).toBeFocused();

  // The other class can't be read: nothing of the first may be saved there.
  await page.route('**/auto-photo-schedule', (route) => route.abort());
  // Choosing an option by script doesn't focus the list, so it gets the focus first; the next
  // check then shows that the change of class doesn't take it away.
  await classes.focus();
  await classes.selectOption({ label: '初一9班 · 2026' });
  await expect(classes).toBeFocused();
  await cameras.click();
  await expect(dialog.getByRole('alert')).toBeVisible();
  // The box was ticked for the first class, so a tick here would be a setting carried over to the
  // second.
  await expect(dialog.getByLabel('启用自动拍照')).not.toBeChecked();
  await expect(save).toBeDisabled();
  await page.keyboard.press('Escape');

  await page.unroute('**/auto-photo-schedule');
  // Opening the dialog again is enough to recover: the settings are read anew and saving becomes
  // possible without a reload of the page.
  await cameras.click();
  await expect(save).toBeEnabled();

  // It would stand first for every other journey of this workbench.
  const roster = '/api/kelvo/v1/roster/classes';
  const { data } = await (await page.request.get(roster)).json();
  // The version goes along with the deletion as the one expected, so it is taken from a fresh list
  // and not remembered from the creation.
  const { id, version } = data.find(({ name }: { name: string }) => name === '初一9班');
  const gone = await page.request.post(`${roster}/${id}/delete`, { data: { expectedVersion: version } });
  expect(gone.ok()).toBe(true);
});

test('a remark that a colleague changed meanwhile is not lost, nor is what was typed', async ({ page }) => {
  await signIn(page, LIN);
  await page.goto('/workbench/tools/display');
  const menu = page.getByRole('button', { name: /^设备菜单/ }).first();
  await menu.click();
  await page.getByRole('menuitem', { name: '编辑备注' }).click();
  const dialog = page.getByRole('dialog', { name: '设备备注' });
  const remark = dialog.getByLabel('备注内容');
  await remark.fill('讲台右侧');
  await page.route(
    '**/remark',
    async (route) => {
      // The colleague's change is made from the page's own request with another remark. The
      // idempotency key is left out, so that the two aren't taken for one request sent twice. It
      // is fetched to its end before the original goes on, which therefore arrives second.
      const { 'idempotency-key': _key, ...headers } = route.request().headers();
      await route.fetch({ headers, postData: { ...route.request().postDataJSON(), remark: '后门' } });
      await route.continue();
    },
    { times: 1 },
  );
  await dialog.getByRole('button', { name: '保存备注' }).click();
  await expect(dialog.getByRole('alert')).toContainText('当前备注：后门。');
  await expect(remark).toHaveValue('讲台右侧');
  // The interception was good for one request, so this second save reaches the server undisturbed
  // and stores the typed text, now that the other remark has been shown.
  await dialog.getByRole('button', { name: '保存备注' }).click();
  await expect(page.getByText('设备备注已保存。')).toBeVisible();
  await expect(menu).toBeFocused();
});
