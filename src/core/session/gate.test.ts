/*
 * Plays the service for the session gate and checks which screen and which selection come out. A
 * test opens a tab at an address, starts a pass and answers the gate's requests; one that never
 * comes leaves the test waiting until it fails. The outcome is read from the gate's snapshot, the
 * stored request context, the tab's storage and `location.replace`. Tab and gate are shared
 * variables that `open` replaces together; the desktop wrapper and the toasts are mocks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { isGuestPreview, setGuestPreview } from '#core/guest/guest-preview.ts';
import { claimContextOwner, readRequestContext, storeSelectedContext } from '#core/request/request-context.ts';
import { openTab } from '#core/testing.ts';
import { SessionGateModel } from './gate.ts';
import { pageKindOf } from './page-kind.ts';

/**
 * Vitest lifts `vi.mock` above the imports, so what its factories return has to come from
 * `vi.hoisted` to exist by then. The wide return type of `syncDesktopIdentity` lets a test answer
 * with a failure that carries a code and a message.
 */
const desktop = vi.hoisted(() => ({
  lockDesktopOfflineData: vi.fn(async () => true),
  rememberDesktopNames: vi.fn(),
  signOutDesktop: vi.fn(async () => true),
  syncDesktopIdentity: vi.fn(async (): Promise<object> => ({ ok: true })),
}));
vi.mock('#core/desktop/desktop.ts', () => desktop);
const toasts = vi.hoisted(() => ({ toastError: vi.fn(), keepToast: vi.fn() }));
vi.mock('#core/toasts.tsx', () => toasts);

const ACCOUNTS = '/api/kelvo/v1/roster/accounts';
const CLASSES = '/api/kelvo/v1/roster/classes';
const SCHOOL = '/api/kelvo/v2/school-foundation/context';

const user = { id: 7, publicId: 'user-7', email: 'zhou@example.com', defaultSubject: '语文' };
const personal = {
  id: 'me',
  kind: 'PERSONAL',
  name: '周老师',
  displayName: '周老师',
  avatarUrl: null,
  timeZone: 'Asia/Shanghai',
  roles: [],
  organization: null,
};
const role = (id: string) => ({
  id,
  role: 'TEACHER',
  organizationId: 'org-1',
  scopeType: 'ORGANIZATION',
  scopeId: 'org-1',
  source: 'ROLE_BINDING',
});
const school = {
  ...personal,
  id: 'school',
  kind: 'ORGANIZATION',
  organization: { id: 'org-1', name: '青山中学' },
  roles: [role('first'), role('second')],
};
const classOne = { id: 'class-1', name: '高一（1）班' };

let tab: ReturnType<typeof openTab>;
let gate: SessionGateModel;

/**
 * The cookie is stubbed because the gate reads `document.cookie` for the account chosen last. The
 * gate is built anew, so no pass counter or snapshot carries over from the tab before.
 */
function open(address: string) {
  tab = openTab(address);
  vi.stubGlobal('document', { cookie: '' });
  gate = new SessionGateModel();
}
const start = () => void gate.bootstrap(pageKindOf(tab.location));
const kind = () => gate.getSnapshot().state.kind;
/**
 * Polls, since the state follows its last answer only some promise steps later. The limit is ten
 * seconds, where vitest would give up after one.
 */
const settled = (expected: string) => vi.waitFor(() => expect(kind()).toBe(expected), { timeout: 10_000, interval: 5 });

async function answerMe(body: object = { ok: true, user }, init?: ResponseInit) {
  (await tab.request('/api/me')).answer(body, init);
}
async function answerAccounts(...accounts: object[]) {
  (await tab.request(ACCOUNTS)).succeed({ contractVersion: '1.0.0', accounts });
}
async function answerSchool(defaultRoleContextId: string | null) {
  (await tab.request(SCHOOL)).succeed({
    organization: school.organization,
    roleContexts: [role('first'), role('second'), role('foreign')],
    defaultRoleContextId,
  });
}

beforeEach(() => {
  clearClassListCache();
  open('/workbench/');
});
// Puts back what a test changed outside the gate: a `mockResolvedValue` holds until it is
// replaced, and the calls of `toastError` are counted exactly.
afterEach(() => {
  setGuestPreview(false);
  toasts.toastError.mockClear();
  desktop.lockDesktopOfflineData.mockResolvedValue(true);
  desktop.syncDesktopIdentity.mockResolvedValue({ ok: true });
  vi.unstubAllGlobals();
});

