/*
 * Runs the preference store against a real test service and plays through lost connections, other
 * devices and other tabs. The page's requests pass through a stubbed fetch that a test can block
 * or answer by setting line, while a second client changes the account directly. Most of the cases
 * ask which value survives when browser and account disagree, and what the teacher is told. Module
 * state, browser storage and account are three separate places, and tests reset or change them one
 * at a time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { buildTeacher, openBrowser } from '#core/service/testing.ts';
import { openTab } from '#core/testing.ts';
import * as toasts from '#core/toasts.tsx';
import { runTestService } from '#service/testing.ts';
import {
  localPreferenceSnapshot,
  type PreferenceChange,
  preferenceChangedEvent,
  saveLocalWebhookConfig,
} from './browser-copies.ts';
import { preferenceDefaults } from './model/preference-keys.ts';
import { changePreference, loadPreferences, removeWebhookCopies, savePreference } from './store.ts';

const PREFERENCES = '/api/kelvo/v1/preferences';
const COMMENTS = 'personal.commonComments';
const WEBHOOK = 'personal.notifications.webhook';
const NOT_LOADED = '偏好服务暂时不可用，已使用当前浏览器中的设置。';
const SUPERSEDED = '部分设置已在其他设备上更改，此前未能同步的更改没有保留。';
const KEPT_HERE = '服务端暂不可用，已保存到当前浏览器。';

/**
 * Taken before any stub is in place, since the stub itself needs the real one to get through.
 */
const realFetch = globalThis.fetch;
const service = runTestService();

let owner: string;
let otherDevice: ReturnType<typeof openBrowser>;
let changes: PreferenceChange[];
/** What stands between the page and the service; undefined lets a request through. */
let line: (method: string, body: string) => Promise<Response> | undefined;

/**
 * Async, so the failure arrives as a rejected promise, as it does from fetch without a connection.
 */
const lost = async () => {
  throw new TypeError('Failed to fetch');
};
const refuse = async (status: number) =>
  Response.json({ ok: false, error: { code: 'X', message: '拒绝' } }, { status });
/**
 * Goes around the page and its line, so it works even while the page is cut off.
 */
const save = (key: string, value: unknown) => otherDevice('PUT', PREFERENCES, { key, value });
/**
 * Asks the account itself; undefined means that it has nothing under the key, not that a default
 * holds.
 */
const held = async (key: string) =>
  (await otherDevice('GET', PREFERENCES)).body.data.items.find((item: { key: string }) => item.key === key)?.value;

beforeEach(async () => {
  const teacher = await buildTeacher(service.db);
  owner = String(teacher.userId);
  otherDevice = openBrowser(service.origin, teacher.cookie);
  // A new tab for each test; the listener has to go on its window to hear the changes.
  const { window } = openTab();
  changes = [];
  window.addEventListener(preferenceChangedEvent, (event) => changes.push((event as CustomEvent).detail));
  line = () => undefined;
  // The page calls with a path and the other device with a URL, which is how the two are told
  // apart. The stub adds the address of the service and the teacher's cookie to the page's
  // requests.
  vi.stubGlobal('fetch', async (path: string | URL, init: RequestInit = {}) => {
    if (path instanceof URL) return realFetch(path, init); // the other device has a line of its own
    const stopped = line(init.method ?? 'GET', String(init.body ?? ''));
    if (stopped) return stopped;
    const headers = new Headers(init.headers);
    headers.set('Cookie', teacher.cookie);
    return realFetch(new URL(path, service.origin), { ...init, headers });
  });
});
afterEach(() => vi.unstubAllGlobals());

test('a preference follows its teacher to another browser', async () => {
  expect(await loadPreferences(owner)).toEqual({ values: preferenceDefaults, source: 'server', warning: null });
  // The spaces around the id are deliberate: the event below carries the trimmed one.
  expect(await savePreference(` ${owner} `, 'personal.weekStartDay', 'MONDAY')).toEqual({
    source: 'server',
    warning: null,
  });
  expect(changes).toEqual([{ ownerId: owner, key: 'personal.weekStartDay', value: 'MONDAY' }]);
  // With the browser emptied, MONDAY can come only from the account.
  localStorage.clear();
  expect((await loadPreferences(owner)).values['personal.weekStartDay']).toBe('MONDAY');
  // The page refuses the value itself, and the service refuses it again when another client sends
  // it.
  await expect(savePreference(owner, 'personal.weekStartDay', 'FRIDAY' as never)).rejects.toThrow('偏好值无效');
  expect((await save('personal.weekStartDay', 'FRIDAY')).status).toBe(400);
});

