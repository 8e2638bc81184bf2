/*
 * Drives the functions of `desktop.ts` against a fake wrapper and checks what the wrapper was
 * told, in what order, and what it was spared. The state behind those functions lives in a module
 * and outlasts a test, so the setup makes a new tab and wrapper and then installs the listeners,
 * and the teardown removes them, which resets that state. In the reconnect tests the test also
 * plays the server: it answers the requests one after the other and then waits for the event that
 * ends the run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import type { DesktopIdentity, DesktopResult, DesktopScope } from './bridge.ts';
import {
  desktopScopeToken,
  installDesktopShellListeners,
  lockDesktopOfflineData,
  lockDesktopScope,
  rememberDesktopNames,
  signOutDesktop,
  syncDesktopIdentity,
  updateDesktopWorkspaceClasses,
  writeDesktopCache,
} from './desktop.ts';

vi.mock('#core/toasts.tsx', () => ({ toastError: vi.fn() }));

const refusal = (code: string): DesktopResult<never> => ({ ok: false, error: { code, message: `refused: ${code}` } });

/** Stands in for the desktop wrapper: remembers what it was told, and refuses when told to. */
function startWrapper() {
  // Identities, locks and logouts in the order of arrival. Cache writes go to `written`, and reads
  // leave no trace.
  const calls: string[] = [];
  const written: { scope: DesktopScope; kind: string; payload: unknown }[] = [];
  const wrapper = {
    identity: null as DesktopIdentity | null,
    refuseIdentity: null as string | null,
    refuseLockOf: null as string | null,
    entries: [] as object[],
    calls,
    written,
    bridge: {
      version: 1,
      cache: {
        write: async (entry: (typeof written)[number]) => {
          written.push(entry);
          return { ok: true };
        },
        lock: async ({ workspaceId, classId }: DesktopScope) => {
          const name = `${workspaceId}/${classId ?? '*'}`;
          calls.push(`lock ${name}`);
          return wrapper.refuseLockOf === name ? refusal('X') : { ok: true };
        },
        list: async ({ workspaceId }: DesktopScope) => ({
          ok: true,
          value: wrapper.entries.filter(
            (entry) => (entry as { scope: DesktopScope }).scope.workspaceId === workspaceId,
          ),
        }),
      } as Record<string, unknown>,
      network: { getState: async () => ({ ok: true }), onChange: () => () => {} },
      window: { reconnect: async () => ({ ok: true }), showOffline: async () => ({ ok: true }) },
      session: {
        // A refused identity is noted but not stored. The text is JSON of the class lists, so the
        // order of the workspaces in it counts in comparisons.
        setIdentity: async (identity: DesktopIdentity) => {
          calls.push(`identity ${JSON.stringify(identity.classIdsByWorkspace)}`);
          if (wrapper.refuseIdentity) return refusal(wrapper.refuseIdentity);
          wrapper.identity = identity;
          return { ok: true };
        },
        getIdentity: async () => ({ ok: true, value: wrapper.identity }),
        logout: async () => {
          calls.push('logout');
          wrapper.identity = null;
          return { ok: true };
        },
      },
    },
  };
  vi.stubGlobal('kelvoDesktop', wrapper.bridge);
  return wrapper;
}

let tab: ReturnType<typeof openTab>;
let wrapper: ReturnType<typeof startWrapper>;
let removeListeners: () => void;
const failures: string[] = [];

beforeEach(async () => {
  tab = openTab();
  vi.stubGlobal('document', { documentElement: { dataset: {} } });
  failures.length = 0;
  tab.window.addEventListener('kelvo:desktop-auth-revocation-failed', (event) =>
    failures.push((event as CustomEvent).detail.message),
  );
  wrapper = startWrapper();
  // Needs the wrapper in place, else it would do nothing. Awaiting it also loads
  // `offline-data.ts`, and from then on the calls in the tests take effect synchronously up to
  // their first await, on which the tests about stale tokens rely.
  removeListeners = await installDesktopShellListeners();
});
afterEach(() => {
  // Before the globals go: the removal still needs the stubbed `window`.
  removeListeners();
  vi.unstubAllGlobals();
});

/**
 * `me` is in use with two classes. `school` is named without a class list, so its list comes from
 * what the wrapper has stored, or is left out.
 */
const request = { accountId: 'zhou', workspaceIds: ['me', 'school'], workspaceId: 'me', classIds: ['1', '2'] };

test.each([
  ['another version', { version: 2 }],
  ['no offline view', { window: { reconnect: async () => ({ ok: true }) } }],
])('a bridge with %s is none: everything succeeds and nothing happens', async (_case, change) => {
  vi.stubGlobal('kelvoDesktop', { ...wrapper.bridge, ...change });
  expect([await lockDesktopOfflineData(), await syncDesktopIdentity(request), await signOutDesktop()]).toEqual([
    true,
    { ok: true },
    true,
  ]);
  expect([wrapper.calls, desktopScopeToken()]).toEqual([[], null]);
});