test('a teacher gets account, classes and selection before the first page asks', async () => {
  start();
  await answerMe();
  await answerAccounts(personal);
  (await tab.request(CLASSES)).succeed([classOne]);
  await settled('ready');
  expect(gate.getSnapshot().state).toMatchObject({
    session: { id: 7, publicCode: null },
    initialClassesAccountId: 'me',
    initialClasses: [{ id: 'class-1' }],
  });
  expect(tab.window.sessionStorage.getItem('kelvo.selected-class-context')).toBe('class-1');
  expect(tab.window.localStorage.getItem('kelvo.teacher-subjects.v1.user-7')).toBe('["语文"]');
});

// In the cookie, the account stands before the first dot and classes after it. In
// `me.gone.class-2` the class `gone` is not in the list, so it is passed over for `class-2`. A
// class in the address goes before the cookie. The last row guards the name match: 'user-70'
// begins like 'user-7' but is somebody else.
test.each([
  { what: 'nothing', cookie: '', shown: 'class-1' },
  { what: 'a class', cookie: 'kelvo-account-user-7=.class-2', shown: 'class-2' },
  { what: 'a class that is gone after another', cookie: 'kelvo-account-user-7=me.gone.class-2', shown: 'class-2' },
  {
    what: 'a class, but the address names one',
    cookie: 'kelvo-account-user-7=.class-2',
    named: 'class-3',
    shown: 'class-3',
  },
  { what: 'an account alone', cookie: 'kelvo-account-user-7=me', shown: 'class-1' },
  { what: 'what somebody else chose', cookie: 'kelvo-account-user-70=.class-2', shown: 'class-1' },
])('a new window after $what begins in $shown', async ({ cookie, named, shown }) => {
  open(`/workbench/${named ? `?classId=${named}` : ''}`);
  vi.stubGlobal('document', { cookie: `theme=dark; ${cookie}` });
  start();
  await answerMe();
  await answerAccounts(personal);
  (await tab.request(CLASSES)).succeed(['class-1', 'class-2', 'class-3'].map((id) => ({ id, name: id })));
  await settled('ready');
  expect(tab.window.sessionStorage.getItem('kelvo.selected-class-context')).toBe(shown);
});

// The stored role wins while the account still has it, then the school's default if the account
// lists that role, then the first role. So 'gone' with 'foreign' ends at 'first', since the
// account has neither.
test.each([
  { stored: 'second', byDefault: 'first', chosen: 'second' },
  { stored: 'gone', byDefault: 'second', chosen: 'second' },
  { stored: 'gone', byDefault: 'foreign', chosen: 'first' },
  { stored: 'gone', byDefault: null, chosen: 'first' },
])('in a school, role $stored with default $byDefault becomes $chosen', async ({ stored, byDefault, chosen }) => {
  claimContextOwner('user-7');
  storeSelectedContext({ accountId: 'school', roleContextId: stored, classContextId: null });
  start();
  await answerMe();
  await answerAccounts(personal, school);
  await answerSchool(byDefault);
  const read = await tab.request(CLASSES);
  expect(read.headers.get('X-Kelvo-Role-Context')).toBe(chosen);
  read.succeed([classOne]);
  await settled('ready');
  expect(readRequestContext()).toMatchObject({ accountId: 'school', roleContextId: chosen });
});

// Three passes are left hanging, each at a different wait: the first at the session, the second at
// the accounts, the third at the classes. The fourth is the one that counts, and the others get
// their answers while it still waits.
test('a pass that was overtaken never writes, wherever it waits', async () => {
  start();
  const oldMe = await tab.request('/api/me');
  (await tab.request(ACCOUNTS)).succeed({ contractVersion: '1.0.0', accounts: [personal] });
  start();
  await answerMe();
  const oldAccounts = await tab.request(ACCOUNTS);
  start();
  await answerMe();
  await answerAccounts(personal);
  const oldClasses = await tab.request(CLASSES);
  start();
  const newestMe = await tab.request('/api/me');

  oldMe.answer({ ok: false }, { status: 503 });
  oldAccounts.refuse(500, 'X', '旧的');
  oldClasses.refuse(500, 'X', '旧的');
  // Gives the late answers time to run through; without the pause the checks would hold even if an
  // old pass were about to write.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(kind()).toBe('loading');
  expect(readRequestContext().accountId).toBeNull();

  newestMe.answer({ ok: true, user });
  await answerAccounts(personal);
  (await tab.request(CLASSES)).succeed([classOne]);
  await settled('ready');
});

test.each([
  { address: '/workbench/class/roster', code: 'UNAUTHENTICATED', state: 'ready' },
  { address: '/workbench/class/roster', code: 'SESSION_INVALID', state: 'ready' },
  { address: '/workbench/class/roster?invitation=abc', code: 'SESSION_INVALID', state: 'invitation' },
  { address: '/workbench/tools/display/authorize/', code: 'UNAUTHENTICATED', state: 'displayAuthorizationLogin' },
])('a visitor ($code) on $address sees $state', async ({ address, code, state }) => {
  open(address);
  start();
  await answerMe({ ok: false, error: { code } }, { status: 401 });
  await settled(state);
  expect(isGuestPreview()).toBe(state === 'ready');
});