test('countdowns never leave the browser, and a copy that the service lacks goes there', async () => {
  const days = [{ id: 'custom-1', name: '运动会', targetDate: '2026-10-20' }];
  // Local is the normal outcome for this key, hence no warning.
  expect(await savePreference(owner, 'personal.countdownEvents', days)).toEqual({ source: 'local', warning: null });
  localStorage.setItem(`kelvo.preference.v1.${owner}.timetable.showSunday`, 'true');
  // An unreadable entry under the full name hides the sound one under the short name, so the
  // comments fall back to the empty default.
  localStorage.setItem(`kelvo.preference.v1.${owner}.${COMMENTS}`, '{broken');
  localStorage.setItem(`kelvo.preference.v1.${owner}.commonComments`, '["hidden by the broken entry"]');

  const { values, warning } = await loadPreferences(owner);
  expect(values).toMatchObject({
    'personal.countdownEvents': days,
    'personal.timetable.showSunday': true,
    [COMMENTS]: [],
  });
  expect(warning).toBeNull();
  // Loading alone has sent the copy up; nothing was saved in between.
  expect(await held('personal.timetable.showSunday')).toBe(true);
  expect(await held('personal.countdownEvents')).toBeUndefined();
});

test('a list built on a stand-in never overwrites the one of the account', async () => {
  await save(COMMENTS, ['认真', '进步']);
  line = lost;
  const { values, warning } = await loadPreferences(owner);
  // The empty list is only the default, because the account could not be read.
  expect([values[COMMENTS], warning]).toEqual([[], NOT_LOADED]);

  line = () => undefined;
  // Saving now would replace the two comments of the account with one, so the save is refused
  // although the connection is back.
  await expect(savePreference(owner, COMMENTS, [...values[COMMENTS], '新评语'])).rejects.toThrow('请刷新页面后重试');
  expect(await held(COMMENTS)).toEqual(['认真', '进步']);
  await savePreference(owner, 'personal.weekStartDay', 'MONDAY'); // a switch has nothing to lose

  const fresh = (await loadPreferences(owner)).values[COMMENTS];
  await savePreference(owner, COMMENTS, [...fresh, '新评语']);
  expect(await held(COMMENTS)).toEqual(['认真', '进步', '新评语']);
});

test('a change is made to what the account holds by then, without a connection to what this browser knows', async () => {
  // The change is a function of the stored list, so it can be applied again to a newer one.
  const add = (comment: string) => changePreference(owner, COMMENTS, (stored) => [...stored, comment]);
  await loadPreferences(owner);
  // Changed after the page loaded: the result must contain this comment, which the page has not
  // seen.
  await save(COMMENTS, ['认真']);
  expect(await add('细心')).toEqual({ source: 'server', warning: null, value: ['认真', '细心'] });
  // Started together, yet neither may work from a list that lacks the other's comment.
  await Promise.all([add('友善'), add('勇敢')]);
  expect(await held(COMMENTS)).toEqual(['认真', '细心', '友善', '勇敢']);

  line = lost;
  expect(await add('守时')).toMatchObject({ source: 'local', warning: KEPT_HERE });
  line = () => undefined;
  // This change also carries up the comment that was added without a connection.
  await add('整洁');
  expect(await held(COMMENTS)).toEqual(['认真', '细心', '友善', '勇敢', '守时', '整洁']);
});

test('of two computers that add to a list at the same moment, both are heard', async () => {
  await loadPreferences(owner);
  const through = globalThis.fetch;
  const told = vi.spyOn(toasts, 'toastError');
  for (const [faster, added] of [
    [['细心'], '认真'],
    [['友善'], '勇敢'],
  ] as const) {
    // Slips a save from the other device in just before the page's first PUT of the round; the
    // count of calls keeps later ones free of it.
    const between = vi.fn(() => save(COMMENTS, faster));
    vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
      if (init?.method === 'PUT' && between.mock.calls.length === 0) await between();
      return through(path, init);
    });
    await changePreference(owner, COMMENTS, (stored) => [...stored, added]);
    // The other device replaced the whole list, so the comments of the round before are gone and
    // the page's comment follows the new ones.
    expect(await held(COMMENTS)).toEqual([...faster, added]);
  }
  expect(told).not.toHaveBeenCalled();
});

test('what is read alone neither travels at the start nor is overwritten unread', async () => {
  const snapshots = 'personal.seatingSnapshots';
  const stored = { 'b3f1c1de-0000-4000-8000-000000000001': [] };
  await save(snapshots, stored);
  // The empty record is the default, although the account holds a snapshot.
  expect((await loadPreferences(owner)).values[snapshots]).toEqual({});
  await expect(savePreference(owner, snapshots, {})).rejects.toThrow('请刷新页面后重试');
  // Named as the third argument, the key is read along with the others.
  expect((await loadPreferences(owner, undefined, snapshots)).values[snapshots]).toEqual(await held(snapshots));
});