test('an identity is sent once; lists that the wrapper knows stay', async () => {
  wrapper.identity = { accountId: 'zhou', workspaceIds: ['school'], classIdsByWorkspace: { school: ['7'] } };
  await syncDesktopIdentity(request);
  await syncDesktopIdentity({ ...request });
  // The second request equals what the first one left in the state, so it adds no call. The list
  // of `school` was not in the request; it comes from the stored identity of the same account.
  expect(wrapper.calls).toEqual(['identity {"me":["1","2"],"school":["7"]}']);
  await syncDesktopIdentity({ ...request, force: true });
  expect(wrapper.calls).toHaveLength(2);
  // Another account takes nothing over from the stored identity, so `school` has no list.
  await syncDesktopIdentity({ ...request, accountId: 'li' });
  expect(wrapper.calls.at(-1)).toBe('identity {"me":["1","2"]}');
});

test('records read under an earlier identity are not kept', async () => {
  await syncDesktopIdentity(request);
  rememberDesktopNames('zhou', [{ id: 'me', name: ' 周老师 ' }], 'me', [{ id: '1', name: '高一（1）班' }]);
  const early = desktopScopeToken('1');
  writeDesktopCache('roster', { students: [] }, early);
  // The roster write above is still waiting in the queue here. This call raises the generation
  // before it returns, so that write finds its token stale when its turn comes, as do the two
  // calls below.
  const switching = syncDesktopIdentity({ ...request, workspaceId: 'school', classIds: ['7'] });
  expect(desktopScopeToken()).toBeNull();
  writeDesktopCache('seating', {}, early);
  lockDesktopScope(early);
  await switching;
  expect([wrapper.written, wrapper.calls.filter((call) => call.startsWith('lock'))]).toEqual([[], []]);

  await syncDesktopIdentity(request);
  rememberDesktopNames('zhou', [{ id: 'me', name: ' 周老师 ' }], 'me', [{ id: '1', name: '高一（1）班' }]);
  writeDesktopCache('roster', { students: [] }, desktopScopeToken('1'));
  await vi.waitFor(() => expect(wrapper.written).toHaveLength(1));
  expect(wrapper.written[0]?.payload).toEqual({ students: [], workspaceName: '周老师', className: '高一（1）班' });

  // Queued, but signing out resets the state before the step can run, so the count stays at 1.
  writeDesktopCache('seating', {}, desktopScopeToken('1'));
  await signOutDesktop();
  expect([wrapper.written.length, wrapper.calls.at(-1)]).toEqual([1, 'logout']);
});

test('a visitor without a session finds everything locked, or is not let in', async () => {
  wrapper.identity = {
    accountId: 'zhou',
    workspaceIds: ['me', 'school'],
    classIdsByWorkspace: { me: ['1', '2'], school: [] },
  };
  expect(await lockDesktopOfflineData()).toBe(true);
  expect(wrapper.calls).toEqual(['lock me/*', 'lock me/1', 'lock me/2', 'lock school/*']);
  wrapper.refuseLockOf = 'me/2';
  expect([await lockDesktopOfflineData(), failures]).toEqual([false, ['本地离线资料暂未锁定，请联网后重试。']]);
  // `me/2` would still be refused, but without a lock operation it is not asked for, and that
  // counts as success.
  delete wrapper.bridge.cache.lock;
  expect(await lockDesktopOfflineData()).toBe(true);
});

test('a changed class list reaches the wrapper, unless another account came in between', async () => {
  await syncDesktopIdentity(request);
  await updateDesktopWorkspaceClasses('me', ['1', '2']);
  await updateDesktopWorkspaceClasses('me', ['1', '3']);
  expect(wrapper.identity?.classIdsByWorkspace.me).toEqual(['1', '3']);
  const late = updateDesktopWorkspaceClasses('me', ['9']);
  // Started before the queued update has run: it clears the scope, by which the update sees that
  // it is outdated, and class 9 is not sent.
  const next = syncDesktopIdentity({ ...request, accountId: 'li' });
  await Promise.all([late, next]);
  expect(wrapper.identity).toMatchObject({ accountId: 'li', classIdsByWorkspace: { me: ['1', '2'] } });
});

const entry = (kind: string, workspaceId: string, classId: string | null) => ({
  key: `${kind}-${workspaceId}-${classId}`,
  kind,
  scope: { accountId: 'zhou', workspaceId, classId },
  capturedAt: '',
  expiresAt: '',
  state: 'ready',
});

const reconnect = () => tab.window.dispatchEvent(new Event('kelvo:desktop-reconnect'));
const happened = (name: string) =>
  vi.waitFor(() => expect(tab.events).toContain(name), { timeout: 10_000, interval: 5 });