test('no guest sees the workbench while offline data of the last user is open', async () => {
  desktop.lockDesktopOfflineData.mockResolvedValue(false);
  start();
  await answerMe({ ok: false }, { status: 401 });
  await settled('unavailable');
  expect(isGuestPreview()).toBe(false);
});

test('single sign-on asks nothing, an operator page asks only who it is', async () => {
  open('/workbench/sso/qingshan-1');
  start();
  await settled('ready');
  expect(tab.sent).toEqual([]);

  // An operator page gets the session but no accounts, and the request context is not claimed,
  // hence the null `sessionKey`. The empty `sent` shows that the account list was not asked for
  // beside `/api/me`, as it is for a teacher.
  open('/workbench/admin');
  start();
  await answerMe();
  await settled('ready');
  expect(gate.getSnapshot().state).toMatchObject({ session: { id: 7 }, availableAccounts: [] });
  expect([tab.sent, readRequestContext().sessionKey]).toEqual([[], null]);
});

// None of these answers says that nobody is signed in, so the gate must not fall back to the guest
// preview. An id that is text, like '7', does not pass as a user.
test.each([
  {
    what: 'the service is down',
    reply: () => answerMe({ ok: false }, { status: 502 }),
    message: '暂时无法验证登录状态',
  },
  {
    what: 'it cannot be reached',
    reply: async () => (await tab.request('/api/me')).breakOff(),
    message: '暂时无法连接 Kelvo 服务',
  },
  {
    what: 'a user has no whole id',
    reply: () => answerMe({ ok: true, user: { id: '7' } }),
    message: '暂时无法验证登录状态',
  },
])('$what: $message', async ({ reply, message }) => {
  start();
  await reply();
  await settled('unavailable');
  expect(gate.getSnapshot().state).toMatchObject({ message });
});

// No account is stored or remembered, so the gate begins with the personal one and looks for the
// linked class there, then in the school. `class-2` turns up in the second list; `class-9` is in
// neither, so the first account stays and one toast says so.
test.each([
  { linked: 'class-2', account: 'school', isForeign: false },
  { linked: 'class-9', account: 'me', isForeign: true },
])('a new tab with a link to $linked opens in the account $account', async ({ linked, account, isForeign }) => {
  open(`/workbench/class/roster?classId=${linked}`);
  start();
  await answerMe();
  await answerAccounts(personal, school);
  (await tab.request(CLASSES)).succeed([classOne]);
  await answerSchool('first');
  (await tab.request(CLASSES)).succeed([{ id: 'class-2', name: '高一（2）班' }]);
  await settled('ready');
  expect(gate.getSnapshot().state).toMatchObject({ initialClassesAccountId: account });
  expect(toasts.toastError).toHaveBeenCalledTimes(isForeign ? 1 : 0);
});

// The cookie gives the account to begin with, not the final one: with `class-1` in the link the
// school is read first, its list holds only `class-2`, and the search goes on to the personal
// account. A remembered id that is not in the list, like 'lost', is passed over without a
// question, unlike one selected in this tab.
test.each([
  { chosen: 'school', link: '', account: 'school' },
  { chosen: 'school', link: '?classId=class-1', account: 'me' },
  { chosen: 'lost', link: '', account: 'me' },
])('after $chosen was chosen here, a new window with "$link" opens in $account', async ({ chosen, link, account }) => {
  open(`/workbench/class/roster${link}`);
  vi.stubGlobal('document', { cookie: `kelvo-account-user-8=me; kelvo-account-user-7=${chosen}` });
  start();
  await answerMe();
  await answerAccounts(personal, school);
  if (chosen === 'school') {
    await answerSchool('first');
    (await tab.request(CLASSES)).succeed([{ id: 'class-2', name: '高一（2）班' }]);
  }
  if (account === 'me') (await tab.request(CLASSES)).succeed([classOne]);
  await settled('ready');
  expect(gate.getSnapshot().state).toMatchObject({ initialClassesAccountId: account });
});

test('a teacher without classes goes to onboarding and the workbench never shows', async () => {
  start();
  await answerMe();
  await answerAccounts(personal);
  (await tab.request(CLASSES)).succeed([]);
  await vi.waitFor(() => expect(tab.location.replace).toHaveBeenCalledWith('/workbench/onboarding/'));
  // The pass ends without a state, so the gate stays at 'loading' while the page leaves. The
  // account is stored all the same.
  expect([kind(), readRequestContext().accountId]).toEqual(['loading', 'me']);
});