test('what could not be sent is sent later, unless it was changed elsewhere meanwhile', async () => {
  await save(COMMENTS, ['认真']);
  await save('personal.weekStartDay', 'SUNDAY');
  await loadPreferences(owner);
  line = lost;
  // Two saves in a row without a connection: the second replaces the first and must not be taken
  // for a conflict with it.
  for (const comments of [
    ['认真', '细心'],
    ['认真', '细心', '友善'],
  ]) {
    expect(await savePreference(owner, COMMENTS, comments)).toEqual({ source: 'local', warning: KEPT_HERE });
  }
  expect(await loadPreferences(owner)).toMatchObject({
    source: 'local',
    values: { [COMMENTS]: ['认真', '细心', '友善'] },
  });

  line = () => undefined;
  expect((await loadPreferences(owner)).values[COMMENTS]).toEqual(['认真', '细心', '友善']);
  expect(await held(COMMENTS)).toEqual(['认真', '细心', '友善']);

  line = lost;
  await savePreference(owner, COMMENTS, ['细心']);
  // Opening the page again must not make it forget what the pending change was based on.
  await loadPreferences(owner); // the page is opened again, still without a line
  line = () => undefined;
  expect(await savePreference(owner, COMMENTS, ['细心', '友善'])).toEqual({ source: 'server', warning: null });

  // A 503 counts like a lost connection: the value stays in the browser to be sent later.
  line = () => refuse(503);
  await savePreference(owner, COMMENTS, ['来自这里']);
  await save(COMMENTS, ['来自别处']);
  line = () => undefined;
  const { values, warning } = await loadPreferences(owner);
  expect(values[COMMENTS]).toEqual(['来自别处']);
  expect(warning).toContain('其他设备');
  // The pending change was given up in the load before, so the teacher is told once.
  expect(await loadPreferences(owner)).toMatchObject({ warning: null, values: { [COMMENTS]: ['来自别处'] } });
});

test.each([
  { where: 'on the page that read it', isReadAgain: false },
  { where: 'on a page that could not read it again', isReadAgain: true },
])('a switch that could not be sent $where stays as it was set elsewhere since', async ({ isReadAgain }) => {
  const SWITCH = 'personal.timetable.showSunday';
  await savePreference(owner, SWITCH, false);
  line = lost;
  if (isReadAgain) await loadPreferences(owner);
  await savePreference(owner, SWITCH, true);
  // Elsewhere the switch goes to true and back to false, the value this page started from.
  // Comparing values alone would show no change, yet the later choice made elsewhere has to win.
  await save(SWITCH, true);
  await save(SWITCH, false);
  line = () => undefined;
  expect(await loadPreferences(owner)).toMatchObject({ warning: SUPERSEDED, values: { [SWITCH]: false } });
  expect(await held(SWITCH)).toBe(false);

  // Once the conflict is settled, a new change without a connection is sent as usual.
  line = lost;
  await savePreference(owner, SWITCH, true);
  line = () => undefined;
  expect((await loadPreferences(owner)).values[SWITCH]).toBe(true);
  expect(await held(SWITCH)).toBe(true);
});

test('what another tab has saved is no change made elsewhere', async () => {
  const SWITCH = 'personal.timetable.showSunday';
  await savePreference(owner, SWITCH, false);
  // A second import after the reset has module state of its own but shares the browser storage,
  // just like another tab.
  vi.resetModules();
  const otherTab = await import('./store.ts');
  await otherTab.savePreference(owner, SWITCH, true);
  line = lost;
  await savePreference(owner, SWITCH, false);
  line = () => undefined;
  expect(await otherTab.loadPreferences(owner)).toMatchObject({ warning: null, values: { [SWITCH]: false } });
  expect(await held(SWITCH)).toBe(false);
});

test('a save whose answer was lost on the way back is no conflict, nor is one after it that got lost whole', async () => {
  await loadPreferences(owner);
  const through = globalThis.fetch;
  // The service does store the value here; the page merely does not hear of it.
  const saveUnanswered = async (comments: string[]) => {
    vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
      await through(path, init);
      return lost();
    });
    await savePreference(owner, COMMENTS, comments);
    vi.stubGlobal('fetch', through);
  };
  await saveUnanswered(['认真']);
  expect(await loadPreferences(owner)).toMatchObject({ warning: null, values: { [COMMENTS]: ['认真'] } });

  // Now the account holds a value whose answer was lost, and a later one did not arrive at all.
  // The next load has to see its own earlier save in the account and send the later one.
  await saveUnanswered(['细心']);
  line = lost;
  await savePreference(owner, COMMENTS, ['细心', '友善']);
  line = () => undefined;
  expect(await loadPreferences(owner)).toMatchObject({ warning: null, values: { [COMMENTS]: ['细心', '友善'] } });
});

