import type { Page } from '@playwright/test';
import { expect, signIn, test } from './workbench.ts';

test.use({ withSample: true });

const file = (page: Page) => page.getByRole('link', { name: /^打开.+的完整档案$/ });
const tab = (page: Page, name: string) => page.getByRole('tab', { name });
const heading = (page: Page) => page.getByRole('heading', { level: 1 });

async function openRoster(page: Page) {
  await signIn(page, '13800000001');
  await page.goto('/workbench/class/roster');
  await expect(file(page).first()).toBeVisible();
}

test('a child is looked up from the roster, by mouse and by keyboard', async ({ page }) => {
  await openRoster(page);
  const link = file(page).nth(40);
  const name = (await link.getAttribute('aria-label'))?.slice(2, -5) ?? '';
  await link.click();
  await expect(heading(page)).toContainText(name);
  await expect(page.getByRole('figure', { name: '学生五育发展雷达图' })).toBeVisible();
  await expect(page.getByRole('figure', { name: '总分最近六个月趋势' })).toBeVisible();
  await page.getByRole('button', { name: '星粒', exact: true }).click();
  await expect(page.getByRole('figure', { name: '星粒最近六个月趋势' })).toBeVisible();

  await tab(page, '概览').focus();
  await page.keyboard.press('ArrowUp');
  await expect(tab(page, '档案')).toBeFocused();
  await expect(page.getByRole('region', { name: '学生基础信息' })).toContainText(name);
  await page.keyboard.press('ArrowRight');
  await expect(tab(page, '概览')).toBeFocused();
  await page.getByRole('button', { name: '展开或收起学生档案时间线' }).click();
  await expect(page.getByRole('link', { name: /^查看来源：/ })).not.toHaveCount(0);

  const evidence = page.getByRole('link', { name: '查看依据' });
  const address = (await evidence.getAttribute('href')) ?? '';
  await evidence.click();
  await expect(page).toHaveURL((url) => url.href.endsWith(address));
  await expect(page.getByRole('main').getByText(name).first()).toBeVisible();
  await page.goBack();
  await expect(heading(page)).toContainText(name);
  await page.getByRole('link', { name: '评价学生' }).click();
  await expect(page.getByRole('dialog', { name: `点评${name}` })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.goBack();
  await page.getByRole('link', { name: '返回列表' }).click();
  await expect(link).toBeInViewport(); // the roster stands where it was left
});

test('back and forth between two students shows nothing of one under the other', async ({ page }) => {
  await openRoster(page);
  const children = await file(page).evaluateAll((links) =>
    links.slice(0, 2).map((link) => ({
      id: link.getAttribute('href')?.split('/').at(-1) ?? '',
      name: link.getAttribute('aria-label')?.slice(2, -5) ?? '',
    })),
  );
  const [first = '', second = ''] = children.map(({ name }) => name);

  // What each answer tells names its student. The record, with the name, comes last.
  await page.route(/student-profile\/students\/|roster\/students\/[\w-]+$/, async (route) => {
    const child = children.find(({ id }) => route.request().url().includes(id));
    const response = await route.fetch().catch(() => null); // the page may have moved on
    if (!child || !response) return route.abort().catch(() => {});
    const json = await response.json();
    const mark = `只属于${child.name}`;
    const isRecord = !json.data.honors;
    if (isRecord) json.data.dormitory = mark;
    else json.data.honors = { state: 'READY', data: { total: 1, items: [honour(mark)] } };
    await new Promise((resolve) => setTimeout(resolve, isRecord ? 150 : 20));
    await route.fulfill({ response, json }).catch(() => {});
  });

  await page.evaluate((both) => {
    const mixed: string[] = [];
    Object.assign(window, { mixed });
    new MutationObserver(() => {
      const shown = document.querySelector('h1')?.textContent ?? '';
      const text = document.body.textContent ?? '';
      const edit = [...document.querySelectorAll('button')].find((button) => button.textContent === '编辑档案');
      for (const { id, name } of both) {
        const isShown = shown.includes(name);
        if (!isShown && text.includes(`只属于${name}`)) mixed.push(`${name} under ${shown}`);
        if (isShown && !location.pathname.endsWith(id) && edit?.disabled === false)
          mixed.push(`${name} can be changed`);
      }
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
    for (const [place, { id }] of both.entries()) {
      history.pushState({ idx: place + 10, key: id, usr: null }, '', `/workbench/class/roster/${id}`);
    }
  }, children);
  for (const pause of [600, 800, 0, 10, 40, 0, 90, 0, 150, 0, 20, 60, 0, 0, 120]) {
    await page.evaluate(() => history.back());
    await page.waitForTimeout(pause);
    await page.evaluate(() => history.forward());
    await page.waitForTimeout(pause / 2);
  }
  await expect(heading(page)).toContainText(second);
  await expect(page.getByText(`只属于${second}`)).toHaveCount(2);
  await expect(page.getByText(`只属于${first}`)).toHaveCount(0);
  await expect(page.getByRole('button', { name: '编辑档案' })).toBeEnabled();
  expect(await page.evaluate(() => (window as unknown as { mixed: string[] }).mixed)).toEqual([]);
});

const honour = (title: string) => ({
  ...{ id: 'mark', title, level: 'CLASS', awardedOn: '2026-11-10', issuer: null, description: null, version: 1 },
  ...{ createdAt: '2026-11-10T08:00:00+08:00', updatedAt: '2026-11-10T08:00:00+08:00' },
});
