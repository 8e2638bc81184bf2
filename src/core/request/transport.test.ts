/*
 * Drives apiFetch, and the data client built on it, against a tab whose requests wait in tab.sent
 * until the test answers, refuses or breaks them off. A test can therefore change the selection
 * between question and answer, which is how stale answers and bodies are provoked. Before every
 * test user-1 owns the tab and works in the account 'school'. Toasts are replaced by a mock, and
 * events are read from tab.events.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { registerGuestAnswerer, setGuestPreview } from '#core/guest/guest-preview.ts';
import { openTab } from '#core/testing.ts';
import { askSilently, createDataClient } from './data-client.ts';
import { AccountContextChangedError, KelvoApiError, PreviewWriteBlockedError } from './errors.ts';
import { claimContextOwner, setSelectedClassId, storeSelectedContext } from './request-context.ts';
import { apiFetch, type DataMode, registerRouteStatusResolver } from './transport.ts';

/**
 * vi.mock is moved above the imports, so the object it hands out has to be made by vi.hoisted to
 * exist by then.
 */
const toasts = vi.hoisted(() => ({ toastError: vi.fn() }));
vi.mock('#core/toasts.tsx', () => toasts);

const school = { accountId: 'school', roleContextId: 'teacher', classContextId: null };
let tab: ReturnType<typeof openTab>;

beforeEach(() => {
  toasts.toastError.mockReset();
  tab = openTab();
  claimContextOwner('user-1');
  storeSelectedContext(school);
});
afterEach(() => {
  setGuestPreview(false);
  // Resolver and base path are module variables that outlive a test; leaving out the second
  // argument sets the base back to '/'.
  registerRouteStatusResolver(() => 'LIVE');
  vi.unstubAllGlobals();
});

/**
 * `own` tells whether an ordinary request still gets its answer, `candidate` the same for a
 * request that probes an account. The probe compares the session key alone, so a new role or
 * account leaves it valid.
 */
const changes = [
  { change: 'the class', apply: () => setSelectedClassId('class-2'), own: true, candidate: true },
  {
    change: 'the role',
    apply: () => storeSelectedContext({ ...school, roleContextId: 'x' }),
    own: false,
    candidate: true,
  },
  {
    change: 'the account',
    apply: () => storeSelectedContext({ ...school, accountId: 'x' }),
    own: false,
    candidate: true,
  },
  { change: 'the session', apply: () => claimContextOwner('user-1'), own: false, candidate: false },
];

test.each(changes)('an answer on its way while $change changes', async ({ apply, own, candidate }) => {
  // Both run as far as their fetch without waiting, so the snapshots are taken before apply() and
  // tab.sent is already filled for the loop.
  const requests = [apiFetch('/api/a'), apiFetch('/api/a', {}, { accountContextCandidate: true })];
  const settled = Promise.allSettled(requests);
  apply();
  for (const request of tab.sent) request.succeed(1);
  const delivered = (await settled).map((result) => result.status === 'fulfilled');
  expect(delivered).toEqual([own, candidate]);
});

test.each(changes)('a body, and that of a copy, read while $change changes', async ({ apply, own }) => {
  const pending = apiFetch('/api/a');
  (await tab.request('/api/a')).succeed('old');
  const response = await pending;
  // The copy is made first, since a body whose reading has begun can't be cloned. Both reads start
  // before the change, and the guard checks the selection once the body is there.
  const bodies = Promise.allSettled([response.clone().json(), response.json()]);
  apply();
  for (const body of await bodies) {
    if (own) expect(body).toMatchObject({ value: { data: 'old' } });
    else expect(body).toMatchObject({ reason: expect.any(AccountContextChangedError) });
  }
});

test('an answer behaves as the platform’s own in all else', async () => {
  const pending = apiFetch('/api/a');
  (await tab.request('/api/a')).answer({}, { status: 201, headers: { ETag: '"7"' } });
  const response = await pending;
  expect([response.ok, response.status, response.headers.get('etag'), response.bodyUsed]).toEqual([
    true,
    201,
    '"7"',
    false,
  ]);
  // The guard is a Proxy without a trap for the prototype, so instanceof sees that of the real
  // response.
  expect(response).toBeInstanceOf(Response);
});

test('headers the caller gave stay, empty ones too; a request id must be a real one', async () => {
  const good = 'req_0b8e1f7c-5d53-4a0c-9e62-d2c1b0a9f8e7';
  // Differs from the good one in the version digit, 1a0c for 4a0c, and is replaced because the
  // pattern demands a 4.
  const versionOne = 'req_0b8e1f7c-5d53-1a0c-9e62-d2c1b0a9f8e7';
  // An empty role counts as given, so 'teacher' doesn't fill it; the account is missing and gets
  // 'school'.
  void apiFetch('/api/a', { headers: { 'x-request-id': good, 'x-kelvo-role-context': '' } });
  void apiFetch('/api/b', { headers: { 'x-request-id': versionOne } });
  const [a, b] = tab.sent.map((request) => request.headers);
  expect([a?.get('X-Request-Id'), a?.get('X-Kelvo-Role-Context'), a?.get('X-Kelvo-Account-Context')]).toEqual([
    good,
    '',
    'school',
  ]);
  expect(b?.get('X-Request-Id')).toMatch(/^req_[0-9a-f-]{36}$/);
  expect(b?.get('X-Request-Id')).not.toBe(versionOne);
  expect(b?.get('X-Kelvo-Role-Context')).toBe('teacher');
});

