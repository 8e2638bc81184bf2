import { createClass, expect, signIn, test } from './workbench.ts';

const LIMITS_KB = { script: 180, all: 250 };

test('the first screen stays light', async ({ page }) => {
  await signIn(page);
  await page.goto('/workbench/');
  await createClass(page, '初一1班');
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.clearBrowserCache');
  await page.goto('/workbench/', { waitUntil: 'commit' });
  await page.locator('main h1').first().waitFor();

  const sizes = await page.evaluate(() => {
    const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    const kb = (entries: PerformanceResourceTiming[]) =>
      entries.reduce((sum, { transferSize }) => sum + transferSize, 0) / 1000;
    return { script: kb(loaded.filter(({ name }) => /\.js(\?|$)/.test(name))), all: kb(loaded) };
  });
  expect(sizes.script).toBeGreaterThan(0);
  expect(sizes.script).toBeLessThan(LIMITS_KB.script);
  expect(sizes.all).toBeLessThan(LIMITS_KB.all);
});
