import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { noteUnreachable, onServiceBack, tellServiceBack } from './connection.ts';
import { onceSignedIn } from './once-signed-in.ts';
import { withTimeLimit } from './time-limit.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000_000 });
  tab = openTab();
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('who waits for the service is told once, when it answers again', async () => {
  const onBack = vi.fn();
  const forget = onServiceBack(onBack);
  noteUnreachable();
  noteUnreachable();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(tab.sent).toHaveLength(1);
  tab.sent.shift()?.breakOff();
  await vi.advanceTimersByTimeAsync(0);
  tab.window.dispatchEvent(new Event('online')); // no need to wait for the next look
  expect(onBack).not.toHaveBeenCalled();
  tab.sent.shift()?.answer(null);
  await vi.advanceTimersByTimeAsync(120_000);
  expect([onBack.mock.calls.length, tab.sent.length]).toEqual([1, 0]);
  forget();
});

test('what is said of a write goes when she has signed in again, if that was what it needed', () => {
  const forgotten: string[] = [];
  onceSignedIn({ status: 401 }, () => forgotten.push('sign-in had ended'));
  onceSignedIn({ status: 500 }, () => forgotten.push('service failed'));
  tellServiceBack();
  tellServiceBack();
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
  expect(vi.getTimerCount()).toBe(0);
});