test('what is still under way when the page is left is sent by the next one', async () => {
  await save(COMMENTS, ['认真']);
  await loadPreferences(owner);
  // Does not settle, as when a page is closed in mid-request. The two calls below are therefore
  // not awaited.
  const unanswered = vi.fn(() => new Promise<Response>(() => {}));
  line = (method) => (method === 'PUT' ? unanswered() : undefined);
  void savePreference(owner, COMMENTS, ['认真', '细心']);
  void changePreference(owner, COMMENTS, (stored) => [...stored, '友善']);
  // Leaving before the request has gone out would be a different case.
  await vi.waitFor(() => expect(unanswered).toHaveBeenCalled());
  window.dispatchEvent(new Event('pagehide'));

  line = () => undefined;
  vi.resetModules();
  const { loadPreferences: loadOnNextPage } = await import('./store.ts');
  expect(await loadOnNextPage(owner)).toMatchObject({
    warning: null,
    values: { [COMMENTS]: ['认真', '细心', '友善'] },
  });
  // The second change was still waiting behind the first, and it must not be lost either.
  expect(await held(COMMENTS)).toEqual(['认真', '细心', '友善']);
});

test('of quick saves the last one stays, in the account and in the browser', async () => {
  // If the three requests ran side by side, they would arrive as second, third, first, and the
  // first value would stay. The result shows that they keep their order.
  const delays = [80, 0, 30];
  const through = globalThis.fetch;
  vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
    await new Promise((resolve) => setTimeout(resolve, delays.shift()));
    return through(path, init);
  });
  await Promise.all(['一', '二', '三'].map((comment) => savePreference(owner, COMMENTS, [comment])));
  expect(await held(COMMENTS)).toEqual(['三']);
  expect(localPreferenceSnapshot(owner).values[COMMENTS]).toEqual(['三']);
});

test('an answer that comes late does not bring back what another tab has changed since', async () => {
  await savePreference(owner, COMMENTS, ['第一']);
  // Replaces itself at the first PUT, so just that one is answered by hand.
  line = (method) => {
    if (method !== 'PUT') return undefined;
    line = () => undefined;
    return (async () => {
      // The value does reach the account and is then overtaken, before the page gets its answer.
      await save(COMMENTS, ['这一页']);
      await save(COMMENTS, ['另一页']);
      // The other tab shares this storage, so its value is already here when the late answer
      // comes.
      localStorage.setItem(`kelvo.preference.v1.${owner}.${COMMENTS}`, JSON.stringify(['另一页']));
      return Response.json({ ok: true, data: {} });
    })();
  };
  await savePreference(owner, COMMENTS, ['这一页']);
  expect(localPreferenceSnapshot(owner).values[COMMENTS]).toEqual(['另一页']);
  expect(changes.at(-1)?.value).toEqual(['另一页']);
});

test('what is saved while a load is under way is in its result', async () => {
  await save(COMMENTS, ['旧']);
  const through = globalThis.fetch;
  let deliver: (() => void) | undefined;
  vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
    const answer = await through(path, init);
    // The load is the request without a method. Its answer, with the old list, is held back until
    // the save is done.
    if (!init.method) await new Promise<void>((resolve) => (deliver = resolve));
    return answer;
  });
  const load = loadPreferences(owner);
  await vi.waitFor(() => expect(deliver).toBeDefined());
  await savePreference(owner, COMMENTS, ['新']);
  deliver?.();
  expect((await load).values[COMMENTS]).toEqual(['新']);
});

test('one copy that the service refuses leaves the others alone', async () => {
  await save('personal.weekStartDay', 'MONDAY');
  localStorage.setItem(`kelvo.preference.v1.${owner}.${COMMENTS}`, '["太长"]');
  let refusals = 0;
  line = (method) => {
    if (method !== 'PUT') return undefined;
    refusals += 1;
    return refuse(413);
  };
  // The refused copy stays in use and the warning is repeated, but the count below shows that the
  // second load does not send it again.
  for (const _ of ['today', 'tomorrow']) {
    const { values, source, warning } = await loadPreferences(owner);
    expect(source).toBe('server');
    expect(values).toMatchObject({ 'personal.weekStartDay': 'MONDAY', [COMMENTS]: ['太长'] });
    expect(warning).toContain('未能同步到账号');
  }
  expect(refusals).toBe(1);

  // A refusal during a save is an error for the caller, and the browser keeps the copy it had.
  await expect(savePreference(owner, COMMENTS, ['更长'])).rejects.toThrow('拒绝');
  expect(localPreferenceSnapshot(owner).values[COMMENTS]).toEqual(['太长']);
});

