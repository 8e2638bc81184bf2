/*
 * Follows links into the workbench for people who can't simply open them: a newcomer, someone
 * signed out, and a teacher whose link names a pupil no longer in the class. What the links point
 * at is looked up or prepared through the API, with the session of the signed-in page. The pages
 * must then lead to exactly that target or say that it is missing, and never show something else
 * in its place.
 */
import { expect, loginDialog, newPhone, signIn, signInByCode, test } from './workbench.ts';

test.use({ withSample: true });

test('a newcomer from a link to a circle comes back to it after her first class', async ({ page, browser, origin }) => {
  await signIn(page, '13800000001');
  const found = await page.request.get('/api/kelvo/v2/org/circles/search', { params: { keyword: '青禾' } });
  const [{ organizationId }] = (await found.json()).data.results;

  // A context of its own shares no cookies with the signed-in page, so the newcomer really arrives
  // as a stranger.
  const newcomer = await (await browser.newContext({ baseURL: origin, locale: 'zh-CN' })).newPage();
  await newcomer.goto(`/workbench/community/circle/${organizationId}`);
  await newcomer.getByRole('main').getByRole('button', { name: '登录 / 注册' }).click();
  await signInByCode(newcomer, newPhone());
  await newcomer.getByLabel('班级名称').fill('初一9班');
  await newcomer.keyboard.press('Enter');
  await expect(newcomer.getByLabel('粘贴表格文本')).toBeVisible();
  // The way back to the circle has to outlast a reload in the middle of the set-up.
  await newcomer.reload();
  await newcomer.getByRole('button', { name: '跳过，稍后补充' }).click();
  await newcomer.getByRole('button', { name: '跳过，稍后补充' }).click();
  await newcomer.getByRole('button', { name: '进入工作台' }).click();
  await expect(newcomer.getByRole('button', { name: '加入圈子' })).toBeVisible();
  // The remembered link is used up by now: opening the start page must not lead to the circle
  // again.
  await newcomer.goto('/workbench/');
  await expect(newcomer).toHaveURL(/\/workbench\/$/);
});

test('who is signed out opens a link to a class of her school and stands there after signing in', async ({ page }) => {
  await signIn(page, '13800000001');
  const { accounts } = (await (await page.request.get('/api/kelvo/v1/roster/accounts')).json()).data;
  const school = accounts.find(({ kind }: { kind: string }) => kind === 'ORGANIZATION');
  // The list of classes depends on the account in this header, and here it has to be the school's
  // and not the one chosen by default.
  const headers = { 'x-kelvo-account-context': school.id };
  const classes = (await (await page.request.get('/api/kelvo/v1/roster/classes', { headers })).json()).data;
  // Clearing the cookies signs out this browser only. The session stays valid on the server, so
  // putting them back stands for a sign-in.
  const session = await page.context().cookies();
  await page.context().clearCookies();
  // The second class of the school, so that falling back to the first would be noticed.
  const link = `/workbench/data/grades?classId=${classes[1].id}&view=trends`;
  await page.goto(link);
  await expect(loginDialog(page)).toBeVisible();
  await page.context().addCookies(session);
  await page.reload(); // as after every sign-in
  // Path and query are compared as a whole: neither the class nor the chosen view may be lost on
  // the way.
  await expect(page).toHaveURL((url) => url.pathname + url.search === link);
  await expect(page.getByRole('navigation', { name: '当前位置' })).toContainText(school.name);
});

test('a link to a child who has left the class opens no other child', async ({ page }) => {
  await signIn(page, '13800000001');
  const [{ id: classId }] = (await (await page.request.get('/api/kelvo/v1/roster/classes')).json()).data;
  const roster = '/api/kelvo/v1/roster';
  const listed = await page.request.get(`${roster}/classes/${classId}/students`);
  // Of the last two pupils one stays and the other is about to leave. Taking them from the end
  // leaves the first of the list, the likeliest wrong substitute, in the class.
  const [other, { id }] = (await listed.json()).data.slice(-2);
  const { version } = (await (await page.request.get(`${roster}/students/${id}`)).json()).data;
  const leaving = { expectedStudentVersion: version, reason: '转学' };
  await page.request.post(`${roster}/students/${id}/archive`, { data: leaving });

  await page.goto(`/workbench/growth/behavior?classId=${classId}&studentId=${id}`);
  await expect(page.getByText('这名学生不在本班在读名册')).toBeVisible();
  // An undo button would belong to an entry of some other child.
  await expect(page.getByRole('button', { name: '撤销' })).toHaveCount(0);
  await page.goto(`/workbench/class/followups?classId=${classId}&studentId=${id}&create=1`);
  await expect(page.getByText('这名学生不在本班在读名册')).toBeVisible();
  const chosen = page.getByRole('button', { name: /^移除关联学生/ });
  // The form for a new matter may open, but with nobody chosen in place of the one who left.
  await expect(chosen).toHaveCount(0);

  // What was agreed upon for her is there, and nothing about another child before it.
  const agreed = { classId, studentIds: [other.id], tag: null, dueDate: null, sharedWithClass: false };
  const data = { ...agreed, description: '每周五聊一次' };
  await page.request.post('/api/kelvo/v1/daily-work/followups', { data });
  // First the matter is shown to be there for its own pupil, so that its absence under the other
  // link means something.
  await page.goto(`/workbench/class/followups?classId=${classId}&studentId=${other.id}`);
  await expect(page.getByRole('complementary', { name: '事项详情' })).toContainText('每周五聊一次');
  await page.goto(`/workbench/class/followups?classId=${classId}&studentId=${id}`);
  await expect(page.getByText('没有找到这名学生的事项')).toBeVisible();

  await page.goto('/workbench/class/followups?classId=00000000-0000-4000-8000-000000000000');
  await expect(page.getByText('当前账号中没有链接里的班级')).toBeVisible();

  // When nobody is asked for, somebody is proposed.
  await page.goto(`/workbench/class/followups?classId=${classId}&create=1`);
  // Shows that the empty choice above comes from the pupil in the link and isn't how the form
  // opens by default.
  await expect(chosen).toHaveCount(1);
});
