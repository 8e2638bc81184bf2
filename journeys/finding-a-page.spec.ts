/*
 * Covers ways of getting around the workbench without knowing it: the search by keyboard and input
 * method, the drawer on a phone, and a guest's first steps. The journeys watch the focus as
 * closely as the address, since a keyboard user is lost without it.
 */
import { expect, test } from './workbench.ts';

test('a page is found by typing its name with an input method', async ({ page }) => {
  await page.goto('/workbench/');
  const search = page.getByRole('combobox', { name: '搜索功能或应用' });
  const results = page.getByRole('listbox', { name: '搜索结果' });
  await search.waitFor();
  await page.keyboard.press('Control+k');
  await expect(search).toBeFocused();
  await expect(results.getByRole('option')).toHaveCount(8);

  // Ordinary key presses can't leave a composition open, so the text is sent through Chromium's
  // debugging protocol.
  const keyboard = await page.context().newCDPSession(page);
  // The caret stands at 7, behind the last of the seven characters. The text is in the field but
  // not yet committed, so the eight proposals must stay as they are.
  await keyboard.send('Input.imeSetComposition', { text: "kao'qin", selectionStart: 7, selectionEnd: 7 });
  await expect(search).toHaveValue("kao'qin");
  await expect(results.getByRole('option')).toHaveCount(8);

  // Commits the composition: the characters replace the typed letters, and only now the search
  // runs.
  await keyboard.send('Input.insertText', { text: '考勤' });
  await expect(search).toHaveValue('考勤');
  await expect(results.getByRole('option').first()).toContainText('考勤点名');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/workbench\/class\/attendance$/);
});

test('on a phone the drawer holds the keyboard until it is closed', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto('/workbench/');
  const opener = page.getByRole('button', { name: '打开导航' });
  await opener.click();
  const drawer = page.getByRole('dialog', { name: '主导航' });
  await expect(drawer.getByRole('button', { name: '关闭导航' })).toBeFocused();
  // Going back from the first control must lead to the last one in the drawer, and Tab from there
  // to the first again, never to the page behind.
  await page.keyboard.press('Shift+Tab');
  await expect(drawer.getByRole('button', { name: '登录 / 注册' })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(drawer.getByRole('button', { name: '关闭导航' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(drawer).toHaveCount(0);
  await expect(opener).toBeFocused();

  await opener.click();
  await drawer.getByRole('button', { name: '工具' }).click();
  await drawer.getByRole('link', { name: '课堂计时' }).click();
  await expect(page).toHaveURL(/\/workbench\/tools\/timer$/);
  // Following a link changes the page without a new document, so the drawer has to be closed by
  // the navigation.
  await expect(drawer).toHaveCount(0);
});

test('a guest looks around freely and is asked to sign in as soon as she acts', async ({ page }) => {
  await page.goto('/workbench/class/roster/some-student?tab=1');
  // The unknown pupil and the tab must both be gone from the address; at most a class may stand in
  // it.
  await expect(page).toHaveURL(/\/workbench\/class\/roster(\?classId=|$)/);
  const login = page.getByRole('dialog');
  await expect(login).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(login).toHaveCount(0);

  await page.getByRole('button', { name: '成长' }).click();
  await page.getByRole('link', { name: '成绩中心' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('成绩中心');
  // Moving through the navigation doesn't ask for a login, but a click into the content of the
  // page, even on its heading, does.
  await expect(login).toHaveCount(0);
  await page.getByRole('heading', { level: 1 }).click();
  await expect(login).toBeVisible();
  await page.keyboard.press('Control+k'); // leads nobody out of a dialog
  // One focused element inside the dialog means that the shortcut hasn't moved the focus to the
  // search behind it.
  await expect(login.locator(':focus')).toHaveCount(1);
});