test('an answer that makes no sense costs only the keys concerned', async () => {
  // Items under short and full names, with wrong values, and one that is no item at all. For
  // weekStartDay both names are given, and the full one wins.
  const items = [
    { key: 'appearance', value: { mode: 'system' } },
    { key: 'weekStartDay', value: 'SUNDAY' },
    { key: 'personal.weekStartDay', value: 'MONDAY' },
    { key: 'classPositions', value: ['班长'] },
    { key: 'personal.loginSecurity', value: 3 },
    { key: COMMENTS, value: 'none' },
    { key: 'personal.countdownCard', value: { enabled: true } },
    null,
  ];
  line = async () => Response.json({ ok: true, data: { items } });
  // The warning names the keys in the order of the table, not of the answer. The countdown card is
  // ignored without a word, since it belongs to the browser.
  expect(await loadPreferences(owner)).toEqual({
    source: 'server',
    warning: `服务端偏好格式无效，已回落默认值：${COMMENTS}、personal.loginSecurity`,
    values: { ...preferenceDefaults, 'personal.appearance': { mode: 'system' }, 'personal.weekStartDay': 'MONDAY' },
  });
  // An answer without a list of items counts as a failed load, not as an account without
  // preferences.
  line = async () => Response.json({ ok: true, data: {} });
  expect(await loadPreferences(owner)).toMatchObject({ source: 'default', warning: NOT_LOADED });
});

test('an aborted load answers quietly with what the browser has', async () => {
  const controller = new AbortController();
  const load = loadPreferences('', controller.signal);
  // Aborted by the caller, so there is no warning, although the values are just defaults.
  controller.abort();
  expect(await load).toEqual({ values: preferenceDefaults, source: 'default', warning: null });
});

test('a guest sees the defaults, whatever this browser holds', async () => {
  localStorage.setItem('kelvo.preference.v1.guest.personal.weekStartDay', '"MONDAY"');
  setGuestPreview(true);
  expect(await loadPreferences(owner)).toEqual({ values: preferenceDefaults, source: 'local', warning: null });
  // Switched back because the flag would otherwise reach into the tests that follow.
  setGuestPreview(false);
});

test('a browser that can keep nothing says so, and the page still hears of the change', async () => {
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // With neither storage nor service, the value is kept nowhere, so the warning has to differ from
  // the usual one.
  line = lost;
  const { warning } = await savePreference(owner, 'personal.weekStartDay', 'MONDAY');
  expect(warning).toContain('无法保存');
  expect(changes).toHaveLength(1);
});

test("the address of a group's robot leaves the browser at sign-out once the account has it", async () => {
  const webhook = {
    url: 'https://open.feishu.test/hook/1',
    format: 'feishu' as const,
    attendanceResultEnabled: true,
    attendanceFields: ['date' as const],
    attendanceCustomText: '考勤',
    updatedAt: '2026-09-01T08:00:00Z',
  };
  // The address can lie under two names, and sign-out has to clear both.
  const entries = [`kelvo.preference.v1.${owner}.${WEBHOOK}`, `kelvo.notification-webhook.v1.${owner}`];
  const kept = () => entries.filter((name) => localStorage.getItem(name) !== null).length;

  // An address that is not accepted gives undefined, and nothing is written: the count below comes
  // from the second call.
  expect(saveLocalWebhookConfig(owner, { ...webhook, url: 'https://inside/hook' })).toBeUndefined();
  expect(saveLocalWebhookConfig(owner, webhook)).toMatchObject({ url: webhook.url });
  expect(kept()).toBe(1);
  line = lost;
  await savePreference(owner, WEBHOOK, webhook);
  line = () => undefined;
  await removeWebhookCopies([owner, null]);
  // The account does not have the webhook yet, so removing the copies now would lose it.
  expect(kept()).toBe(2);

  // This load sends the pending webhook up, after which both copies may go.
  await loadPreferences(owner);
  await removeWebhookCopies([owner, null]);
  expect(kept()).toBe(0);
  expect((await loadPreferences(owner)).values[WEBHOOK]).toEqual(webhook);
});
