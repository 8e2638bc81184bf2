/*
 * Checks that work put off during a press runs only after the release, or after a time limit when
 * no release is seen. One test goes through a data client, the other calls `afterPress` on a fake
 * clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';

let tab: ReturnType<typeof openTab>;
const point = (type: string) => tab.window.dispatchEvent(new Event(type));

// `after-press.ts` adds its listeners to `window` as it loads, so its module must load anew for
// each tab; hence the imports inside the tests.
beforeEach(() => {
  vi.resetModules();
  tab = openTab();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each(['pointerup', 'pointercancel'])(
  'an answer that comes during a press is given after its click (%s)',
  async (end) => {
    const { createDataClient } = await import('#core/request/data-client.ts');
    const given = vi.fn();
    const read = createDataClient('')('/api/notices').then(given);
    point('pointerdown');
    (await tab.request('/api/notices')).succeed(['领取校服']);
    await new Promise((resolve) => setTimeout(resolve, 20));
    point(end);
    expect(given).not.toHaveBeenCalled(); // the click is still to come
    await read;
    expect(given).toHaveBeenCalledWith(['领取校服']);
  },
);

test('a press whose end is never seen holds nothing back for long', async () => {
  vi.useFakeTimers();
  const { afterPress } = await import('./after-press.ts');
  const act = vi.fn();
  point('pointerdown');
  afterPress(act);
  // 900 ms falls short of the limit of 1,000; 200 more pass it and let the timer run that `end`
  // sets for `act`.
  await vi.advanceTimersByTimeAsync(900);
  expect(act).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(act).toHaveBeenCalledOnce();
});