/**
 * Leaves the gate where an account has to be chosen: 'lost' is selected in this tab, but the
 * service lists only 'me' and 'school'. No classes have been read by then, so the next class
 * request comes from what the test does.
 */
async function loseAccount() {
  claimContextOwner('user-7');
  storeSelectedContext({ accountId: 'lost', roleContextId: null, classContextId: null });
  start();
  await answerMe();
  await answerAccounts(personal, school);
  await settled('accountManagement');
}

test('a lost account is never dropped silently: the teacher chooses', async () => {
  await loseAccount();
  void gate.switchToAccount('me');
  gate.restartForUnavailableAccount(); // ignored while an account is being read
  const refused = await tab.request(CLASSES);
  expect(gate.getSnapshot().busy).toBe(true);
  refused.refuse(500, 'X', '稍后再试');
  await vi.waitFor(() => expect(gate.getSnapshot()).toMatchObject({ busy: false, errorLine: '稍后再试' }));

  void gate.switchToAccount('me');
  (await tab.request(CLASSES)).succeed([classOne]);
  await vi.waitFor(() => expect(tab.location.replace).toHaveBeenCalledWith('/workbench/'));
  expect(readRequestContext().accountId).toBe('me');
  expect(gate.getSnapshot().busy).toBe(true);
});

test('a check that starts during an account switch ends it', async () => {
  await loseAccount();
  void gate.switchToAccount('me');
  const switching = await tab.request(CLASSES);
  // The restart shows 'loading' and frees `busy` before it first waits, so the check below needs
  // no polling. The classes answered here belong to an outdated switch and must not move the page.
  gate.restart();
  switching.succeed([classOne]);
  expect(gate.getSnapshot()).toMatchObject({ busy: false, state: { kind: 'loading' } });
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(tab.location.replace).not.toHaveBeenCalled();
});

test('a soft failure of the desktop wrapper warns, a hard one stops; a clean refresh ends the warning', async () => {
  // Goes through a whole sign-in with the wrapper failing under the given code. 'FAILED' stops
  // before the selection is stored, so the second run starts like the first.
  const enter = async (code: string) => {
    desktop.syncDesktopIdentity.mockResolvedValue({ ok: false, code, message: '身份未同步' });
    clearClassListCache();
    start();
    await answerMe();
    await answerAccounts(personal);
    (await tab.request(CLASSES)).succeed([classOne]);
  };
  await enter('FAILED');
  await settled('unavailable');
  await enter('CACHE_UNAVAILABLE');
  await settled('ready');
  const warning = () => (gate.getSnapshot().state as { desktopWarning?: string }).desktopWarning;
  gate.acceptDesktopRevalidation(new CustomEvent('x', { detail: { failedKinds: ['roster'] } }));
  expect(warning()).toBeTruthy();
  gate.acceptDesktopRevalidation(new CustomEvent('x', { detail: { failedKinds: [] } }));
  expect(warning()).toBeUndefined();
});

test('signing out keeps the screen and says why when the service refuses', async () => {
  await loseAccount();
  void gate.signOutAndRestart();
  // The refusal hits the first step of signing out, so the selection is still there and the button
  // works again.
  (await tab.request('/api/logout')).refuse(500, 'X', '');
  await vi.waitFor(() =>
    expect(gate.getSnapshot()).toMatchObject({ busy: false, errorLine: '切换账号失败，请稍后重试' }),
  );
  expect(readRequestContext().accountId).toBe('lost');

  void gate.signOutAndRestart();
  (await tab.request('/api/logout')).answer({ ok: true });
  await vi.waitFor(() => expect(tab.location.replace).toHaveBeenCalledWith('/workbench/'));
  expect(readRequestContext()).toMatchObject({ accountId: null, sessionKey: null });
});

test('an invitation code is claimed once the selection stands', async () => {
  tab.window.localStorage.setItem('kelvo.invite.referralCode', 'ABC123');
  start();
  await answerMe();
  await answerAccounts(personal);
  (await tab.request(CLASSES)).succeed([classOne]);
  const claim = await tab.request('/api/kelvo/v1/invite/claim');
  // The claim is made under the selected account, so it may go out only once the selection is
  // stored. The screen is 'ready' by then and does not wait for the answer.
  expect([kind(), claim.headers.get('X-Kelvo-Account-Context')]).toEqual(['ready', 'me']);
  claim.succeed({ claimed: true });
  (await tab.request('/api/kelvo/v1/invite/bound')).succeed(null);
  await vi.waitFor(() => expect(tab.window.localStorage.getItem('kelvo.invite.referralCode')).toBeNull());
});