async function answerAccountsAndClasses(classes: Record<string, { id: string; name: string }[]>) {
  (await tab.request('/api/me')).answer({ ok: true, user: { id: 7, publicId: 'zhou' } });
  const accounts = Object.keys(classes).map((id) => ({ id, name: id }));
  (await tab.request('/api/kelvo/v1/roster/accounts')).succeed({ accounts });
  for (const _ of accounts) {
    // Which account a read belongs to is told by its header, so the reads may come in any order.
    const read = await tab.request('/api/kelvo/v1/roster/classes');
    read.succeed(classes[read.headers.get('X-Kelvo-Account-Context') ?? '']);
  }
}

test('a reconnect locks what the user has lost and refreshes the rest', async () => {
  await syncDesktopIdentity({ ...request, classIdsByWorkspace: { school: ['7'] } });
  // Of these, class 1 and the timetable of `me` survive the answers below; class 2 does not, so
  // its seating counts as failed.
  wrapper.entries = [entry('roster', 'me', '1'), entry('seating', 'me', '2'), entry('personal-timetable', 'me', null)];
  let detail: unknown;
  tab.window.addEventListener('kelvo:desktop-revalidated', (event) => {
    detail = (event as CustomEvent).detail;
  });
  reconnect();
  await answerAccountsAndClasses({ me: [{ id: '1', name: '高一（1）班' }] });
  (await tab.request('/api/kelvo/v1/roster/classes/1/students')).succeed([
    { id: 's', full_name: '陈思远' },
    { id: 'x' },
  ]);
  (await tab.request('/api/kelvo/v1/personal/timetable')).succeed({ version: 2, entries: [] });
  await happened('kelvo:desktop-revalidated');
  // The identity held `me` with 1 and 2 and `school` with 7; the answers leave `me` with 1. The
  // difference is locked, and `school` goes as a whole and by class.
  expect(wrapper.calls.filter((call) => call.startsWith('lock'))).toEqual([
    'lock me/2',
    'lock school/*',
    'lock school/7',
  ]);
  expect(wrapper.identity).toMatchObject({ workspaceIds: ['me'], classIdsByWorkspace: { me: ['1'] } });
  expect(detail).toMatchObject({ refreshedKinds: ['roster', 'personal-timetable'], failedKinds: ['seating'] });
  // The row without a name is dropped: `toMatchObject` wants arrays of the same length.
  expect(wrapper.written[0]?.payload).toMatchObject({
    className: '高一（1）班',
    students: [{ fullName: '陈思远', studentNo: null }],
  });
});

test('an unreachable service changes nothing, a revoked session locks all', async () => {
  await syncDesktopIdentity(request);
  reconnect();
  (await tab.request('/api/me')).answer({ ok: false }, { status: 503 });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([wrapper.calls.length, tab.sent.length, desktopScopeToken()?.scope.workspaceId]).toEqual([1, 0, 'me']);

  reconnect();
  (await tab.request('/api/me')).answer({ ok: false }, { status: 401 });
  await happened('kelvo:desktop-auth-revoked');
  // `slice(1)` skips the identity sent at the start. `school` has no class list in it, so it gets
  // a single lock.
  expect([wrapper.calls.slice(1), desktopScopeToken()]).toEqual([
    ['lock me/*', 'lock me/1', 'lock me/2', 'lock school/*'],
    null,
  ]);
});

test('an identity refused for now is offered again after a reconnect', async () => {
  // One of the codes after which the identity is kept as pending; the failure is announced all the
  // same.
  wrapper.refuseIdentity = 'CACHE_UNAVAILABLE';
  expect(await syncDesktopIdentity(request)).toMatchObject({ ok: false, code: 'CACHE_UNAVAILABLE' });
  expect([desktopScopeToken(), failures]).toEqual([null, ['refused: CACHE_UNAVAILABLE']]);
  wrapper.refuseIdentity = null;
  reconnect();
  await answerAccountsAndClasses({ me: [{ id: '1', name: '高一（1）班' }], school: [] });
  await happened('kelvo:desktop-revalidated');
  expect(desktopScopeToken()?.scope.workspaceId).toBe('me');
});

test('a refused read during the refresh locks that class and counts as failed', async () => {
  await syncDesktopIdentity(request);
  wrapper.entries = [entry('seating', 'me', '1')];
  let failedKinds: unknown;
  tab.window.addEventListener('kelvo:desktop-revalidated', (event) => {
    failedKinds = (event as CustomEvent).detail.failedKinds;
  });
  reconnect();
  const classes = [
    { id: '1', name: '一班' },
    { id: '2', name: '二班' },
  ];
  await answerAccountsAndClasses({ me: classes, school: [] });
  (await tab.request('/api/kelvo/v1/roster/classes/1/seating-plan')).succeed({ version: 1 });
  // Seating takes the plan and the students; the refusal of one read is enough to fail it, though
  // the plan was answered.
  (await tab.request('/api/kelvo/v1/roster/classes/1/students')).refuse(403, 'FORBIDDEN');
  await happened('kelvo:desktop-revalidated');
  expect([failedKinds, wrapper.calls.at(-1)]).toEqual([['seating'], 'lock me/1']);
});
