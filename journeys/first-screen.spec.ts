/*
 * Guards how fast the workbench shows itself: how much it transfers, whether the data arrives with
 * the page, and whether the dashboard appears in one piece. Requests are counted by listening to
 * the page, and only GETs below /api/ matter. Each journey signs in and creates a class, so that
 * there is content to bring along.
 */
import { createClass, expect, signIn, test } from './workbench.ts';

/**
 * In units of 1000 bytes, as transferred and so after compression.
 */
const LIMITS_KB = { script: 185, all: 250 };

test('the first screen stays light', async ({ page }) => {
  await signIn(page);
  await createClass(page, '初一1班');
  // Returns as soon as the new document begins, so the wait for the timetable decides when the
  // measurement is taken.
  await page.goto('/workbench/', { waitUntil: 'commit' });
  await page.getByRole('grid', { name: '个人周课表' }).waitFor();

  const sizes = await page.evaluate(() => {
    // The document itself is a navigation entry and no resource, so its own size isn't in the sum.
    const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    const kb = (entries: PerformanceResourceTiming[]) =>
      entries.reduce((sum, { transferSize }) => sum + transferSize, 0) / 1000;
    return { script: kb(loaded.filter(({ name }) => /\.js(\?|$)/.test(name))), all: kb(loaded) };
  });
  // Files from the cache count as 0, and with nothing measured the upper limits would hold for no
  // good reason.
  expect(sizes.script).toBeGreaterThan(0);
  expect(sizes.script).toBeLessThan(LIMITS_KB.script);
  expect(sizes.all).toBeLessThan(LIMITS_KB.all);
});

test('the first screen brings its content along and asks for nothing', async ({ page }) => {
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (request.method() === 'GET' && pathname.startsWith('/api/')) asked.push(pathname);
  });
  await page.goto('/workbench/');
  await page.locator('main h1').first().waitFor(); // the guest preview
  expect(asked).toEqual([]);

  await signIn(page);
  // Data written into an inline script without escaping would end that script at this name, and
  // the page would break.
  const name = '</script>1班';
  await createClass(page, name);
  const answer = await page.goto('/workbench/');
  expect(answer?.headers()['cache-control']).toBe('no-store');
  await page.locator('main h1').first().waitFor();
  await expect(page.getByRole('banner').locator('option')).toHaveText(name);
  await expect(page.getByRole('grid', { name: '个人周课表' })).toBeVisible();
  // The list hasn't been emptied since the guest's visit, so a request from any step of this
  // journey would show up here.
  expect(asked).toEqual([]);
});

test('the dashboard is drawn with the timetable in it', async ({ page }) => {
  await signIn(page);
  await createClass(page, '初一1班');
  await page.addInitScript(() => {
    // The observer is called after a batch of changes and before the browser paints. The first
    // batch with a heading therefore tells what the first picture contains: with the grid it is
    // complete, otherwise the page came in parts.
    new MutationObserver((_, observer) => {
      if (!document.querySelector('main h1')) return;
      observer.disconnect();
      document.documentElement.dataset.firstDrawn = document.querySelector('main [role=grid]')
        ? 'complete'
        : 'in parts';
    }).observe(document, { childList: true, subtree: true });
  });
  // A machine that has no time for a whole second draws what it has.
  await expect(async () => {
    // Each attempt loads a new document, which records its first drawing afresh.
    await page.goto('/workbench/');
    await expect(page.locator('html')).toHaveAttribute('data-first-drawn', 'complete', { timeout: 5_000 });
  }).toPass({ timeout: 30_000 });
});

test('a page opened by its address brings along what it shows first', async ({ page }) => {
  await signIn(page);
  await createClass(page, '初一1班');
  const asked: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // The address of the page is noted too, so that a failure names the page that asked.
    if (request.method() === 'GET' && pathname.startsWith('/api/')) asked.push(`${pathname} on ${page.url()}`);
  });
  const pages = [
    'affairs/parent-contact',
    'affairs/todo-calendar',
    'class/followups',
    'class/roster',
    'projects',
    'tools/calendar',
    'tools/personal-timetable',
    'tools/timetable',
  ];
  for (const path of pages) {
    await page.goto(`/workbench/${path}`);
    await page.locator('main h1').first().waitFor();
    // A placeholder still standing would mean that content is yet to come, and its request could
    // be missed.
    await expect(page.locator('main .kit-skeleton')).toHaveCount(0);
  }
  expect(asked).toEqual([]);
});
