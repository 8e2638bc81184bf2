import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { joinLiveVideo } from '../../../client/live-video.ts';
import { askForFrames, watchLiveVideo } from './live-view.ts';

vi.mock('../../../client/live-video.ts', () => ({ joinLiveVideo: vi.fn() }));

const DISPLAY = '/api/kelvo/v1/daily-work/display-devices/d1';
const grant = { sessionId: 's1', url: '/live', token: 'secret' };
const stream = {} as MediaStream;

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.mocked(joinLiveVideo).mockReset();
});

test('live view switched off while its session is on the way stops that session and joins nothing', async () => {
  const leaving = new AbortController();
  const onPicture = vi.fn();
  const watching = watchLiveVideo('d1', onPicture, leaving.signal);
  const start = await tab.request(`${DISPLAY}/live-sessions`);
  leaving.abort();
  start.succeed(grant);
  await watching;
  await tab.request(`${DISPLAY}/live-sessions/s1/stop`);
  expect(joinLiveVideo).not.toHaveBeenCalled();
  expect(onPicture).not.toHaveBeenCalled();
});

test.each(['dropped', 'left', 'refused'])('a live video that was %s ends its session', async (end) => {
  const leaving = new AbortController();
  const onPicture = vi.fn();
  const leave = vi.fn();
  vi.mocked(joinLiveVideo).mockImplementation(async (_grant, events) => {
    if (end === 'refused') throw new Error('no connection');
    events.onStream(stream);
    if (end === 'dropped') setTimeout(events.onEnd);
    return { leave };
  });
  const watching = watchLiveVideo('d1', onPicture, leaving.signal);
  (await tab.request(`${DISPLAY}/live-sessions`)).succeed(grant);
  if (end === 'left') {
    await vi.waitFor(() => expect(onPicture).toHaveBeenCalledWith(stream));
    leaving.abort();
  }
  await watching;
  await tab.request(`${DISPLAY}/live-sessions/s1/stop`);
  // Who has left hears no more: another display may be on by then.
  expect(onPicture.mock.calls).toEqual({ dropped: [[stream], [null]], left: [[stream]], refused: [] }[end]);
  expect(leave).toHaveBeenCalledTimes(end === 'refused' ? 0 : 1);
});

test('pictures are asked for every 8 seconds, read when they are due, and no longer once it is off', async () => {
  vi.useFakeTimers();
  const leaving = new AbortController();
  const events = { onAccepted: vi.fn(), onRefused: vi.fn(), onFrameDue: vi.fn() };
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  askForFrames('d1', events, leaving.signal);

  await pass(0);
  tab.sent.splice(0)[0]?.succeed({ ok: true, commandId: 'k1' });
  await pass(5_400);
  expect(events.onFrameDue).not.toHaveBeenCalled();
  await pass(200);
  expect(events.onFrameDue).toHaveBeenCalledOnce();

  await pass(2_400);
  tab.sent.splice(0)[0]?.refuse(409, 'RESOURCE_STATE_CONFLICT', '授权已撤销');
  await pass(0);
  expect(events.onRefused).toHaveBeenCalledWith('授权已撤销');

  // On a line that died without a word no questions pile up.
  await pass(24_000);
  expect(events.onRefused).toHaveBeenCalledTimes(3);
  tab.sent.splice(0).at(-1)?.succeed({ ok: true, commandId: 'k3' });
  await pass(100);
  leaving.abort();
  await pass(60_000);
  expect(tab.sent).toHaveLength(0);
  expect(events.onFrameDue).toHaveBeenCalledOnce();
});