test('the gate hears of an unavailable account only while it is the selected one', async () => {
  const heard = () => tab.events.filter((event) => event === 'kelvo:account-unavailable').length;
  const ask = async (init: RequestInit, candidate = false) => {
    const pending = apiFetch('/api/a', init, { accountContextCandidate: candidate });
    (await tab.request('/api/a')).refuse(403, 'ACCOUNT_UNAVAILABLE');
    return (await pending).json();
  };
  // Neither of these two starts announceRefusal: the first names an account other than 'school',
  // the second is a probe.
  await ask({ headers: { 'X-Kelvo-Account-Context': 'another' } });
  await ask({}, true);
  expect(heard()).toBe(0);
  expect(await ask({})).toMatchObject({ error: { code: 'ACCOUNT_UNAVAILABLE' } });
  // apiFetch doesn't wait for the event, which follows once a clone of the body has been read.
  await vi.waitFor(() => expect(heard()).toBe(1));
});

test.each<{ page: string; method: string; mode: DataMode | null }>([
  { page: '/workbench', method: 'POST', mode: null },
  { page: '/workbench/soon', method: 'post', mode: 'PLACEHOLDER' },
  { page: '/workbench/soon', method: 'HEAD', mode: null },
  { page: '/workbench/tour', method: 'DELETE', mode: 'PREVIEW' },
])('$method on $page', async ({ page, method, mode }) => {
  // The base 'workbench//' becomes '/workbench', so '/workbench/tour' is looked up as '/tour' and
  // gives PREVIEW, while '/soon' is not in the table and falls to PLACEHOLDER.
  registerRouteStatusResolver(
    (path) => (({ '/': 'LIVE', '/tour': 'PREVIEW' }) as const)[path] ?? 'PLACEHOLDER',
    'workbench//',
  );
  tab.location.pathname = page;
  const pending = apiFetch('/api/a', { method });
  if (mode === null) return (await tab.request('/api/a')).succeed(1);
  await expect(pending).rejects.toMatchObject({ method: method.toUpperCase(), path: '/api/a', dataMode: mode });
  expect(tab.sent).toEqual([]);
});

test('a guest reads locally and is asked to sign in before a write', async () => {
  setGuestPreview(true);
  const refusal = await apiFetch('/api/a');
  expect([refusal.status, await refusal.json()]).toMatchObject([403, { error: { code: 'GUEST_READ_UNAVAILABLE' } }]);
  registerGuestAnswerer((path) => Response.json({ path }));
  expect(await (await apiFetch('/api/a?x=1')).json()).toEqual({ path: '/api/a?x=1' });

  await expect(apiFetch('/api/a', { method: 'delete' })).rejects.toBeInstanceOf(PreviewWriteBlockedError);
  expect(tab.events.filter((event) => event === 'kelvo:guest-login-required')).toHaveLength(1);
  expect(tab.sent).toEqual([]);
});

test('the data client gives the data, or shows the failure once and throws it', async () => {
  const client = createDataClient('服务暂时不可用');
  const ask = async (answer: (request: Awaited<ReturnType<typeof tab.request>>) => void) => {
    const result = client('/api/a').catch((error: unknown) => error);
    answer(await tab.request('/api/a'));
    return result;
  };
  expect(await ask((request) => request.succeed([1]))).toEqual([1]);
  expect(await ask((request) => request.answer({ ok: true }))).toBeUndefined();
  expect(toasts.toastError).not.toHaveBeenCalled();

  const odd = await ask((request) => request.answer('not an envelope'));
  expect(odd).toBeInstanceOf(KelvoApiError);
  expect(odd).toMatchObject({ status: 200, message: '服务暂时不可用' });
  await ask((request) => request.refuse(409, 'VERSION_CONFLICT', '内容已被他人修改'));
  await ask((request) => request.breakOff());
  // One toast for each failure, in order: the client's own text, the message of the service, the
  // one for a lost connection. The two successes added none.
  expect(toasts.toastError.mock.calls.flat()).toEqual(['服务暂时不可用', '内容已被他人修改', '网络异常，请检查连接']);
});

test('what a page asks by itself fails in silence', async () => {
  const pending = createDataClient('失败')('/api/a', { signal: askSilently(new AbortController().signal) });
  (await tab.request('/api/a')).breakOff();
  // The failure still reaches the caller; askSilently merely keeps the toast away.
  await expect(pending).rejects.toBeInstanceOf(TypeError);
  expect(toasts.toastError).not.toHaveBeenCalled();
});

test('an abort is thrown on and shown to nobody', async () => {
  const controller = new AbortController();
  const pending = createDataClient('失败')('/api/a', { signal: controller.signal });
  // Waits until the request is out, so that the abort meets it on its way.
  await tab.request('/api/a');
  controller.abort();
  await expect(pending).rejects.toMatchObject({ name: 'AbortError' });
  expect(toasts.toastError).not.toHaveBeenCalled();
});
