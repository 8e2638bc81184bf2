/*
 * Checks the calls of `announcements-api.ts` with a fake tab in place of the network. Each call is
 * started first and not awaited; `tab.request` then waits until its path is asked for, and the
 * test decides what comes back: data, a refusal or a broken line. Only after that is the call's
 * own promise looked at. Two tables cover refusals and odd answers, while aborts, live video and
 * the service's clock have tests of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { DEFAULT_AUTO_PHOTO_SCHEDULE, DEFAULT_QUIET_SCHEDULE } from '../contract/schedules.ts';
import {
  createAnnouncement,
  getAutoPhotoSchedule,
  getPowerPolicy,
  getQuietSchedule,
  listAnnouncements,
  listDisplayDevices,
  retireAnnouncement,
  sendWatchAction,
  startLiveSession,
  stopLiveSession,
  updateDeviceRemark,
} from './announcements-api.ts';
import { serviceNow } from './service-time.ts';

const W = '/api/kelvo/v1/daily-work';
let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => vi.unstubAllGlobals());

const draft = { content: ' 明天带圆规 ', marquee: true, priority: 'NORMAL' } as const;

/**
 * A row holds its title, the call, the path it asks, the status and the words expected. 401 has
 * one text for all calls. A 409 gets the words of the call, if it has some; `updateDeviceRemark`
 * has none, so there the service's own words come through.
 */
const REFUSALS: [string, () => Promise<unknown>, string, number, string][] = [
  ['a session that is over', () => listAnnouncements('c'), 'classes/c/announcements', 401, '登录已过期，请重新登录。'],
  [
    'a key that was used for something else',
    () => createAnnouncement('c', draft, 'key'),
    'classes/c/announcements',
    409,
    '相同幂等键已用于不同的公告内容，请刷新后重试。',
  ],
  [
    'an announcement that is gone',
    () => retireAnnouncement('a', 'key'),
    'announcements/a/retire',
    409,
    '该公告已不在展示中，请刷新列表。',
  ],
  ["another's change", () => updateDeviceRemark('d', '', 1, 'key'), 'display-devices/d/remark', 409, '服务说的话'],
];

test.each(REFUSALS)('%s is told in words', async (_, ask, path, status, message) => {
  const asked = ask();
  (await tab.request(`${W}/${path}`)).refuse(status, 'CODE', '服务说的话');
  // Status and code stay beside the words, so that a caller can still tell the cases apart.
  await expect(asked).rejects.toMatchObject({ name: 'AnnouncementsApiError', message, status, code: 'CODE' });
});

test('a lost connection is told in words, an abort passes unchanged', async () => {
  const asked = listAnnouncements('c');
  (await tab.request(`${W}/classes/c/announcements`)).breakOff();
  // No answer came, so the status is null, where a refusal carries its number.
  await expect(asked).rejects.toMatchObject({
    name: 'AnnouncementsApiError',
    message: '暂时无法连接班级公告服务，请检查网络后重试。',
    status: null,
  });
  const leaving = new AbortController();
  const left = listAnnouncements('c', {}, leaving.signal);
  // Waits until the request is out, so that the abort meets one under way.
  await tab.request(`${W}/classes/c/announcements`);
  leaving.abort();
  await expect(left).rejects.toMatchObject({ name: 'AbortError' });
});

/**
 * The last item decides what is checked: a string is the message of the expected error, anything
 * else is the expected result. In the photo rows the text 'true' doesn't count as true, and an
 * empty list of sites stays empty instead of giving way to the default one.
 */
const ANSWERS: [string, () => Promise<unknown>, string, unknown, unknown][] = [
  ['no list', () => listAnnouncements('c'), 'classes/c/announcements', {}, '班级公告数据格式无效。'],
  ['no list of devices', () => listDisplayDevices('c'), 'classes/c/display-devices', null, []],
  ['no policy', () => getPowerPolicy('d'), 'display-devices/d/power-policy', {}, '设备策略数据格式无效。'],
  [
    'a command without id',
    () => sendWatchAction('d', 'LOCK', {}, 'key'),
    'display-devices/d/watch-actions',
    { ok: true },
    '掌上看班操作未确认。',
  ],
  ['nothing saved', () => getQuietSchedule('c'), 'classes/c/quiet-schedule', null, DEFAULT_QUIET_SCHEDULE],
  [
    'photos without sites',
    () => getAutoPhotoSchedule('c'),
    'classes/c/auto-photo-schedule',
    { lockEnabled: 'true', maxCount: 2 },
    { ...DEFAULT_AUTO_PHOTO_SCHEDULE, maxCount: 2 },
  ],
  [
    'photos with an empty list of sites',
    () => getAutoPhotoSchedule('c'),
    'classes/c/auto-photo-schedule',
    { entertainmentDomains: [] },
    { ...DEFAULT_AUTO_PHOTO_SCHEDULE, entertainmentDomains: [] },
  ],
  ['half a grant', () => startLiveSession('d'), 'display-devices/d/live-sessions', { url: '/x', token: 'x' }, null],
];

test.each(ANSWERS)('%s', async (_, ask, path, answer, expected) => {
  const asked = ask();
  (await tab.request(`${W}/${path}`)).succeed(answer);
  if (typeof expected === 'string') await expect(asked).rejects.toThrow(expected);
  else expect(await asked).toEqual(expected);
});

test('live video never fails aloud', async () => {
  const started = startLiveSession('d');
  (await tab.request(`${W}/display-devices/d/live-sessions`)).breakOff();
  expect(await started).toBeNull();
  const stopped = stopLiveSession('d', 's');
  (await tab.request(`${W}/display-devices/d/live-sessions/s/stop`)).refuse(500, 'BROKEN');
  await expect(stopped).resolves.toBeUndefined();
});

test('the time is that of the service, however wrong this computer is', async () => {
  const asked = listAnnouncements('c');
  // An HTTP date has whole seconds only, so up to 999 ms are cut off; the tolerance of 2000 ms
  // leaves room for that.
  const ahead = new Date(Date.now() + 41_000).toUTCString();
  (await tab.request(`${W}/classes/c/announcements`)).answer({ ok: true, data: [] }, { headers: { date: ahead } });
  await asked;
  expect(Math.abs(serviceNow() - Date.now() - 41_000)).toBeLessThan(2000);
});
