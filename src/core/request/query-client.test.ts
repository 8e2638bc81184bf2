/*
 * Checks two rules of the shared query client on a fake clock: an unasked refresh that gets no
 * answer is given up and made good later, and answers that came with the page count as new only
 * for queries that have really read something. Requests wait in `tab.sent` until the test answers
 * them.
 */
import { QueryObserver } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { readFirstAnswers } from './first-answers.ts';
import { queryClient, refreshShown } from './query-client.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000_000 });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('what is read again unasked holds no dead line: it is called off in silence, and read once the service answers', async () => {
  const tab = openTab();
  const queryKey = ['lessons'];
  const read = ({ signal }: { signal: AbortSignal }) => fetch('/lessons', { signal }).then((answer) => answer.json());
  const observer = new QueryObserver(queryClient, { queryKey, queryFn: read });
  const stop = observer.subscribe(() => {});
  const shown = () => {
    const { data, status, fetchStatus } = observer.getCurrentResult();
    return [data, status, fetchStatus];
  };
  tab.sent.shift()?.answer('old');
  await vi.advanceTimersByTimeAsync(0);

  void refreshShown(queryKey);
  await vi.advanceTimersByTimeAsync(9_000);
  expect(shown()).toEqual(['old', 'success', 'fetching']);
  // The silence limit falls within this last second. Cancelling with `revert` restores the state
  // before the refresh, so the old data stays and no error shows; the query is then invalidated,
  // which marks it for reading later.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(shown()).toEqual(['old', 'success', 'idle']);

  // Drops the unanswered refresh, so that the next `shift` gets the request that looks for the
  // service.
  tab.sent.length = 0;
  await vi.advanceTimersByTimeAsync(5_000);
  tab.sent.shift()?.answer(null); // the service is looked for, and there
  await vi.advanceTimersByTimeAsync(0);
  tab.sent.shift()?.answer('new');
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(['new', 'success', 'idle']);
  stop();
});

test('right after a start only what was read counts as new: a list that begins empty is read', async () => {
  // Even an empty list of answers makes them count as new for five seconds.
  const came = { getElementById: () => ({ textContent: '[]', remove: vi.fn() }) };
  vi.stubGlobal('document', Object.assign(new EventTarget(), came));
  readFirstAnswers();
  const read = vi.fn(async () => ['大屏']);
  const show = (options: object) =>
    new QueryObserver(queryClient, { queryKey: ['displays'], queryFn: read, ...options }).subscribe(() => {});
  // An update time of 0 marks the data as never read, so it is stale at once and the observer
  // fetches.
  const stops = [show({ initialData: [], initialDataUpdatedAt: 0 })];
  await vi.advanceTimersByTimeAsync(0);
  expect(read).toHaveBeenCalledTimes(1);
  // The first read has set a real update time, so the data now never goes stale while the answers
  // are new, and a second observer reads nothing.
  stops.push(show({}));
  await vi.advanceTimersByTimeAsync(0);
  expect(read).toHaveBeenCalledTimes(1);
  for (const stop of stops) stop();
});
