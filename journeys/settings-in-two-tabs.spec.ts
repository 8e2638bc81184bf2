/*
 * Opens the settings of one account in two tabs and checks what is stored after each has written:
 * lists, homework preferences, lesson times and moved days. The test changes settings through the
 * page and reads or plants stored values directly through the preferences service. The second
 * tab's preference requests are slowed down for the whole test, and later steps rely on that delay
 * as well as on what earlier ones stored.
 */
import type { Page } from '@playwright/test';
import { expect, openWindow, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const PREFERENCES = '/api/kelvo/v1/preferences';

async function openSettings(page: Page, group: string) {
  await page.goto('/workbench/settings');
  const settings = page.getByRole('dialog', { name: '设置' });
  await settings.getByRole('button', { name: group, exact: true }).click();
  return settings;
}

test('of what two tabs, a slow and a failed read do to the settings nothing stored is lost', async ({ page }) => {
  await signIn(page, '13800000001');
  const comments = Array.from({ length: 198 }, (_, index) => `评语 ${index + 1}`);
  // keep and kept bypass the settings window but use the page's session, so they act on the same
  // account as the tabs.
  const keep = (key: string, value: unknown) => page.request.put(PREFERENCES, { data: { key, value } });
  // Gives undefined when nothing is stored under the key.
  const kept = async (key: string) => {
    const { data } = await (await page.request.get(`${PREFERENCES}?key=${key}`)).json();
    return data.items[0]?.value;
  };
  await keep('personal.commonComments', comments);
  const other = await openWindow(page);

  // Lists: each tab adds to what the account has by then, and a slow read can't be written over.
  const lists = await openSettings(page, '列表管理');
  // The trailing * also covers addresses with a query, so reads and writes of this tab both wait
  // half a second. It is set before the tab opens its settings, so that the first read is already
  // slow.
  await other.route(`**${PREFERENCES}*`, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 500));
    await route.continue();
  });
  const otherLists = await openSettings(other, '列表管理');
  const add = async (settings: typeof lists, list: string, text: string) => {
    const section = settings.getByRole('region', { name: list });
    await section.getByRole('textbox').fill(text);
    await section.getByRole('textbox').press('Enter');
    await expect(section.getByText('已保存')).toBeVisible();
    // The notice must be gone before the next entry; otherwise an old one could pass for the
    // confirmation of a new save.
    await expect(section.getByText('已保存')).toHaveCount(0);
  };
  await add(lists, '常用评语', '认真');
  await add(otherLists, '常用评语', '细心');
  // The second tab was opened before "认真" was added, yet its own save has to keep it: 198 comments
  // and two more, in the order of adding.
  expect(await kept('personal.commonComments')).toEqual([...comments, '认真', '细心']);

  await add(lists, '作业分类', '背诵');
  const titlePrefix = { enabled: true, template: 'DATE' };
  // Plants a title prefix that the open tab has not seen; the spread keeps the category stored
  // before it. Adding "默写" must then leave both in place.
  await keep('personal.assignments', { ...(await kept('personal.assignments')), titlePrefix });
  await add(lists, '作业分类', '默写');
  expect(await kept('personal.assignments')).toMatchObject({ titlePrefix, categories: ['背诵', '默写'] });

  // What is changed during a slow save is still there to be saved.
  const homework = await openSettings(other, '作业');
  const forParents = homework.getByRole('switch', { name: '家长默认可见' });
  await homework.getByRole('switch', { name: '答案默认可见' }).click();
  await homework.getByRole('button', { name: '保存设置' }).click();
  // The save is still held back by the delay when this switch is flipped. The stored value
  // therefore has it off while the page shows it on, ready for the next save.
  await forParents.click();
  await expect(homework.getByText('作业偏好已保存。')).toBeVisible();
  await expect(forParents).toBeChecked();
  expect(await kept('personal.assignments')).toMatchObject({ answerVisibleDefault: true, parentVisibleDefault: false });

  // Lesson times: the tab that is behind is told, and can take over what is newer.
  const times = await openSettings(page, '个人偏好');
  const otherTimes = await openSettings(other, '个人偏好');
  for (const settings of [times, otherTimes]) await settings.getByRole('tab', { name: '节次时间' }).click();
  const earlyMorning = (settings: typeof times) => settings.getByRole('region', { name: '早晨' });
  // Shows that the second tab has read its lesson times before the first one saves, so it really
  // is behind.
  await expect(earlyMorning(otherTimes)).toBeVisible();
  await earlyMorning(times).getByRole('button', { name: '增加一节' }).click();
  await times.getByLabel('早晨第1节名称').fill('早读');
  await times.getByRole('button', { name: '保存节次时间' }).click();
  await expect(times.getByText('✓ 节次时间已保存')).toBeVisible();
  await otherTimes.getByRole('region', { name: '晚上' }).getByRole('button', { name: '增加一节' }).click();
  await otherTimes.getByRole('button', { name: '保存节次时间' }).click();
  await otherTimes.getByRole('button', { name: '载入最新节次' }).click();
  // The field is labelled by the lesson's name. It was "早晨第1节名称" before naming, so this label
  // exists only where the newer times were loaded.
  await expect(otherTimes.getByLabel('早晨早读名称')).toHaveValue('早读');

  // Moved days.
  const move = async (settings: typeof times, reason: string, scope: 'org' | 'class') => {
    await settings.getByLabel('生效范围').selectOption(scope);
    await settings.getByLabel('原因').fill(reason);
    await settings.getByRole('button', { name: '添加映射' }).click();
    await expect(settings.getByText('调课调休已保存。')).toBeVisible();
  };
  await move(times, '校庆', 'org');
  // This tab has not been reloaded since the other one added its day; after saving it must show
  // that day beside its own.
  await move(otherTimes, '家长会', 'class');
  await expect(otherTimes.getByText('校庆')).toBeVisible();
  await expect(otherTimes.getByText('运动会后补课')).toBeVisible();

  // What could not be read can't be saved either.
  await other.route('**/school-calendar/periods', (route) => route.abort());
  const unread = await openSettings(other, '个人偏好');
  await unread.getByRole('tab', { name: '节次时间' }).click();
  await expect(unread.getByText('节次时间加载失败')).toBeVisible();
  // The error is awaited first, so the missing button can't be explained by a page that is still
  // loading.
  await expect(unread.getByRole('button', { name: '保存节次时间' })).toHaveCount(0);
});
