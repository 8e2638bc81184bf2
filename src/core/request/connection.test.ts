/*
 * Plays a lost and returning service against the connection code, with a fake clock and a fake tab
 * whose requests the tests answer or break off by hand. The modules keep their state in variables
 * of their own, so they are imported anew for each test, all three after one reset so that they
 * share the same connection state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { withTimeLimit } from './time-limit.ts';

let tab: ReturnType<typeof openTab>;
let page: typeof import('./connection.ts') & typeof import('./once-signed-in.ts') & typeof import('./transport.ts');
beforeEach(async () => {
  vi.resetModules(); // each test has a page of its own
  page = {
    ...(await import('./connection.ts')),
    ...(await import('./once-signed-in.ts')),
    ...(await import('./transport.ts')),
  };
  vi.useFakeTimers({ now: 1_000_000_000 });
  tab = openTab();
  // Without a `document` `noteUnreachable` does nothing, and while it is hidden no look is made.
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('who waits for the service is told once, when it answers again', async () => {
  const onBack = vi.fn();
  page.onServiceBack(onBack);
  page.noteUnreachable();
  page.noteUnreachable();
  // The first pause is 3 s times 0.5 to 1.5, at most 4.5 s, so one look is surely out by now.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(tab.sent).toHaveLength(1);
  tab.sent.shift()?.breakOff();
  // Lets the failed look end first, so that the event starts a new one.
  await vi.advanceTimersByTimeAsync(0);
  tab.window.dispatchEvent(new Event('online')); // no need to wait for the next look
  expect(onBack).not.toHaveBeenCalled();
  tab.sent.shift()?.answer(null);
  await vi.advanceTimersByTimeAsync(120_000);
  expect([onBack.mock.calls.length, tab.sent.length]).toEqual([1, 0]);
});

test.each([
  { path: '/api/kelvo/v1/telemetry/errors', looks: 0 },
  { path: '/api/kelvo/v1/platform/usage-events', looks: 0 },
  { path: '/api/kelvo/v1/personal/tasks', looks: 1 },
])('after $path broke off the service is looked for $looks times', async ({ path, looks }) => {
  const lost = expect(page.rawFetch(path, { method: 'POST' })).rejects.toThrow(TypeError);
  tab.sent.shift()?.breakOff();
  await lost;
  await vi.advanceTimersByTimeAsync(5_000);
  expect(tab.sent).toHaveLength(looks);
});

test('a service that breaks off each read after a minute is asked less and less, and looked for soon once it has worked', async () => {
  let reads = 0;
  let isOverloaded = true;
  async function read() {
    const sentAt = Date.now();
    reads += 1;
    await new Promise((resolve) => setTimeout(resolve, isOverloaded ? 61_000 : 100));
    // Passes when the read was sent, not when it failed: 61 s is more than the longest pause of 60
    // s, so counted from the failure the service would seem to have worked, and the pause would
    // never grow.
    if (isOverloaded) page.noteUnreachable(sentAt);
    else page.noteAnswer();
  }
  page.onServiceBack(() => void read());
  vi.stubGlobal('fetch', async () => new Response());
  void read();
  await vi.advanceTimersByTimeAsync(20 * 60_000);
  // Steady pauses of 3 s would make about 19 reads of 64 s each.
  expect(reads).toBeLessThan(15);

  isOverloaded = false;
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  reads = 0;
  page.noteUnreachable();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(reads).toBe(1);
});

test('what is said of a write goes when she has signed in again, if that was what it needed', () => {
  const forgotten: string[] = [];
  page.onceSignedIn({ status: 401 }, () => forgotten.push('sign-in had ended'));
  page.onceSignedIn({ status: 500 }, () => forgotten.push('service failed'));
  page.tellServiceBack();
  // A second return must not run the same callback again.
  page.tellServiceBack();
  expect(forgotten).toEqual(['sign-in had ended']);
});

test('a read ends when its time is over, as without a connection, or when its page is left', async () => {
  const leaving = new AbortController();
  const read = (signal: AbortSignal) => fetch('/state', { signal });
  const late = expect(withTimeLimit(read, 10_000, leaving.signal)).rejects.toThrow(TypeError);
  await vi.advanceTimersByTimeAsync(10_000);
  await late;
  const left = expect(withTimeLimit(read, 10_000, leaving.signal)).rejects.toMatchObject({ name: 'AbortError' });
  leaving.abort();
  await left;
  // The read that was left must not leave its time limit running.
  expect(vi.getTimerCount()).toBe(0);
});
