/*
 * Drives the visibility poller with fake timers and a bare event target as the document. The
 * helper poll collects callbacks in told and requests in asked, and the tests settle each request
 * by hand. Comparing told as one list therefore checks the order of callbacks as well as their
 * number.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type PollerOptions, visibilityPoller } from './visibility-poller.ts';

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
const show = (visibilityState: 'visible' | 'hidden') => {
  Object.assign(page, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
};

beforeEach(() => {
  // Half a minute before midnight in Beijing, so advancing 30 000 ms reaches the new day.
  vi.useFakeTimers({ now: new Date('2026-05-12T23:59:30+08:00') });
  vi.stubGlobal('document', page);
  // All tests share one page object, so a 'hidden' left by an earlier test has to be undone.
  show('visible');
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function poll(options: PollerOptions<string>) {
  const told: string[] = [];
  const asked: { signal: AbortSignal; answer: (date: string) => void; fail: () => void }[] = [];
  const poller = visibilityPoller(
    (signal) =>
      new Promise<string>((answer, reject) => asked.push({ signal, answer, fail: () => reject(new Error('x')) })),
    {
      onLoading: () => told.push('loading'),
      onData: (date) => told.push(date),
      onError: () => told.push('failed'),
      onDayChange: () => told.push('new day'),
    },
    options,
  );
  // Advancing by 0 ms lets waiting promises go on without moving the clock.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  return { ...poller, told, asked, settle };
}

test('the new day begins at midnight, and again as long as the service tells the old one', async () => {
  const poller = poll({ followsToday: true, dayOf: (date) => date });
  poller.asked[0]?.answer('2026-05-12');
  await vi.advanceTimersByTimeAsync(30_000);
  poller.asked[1]?.answer('2026-05-12');
  await vi.advanceTimersByTimeAsync(60_000);
  // The second answer still carries the old date after midnight, so 'new day' stands before it and
  // once more before the third 'loading'.
  expect(poller.told.splice(0)).toEqual([
    'loading',
    '2026-05-12',
    'new day',
    'loading',
    'new day',
    '2026-05-12',
    'new day',
    'loading',
  ]);
  poller.stop();
});

test('a hidden page asks nothing; what comes late or after the end is dropped', async () => {
  const poller = poll({});
  show('hidden');
  // Hiding has already aborted this request, so its answer must leave no trace in told.
  poller.asked[0]?.answer('late');
  await vi.advanceTimersByTimeAsync(200_000);
  expect(poller.asked).toHaveLength(1);
  expect(poller.asked[0]?.signal.aborted).toBe(true);
  // Becoming visible asks at once: the second request is there to fail before any time has passed.
  show('visible');
  poller.asked[1]?.fail();
  // After a failure the next request comes at exactly 60 000 ms, not one earlier.
  await vi.advanceTimersByTimeAsync(59_999);
  expect(poller.asked).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(1);
  poller.stop();
  poller.asked[2]?.answer('stopped');
  // A refresh after the stop must ask nothing; otherwise a fourth 'loading' would show up below.
  poller.refresh();
  await poller.settle();
  expect(poller.told).toEqual(['loading', 'loading', 'failed', 'loading']);
});
