/*
 * Checks the telemetry modules in a tab from `openTab`, where a request waits in `tab.sent` until
 * a test answers it and fake timers decide when a batch leaves. The usage and error tests record
 * something, move the clock by the delay, then read the body of the request. The usage queue and
 * its send timer live in their module and outlast a test, so the cleanup has to drain them. The
 * traffic collector instead gets its sender, storage and ids as arguments.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { MissingFileError } from '#core/late/bring-files.ts';
import { RouteRegistry } from '#core/registries/routes.ts';
import { registerRouteStatusResolver } from '#core/request/transport.ts';
import { endSession } from '#core/session/end-session.ts';
import { openTab } from '#core/testing.ts';
import {
  browserFamily,
  noteLeaving,
  reloadOnModuleLoadFailure,
  reloadWithAssetRefresh,
  reportClientError,
} from './client-errors.ts';
import { telemetryPageId } from './page-id.ts';
import { createTrafficCollector, type TrafficBatch } from './page-views.ts';
import { trackOutcome } from './track-outcome.ts';
import { flushUsageEventsOnPageHide, trackUsage, trackUsageFailure } from './usage-events.ts';

let tab: ReturnType<typeof openTab>;
/** The forms in which something has been typed. */
let typed: unknown[] = [];
/**
 * True means that the browser took the beacon; on false `flushUsageEventsOnPageHide` would turn to
 * `sendBatch` instead.
 */
