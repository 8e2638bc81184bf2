import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NoiseSensor } from './mic.ts';

const FRAME = 1 / 60;

/** A microphone whose loudness the test sets, in dB relative to full scale. */
class Room {
  db = -50;
  track = { readyState: 'live', muted: false, label: 'desk', stop: vi.fn(() => {}) };
  context = {
    state: 'running',
    createAnalyser: () => ({
      fftSize: 0,
      getFloatTimeDomainData: (samples: Float32Array) => {
        samples.fill(this.db === Number.NEGATIVE_INFINITY ? 0 : 10 ** (this.db / 20));
      },
    }),
    createMediaStreamSource: () => ({ connect: () => {} }),
    resume: async () => {},
    close: vi.fn(async () => {}),
  };
  getUserMedia = vi.fn(async () => ({ getTracks: () => [this.track], getAudioTracks: () => [this.track] }));
}

let room: Room;
let sensor: NoiseSensor;

function listen(seconds: number, db?: number) {
  if (db !== undefined) room.db = db;
  for (let frame = 0; frame < Math.round(seconds / FRAME); frame++) {
    vi.advanceTimersByTime(1000 * FRAME);
    sensor.update(FRAME);
  }
}

async function calibratedAt(db: number) {
  await sensor.start();
  sensor.beginCalibration();
  listen(8, db);
  sensor.finishCalibration();
}

beforeEach(() => {
  vi.useFakeTimers();
  room = new Room();
  sensor = new NoiseSensor();
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: room.getUserMedia } });
  vi.stubGlobal('AudioContext', function fakeContext() {
    return room.context;
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  ['an uneven room', Array.from({ length: 20 }, (_, i) => -60 + i), -50, 4.8],
  ['an even room', Array(9).fill(-42), -42, 0],
  ['too few samples', Array(8).fill(-42), -55, 0],
])('calibrates on %s', (_case, samples, floor, slack) => {
  sensor.beginCalibration();
  sensor.samples.push(...samples);
  sensor.finishCalibration();
  expect(sensor).toMatchObject({ floor, calibrating: false, samples: [] });
  expect(sensor.slack).toBeCloseTo(slack);
});

it('rises fast and falls slowly', async () => {
  await calibratedAt(-50);
  listen(FRAME, -20);
  expect(sensor.db).toBeCloseTo(-40, 1);
  listen(2, -20);
  listen(FRAME, -32);
  expect(sensor.db).toBeCloseTo(-21, 1);
});

it('judges strictly above floor, margin and slack', async () => {
  await sensor.start();
  Object.assign(sensor, { floor: -50, db: -40 });
  listen(FRAME, -40);
  expect(sensor.over).toBe(false);
  expect(sensor.level).toBeCloseTo(10 / 24);
  listen(1, -39);
  expect(sensor.over).toBe(true);
});

it('lets the floor follow the room down, never up', async () => {
  await calibratedAt(-50);
  listen(5, -45);
  expect(sensor.floor).toBeCloseTo(-50);
  Object.assign(sensor, { db: -60 });
  listen(1, -60);
  expect(sensor.floor).toBeCloseTo(-51.4, 1);
});

it('is not misled by an input that sends zeros', async () => {
  await calibratedAt(-50);
  listen(2, Number.NEGATIVE_INFINITY);
  expect(sensor.over).toBe(false);
  listen(5, -50);
  expect(sensor.floor).toBeGreaterThan(-50.5);
  expect(sensor.over).toBe(false);

  sensor.beginCalibration();
  listen(2, Number.NEGATIVE_INFINITY);
  expect(sensor.samples).toEqual([]);
});

it('hears nothing while suppressed, and the later end wins', async () => {
  await calibratedAt(-50);
  sensor.suppressFor(1200);
  listen(0.5, -10);
  sensor.suppressFor(1200);
  sensor.suppressFor(100);
  listen(1.15);
  expect(sensor).toMatchObject({ over: false, level: 0 });
  expect(sensor.db).toBeCloseTo(-50);
  listen(0.5);
  expect(sensor.over).toBe(true);
});

it.each([
  ['unplugged', () => Object.assign(room.track, { readyState: 'ended' })],
  ['muted by the system', () => Object.assign(room.track, { muted: true })],
  ['held up by the audio system', () => Object.assign(room.context, { state: 'suspended' })],
])('knows a microphone that was %s and keeps its last values', async (_case, lose) => {
  await calibratedAt(-50);
  listen(1, -20);
  expect(sensor).toMatchObject({ over: true, lost: false });
  lose();
  listen(5, Number.NEGATIVE_INFINITY);
  expect(sensor).toMatchObject({ over: false, lost: true });
  expect(sensor.db).toBeCloseTo(-20, 1);
});

it.each([
  ['the same microphone keeps its floor', 'desk', -50],
  ['another one gets a floor of its own', 'camera', -35],
])('opens the microphone again after it was unplugged: %s', async (_case, label, floor) => {
  await calibratedAt(-50);
  Object.assign(room.track, { readyState: 'ended' });
  room.getUserMedia.mockRejectedValueOnce({ name: 'NotFoundError' });
  const sit = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) {
      sensor.keepHearing();
      await vi.advanceTimersByTimeAsync(0);
      listen(1);
    }
  };
  await sit(3);
  expect(sensor.keepHearing()).toBe(false);
  Object.assign(room.track, { readyState: 'live', label });
  room.db = -35;
  await sit(12);
  expect(sensor.keepHearing()).toBe(true);
  expect(sensor.floor).toBeCloseTo(floor, 0);
});

it('closes a microphone that opens after the session has ended', async () => {
  await calibratedAt(-50);
  Object.assign(room.track, { readyState: 'ended' });
  sensor.keepHearing();
  sensor.stop();
  room.track.stop.mockClear();
  await vi.advanceTimersByTimeAsync(0);
  expect(sensor.ready).toBe(false);
  expect(room.track.stop).toHaveBeenCalled();
});

it.each([
  ['NotAllowedError', 'permission', '没有获得麦克风权限'],
  ['NotFoundError', 'missing', '没有找到可用的麦克风'],
  ['OverconstrainedError', 'missing', '没有找到可用的麦克风'],
  ['NotReadableError', 'busy', '麦克风正在被其他程序使用'],
  ['TypeError', 'unsupported', '当前环境不支持麦克风采集'],
  ['OddError', 'unknown', '麦克风打开失败（OddError）'],
])('tells %s apart', async (name, failureReason, error) => {
  room.getUserMedia.mockRejectedValue({ name });
  expect(await sensor.start()).toBe(false);
  expect(sensor).toMatchObject({ ready: false, failureReason, error });
});

it('refuses a retry at once after a refusal that the browser cannot tell about', async () => {
  room.getUserMedia.mockRejectedValueOnce({ name: 'NotAllowedError' });
  await sensor.start();
  expect(await sensor.start()).toBe(false);
  expect(sensor.error).toBe('浏览器已拒绝麦克风权限，请在地址栏或浏览器设置中改为允许');
  expect(room.getUserMedia).toHaveBeenCalledTimes(1);
});

it('closes the microphone when the audio system fails after it opened', async () => {
  room.context.createMediaStreamSource = () => {
    throw new DOMException('', 'NotSupportedError');
  };
  expect(await sensor.start()).toBe(false);
  expect(room.track.stop).toHaveBeenCalled();
  expect(room.context.close).toHaveBeenCalled();
});

it('can be stopped without ever having started', () => {
  expect(() => sensor.stop()).not.toThrow();
});