const sendBeacon = vi.fn((_path: string, _body: Blob) => true);

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000_000 });
  tab = openTab('/workbench/class/attendance');
  vi.stubGlobal('navigator', { userAgent: 'Chrome', sendBeacon });
  vi.stubGlobal('alert', vi.fn());
  vi.stubGlobal('document', { hidden: false, querySelectorAll: () => typed });
});
afterEach(async () => {
  // Must run while the fake timers and stubs still stand. A send timer that never fired would stay
  // set in the usage module, and `sendTimer ??=` would start none for the next test.
  await vi.runAllTimersAsync();
  sendBeacon.mockClear();
  setGuestPreview(false);
  registerRouteStatusResolver(() => 'LIVE');
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function takeEvents(index = 0) {
  const [request] = tab.sent.splice(index, 1);
  request?.answer(null);
  return JSON.parse(String(request?.body)).events;
}

test('usage leaves in one batch; a full queue keeps what came first', async () => {
  // Events 0 to 49 fill the queue of 50 and `record` drops 50 to 59, so the last index sent is 49.
  for (let index = 0; index < 60; index++) trackUsage('class_created', { index });
  await vi.advanceTimersByTimeAsync(4_999);
  expect(tab.sent).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(1);
  const events = takeEvents();
  expect([events.length, events.at(-1).index, events[0].route]).toEqual([50, 49, '/workbench/class/attendance']);
});

test('a batch that could not leave is tried once more with the same ids', async () => {
  trackUsage('student_import_failed');
  trackUsageFailure('class_created');
  let mode: 'PREVIEW' | 'LIVE' = 'PREVIEW';
  // The resolver reads `mode` at each call. Under PREVIEW nothing reaches fetch, and the batch
  // waits 15,000 ms for its one retry, which finds LIVE.
  registerRouteStatusResolver(() => mode);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(tab.sent).toHaveLength(0);
  mode = 'LIVE';
  await vi.advanceTimersByTimeAsync(15_000);
  expect(takeEvents()).toMatchObject([
    { eventName: 'student_import_failed', result: 'FAILURE' },
    { eventName: 'class_created', result: 'FAILURE', attemptId: expect.any(String) },
  ]);
});

test('nobody is asked to sign in for telemetry', async () => {
  setGuestPreview(true);
  trackUsage('class_created');
  reportClientError({ message: 'broken' });
  // A guest's usage batch is dropped before it counts as unanswered, so no retry follows. The
  // minute covers the first 5 seconds and the 15 before a retry.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([tab.sent, tab.events]).toEqual([[], []]);
});

test('what is queued leaves with the page, and what was not answered yet leaves again under its ids', async () => {
  flushUsageEventsOnPageHide();
  trackUsage('attendance_submitted');
  await vi.advanceTimersByTimeAsync(5_000);
  takeEvents();
  trackUsage('seating_saved');
  await vi.advanceTimersByTimeAsync(5_000);
  // Taken but not answered, so this batch stays in `unanswered`; the one before it was answered
  // and must not leave again.
  const underWay = JSON.parse(String(tab.sent.shift()?.body));
  trackUsage('class_created');
  tab.window.dispatchEvent(new Event('pagehide'));
  const sent = await Promise.all(
    sendBeacon.mock.calls.map(async ([path, body]) => [path, JSON.parse(await body.text())]),
  );
  const path = '/api/kelvo/v1/platform/usage-events';
  expect(sent).toEqual([
    [path, underWay],
    [path, { events: [expect.objectContaining({ eventName: 'class_created' })] }],
  ]);
  // `takeQueue` cleared the send timer and both beacons were accepted, so nothing is left to go by
  // fetch.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(tab.sent).toHaveLength(0);
});

test('what a teacher did just before she signs out leaves before her session ends', () => {
  trackUsage('attendance_submitted');
  // Not awaited: both requests must be handed to fetch before this call returns, the usage events
  // first.
  void endSession('');
  expect(tab.sent.map(({ url }) => url.pathname)).toEqual(['/api/kelvo/v1/platform/usage-events', '/api/logout']);
  for (const request of tab.sent) request.answer(null);
});

test('an action counts under the page on which it was begun, however it ends', async () => {
  const leave = async () => {
    // The address changes before the action settles, so a route read afterwards would be
    // `/workbench/` in both events.
    tab.location.pathname = '/workbench/';
  };
  await trackOutcome('attendance_submitted', leave);
  tab.location.pathname = '/workbench/tools/seating';
  const leaveInVain = () => leave().then(() => Promise.reject(new Error('refused')));
  await expect(trackOutcome('guardian_invited', leaveInVain)).rejects.toThrow('refused');
  await vi.advanceTimersByTimeAsync(5_000);
  expect(takeEvents()).toMatchObject([
    { eventName: 'attendance_submitted', result: 'SUCCESS', route: '/workbench/class/attendance' },
    { eventName: 'guardian_invited', result: 'FAILURE', route: '/workbench/tools/seating' },
  ]);
});

test('an error is told once a batch, and of too many the last', async () => {
  const long = 'x'.repeat(120);
  // The two long messages differ only in character 121 and count as one error; the first is kept,
  // at its full length.
  for (const message of ['same', 'same', `${long}1`, `${long}2`]) reportClientError({ message });
  await vi.advanceTimersByTimeAsync(2_000);
  expect(takeEvents().map((event: { message: string }) => event.message)).toEqual(['same', `${long}1`]);
  // With the one after the loop there are 26 errors; the newest 20 stay, so 0 to 5 fall out.
  // `same` is accepted again because its earlier batch has left.
  for (let index = 0; index < 25; index++) reportClientError({ message: `error ${index}` });
  reportClientError({ message: 'same', route: '/elsewhere' });
  await vi.advanceTimersByTimeAsync(2_000);
  const events = takeEvents();
  expect([events.length, events[0].message, events.at(-1).route]).toEqual([20, 'error 6', '/elsewhere']);
});

// Edge also names Chrome and Safari, and Chrome also names Safari, so the more particular name has
// to win.
test.each([
  ['Mozilla/5.0 Chrome/126.0 Safari/537.36', 'chrome'],
  ['Mozilla/5.0 Chrome/126.0 Safari/537.36 Edg/126.0', 'edge'],
  ['Mozilla/5.0 (iPhone) Version/17.0 Mobile Safari/604.1', 'safari'],
  ['Mozilla/5.0 Gecko Firefox/127.0', 'firefox'],
  ['curl/8', 'other'],
])('%s is %s', (userAgent, family) => expect(browserFamily(userAgent)).toBe(family));

/** The service answers the question whether the page is still there, as often as it was asked. */
async function answerForPage(status = 200) {
  for (const request of tab.sent.splice(0)) request.answer(null, { status });
  await vi.advanceTimersByTimeAsync(0);
}

test('a page whose modules are gone reloads once in 30 seconds, then says so once', async () => {
  expect(reloadOnModuleLoadFailure(new Error('x is not a function'), { message: 'Uncaught Error' })).toBe(false);
  expect(reloadOnModuleLoadFailure('loading chunk 7 failed')).toBe(true);
  await answerForPage();
  // Ten seconds later is still within the 30, so the two failures below bring one notice between
  // them and no second reload.
  vi.advanceTimersByTime(10_000);
  reloadOnModuleLoadFailure(new TypeError('error loading http://x/workbench/assets/Roster-1a.js?v=2'));
  reloadOnModuleLoadFailure('Loading chunk 8 failed');
  await answerForPage();
  expect([tab.location.reload.mock.calls.length, vi.mocked(alert).mock.calls]).toEqual([
    1,
    [['页面已更新，请手动刷新']],
  ]);
});

test('a broken screen reloads past the cache, at most once in 30 seconds and never without a connection', async () => {
  tab.location.href = 'http://tab.test/workbench/data?tab=1#top';
  reloadWithAssetRefresh(new Error('assets/Roster-1a.js is broken'));
  const failure = new TypeError('Failed to fetch dynamically imported module: x');
  reloadWithAssetRefresh(failure);
  tab.sent.shift()?.breakOff();
  reloadWithAssetRefresh(failure);
  await answerForPage(502);
  expect(tab.location.replace).not.toHaveBeenCalled();
  // Neither the broken connection nor the 502 used up the 30 seconds: with the clock unmoved this
  // attempt still reloads, and its repeat adds nothing.
  reloadWithAssetRefresh(failure);
  reloadWithAssetRefresh(failure);
  await answerForPage();
  expect(tab.location.replace.mock.calls).toEqual([
    ['http://tab.test/workbench/data?tab=1&_asset_refresh=1000000000#top'],
  ]);
});

test.each([
  { reason: 'something is unsaved', isTyped: true },
  { reason: 'the page is being left anyway', begin: noteLeaving },
  { reason: 'the file is there and only the connection fails', error: new MissingFileError('x', false) },
])('a page stays when $reason', async ({ isTyped, begin, error = new MissingFileError('x', true) }) => {
  typed = isTyped ? [{}] : [];
  // Node defines no such class, and code that names it would throw a ReferenceError. The plain
  // object in `typed` is no instance of it.
  vi.stubGlobal('HTMLTextAreaElement', class {});
  const confirm = vi.fn(() => false);
  Object.assign(tab.window, { confirm });
  begin?.();
  // True says that the error was recognised as a module load failure, not that the page reloads.
  expect(reloadOnModuleLoadFailure(error)).toBe(true);
  for (const request of tab.sent.splice(0)) request.answer(null);
  await vi.advanceTimersByTimeAsync(0);
  expect([confirm.mock.calls.length, tab.location.reload.mock.calls.length]).toEqual([isTyped ? 1 : 0, 0]);
  typed = [];
  await vi.advanceTimersByTimeAsync(60_000);
});

const student = RouteRegistry.get('class.student');
const attendance = RouteRegistry.get('class.attendance');

test('only open pages of teachers and the public are counted', () => {
  const ids = (shell: string) => RouteRegistry.all.filter((route) => route.shell === shell).map(telemetryPageId);
  expect(new Set([...ids('school-admin'), ...ids('platform-admin')])).toEqual(new Set([null]));
  expect(RouteRegistry.all.filter((route) => route.status === 'RETIRED' && telemetryPageId(route))).toEqual([]);
  expect(telemetryPageId(student)).toBe('class.student');
});

test('each path visited is one view; a second batch waits for the first', async () => {
  const batches: TrafficBatch[] = [];
  let arrive = () => {};
  let drawn = 0;
  const collector = createTrafficCollector({
    isEnabled: true,
    // Each call gives another id, so equal visitor ids in both batches mean that the first was
    // kept.
    randomUuid: () => `00000000-0000-4000-8000-00000000000${drawn++}`,
    storage: () => {
      throw new Error('blocked');
    },
    send: (batch) => {
      batches.push(batch);
      return new Promise((resolve) => {
        arrive = resolve;
      });
    },
  });
  // The repeated path adds no view, but `/2` does although its page id is the same: paths are
  // compared, not ids.
  collector.observe('/class/roster/1', student);
  collector.observe('/class/roster/1', student);
  collector.observe('/class/roster/2', student);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(batches[0]?.events.map((event) => event.pageId)).toEqual(['class.student', 'class.student']);

  collector.observe('/class/attendance', attendance);
  // Longer than the 5 seconds that sufficed for the first batch; the second is held back until
  // `arrive` settles the first.
  await vi.advanceTimersByTimeAsync(12_000);
  expect(batches).toHaveLength(1);
  arrive();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(batches).toHaveLength(2);
  expect(batches[1]?.visitorId).toBe(batches[0]?.visitorId);
});
