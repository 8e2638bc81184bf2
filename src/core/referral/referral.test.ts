/*
 * Follows an invitation code from the page's address through storage to the claim, and an
 * attribution record to its sending, with the tab's requests answered by hand. The tests turn on
 * what is left afterwards: a settled answer forgets the code or record, a failure that decides
 * nothing keeps it for later. The last test checks how an invitation profile is read when parts of
 * it do not fit.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { registerRouteStatusResolver } from '#core/request/transport.ts';
import { openTab } from '#core/testing.ts';
import { sendAcquisitionAttribution } from './attribution.ts';
import { captureReferralCode, claimStoredReferral } from './referral-code.ts';
import { parseInviteProfile } from './referrals.ts';

/**
 * `vi.mock` is moved above the imports, so the object it hands out has to be made by `vi.hoisted`
 * to exist by then.
 */
const toasts = vi.hoisted(() => ({ toastError: vi.fn() }));
vi.mock('#core/toasts.tsx', () => toasts);

const KEY = 'kelvo.invite.referralCode';
let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => {
  toasts.toastError.mockReset();
  // One test below switches the mode to PLACEHOLDER; left so, `claimStoredReferral` would return
  // before it sends anything.
  registerRouteStatusResolver(() => 'LIVE');
  vi.unstubAllGlobals();
});

// Codes are trimmed, put in capitals and must have 6 to 16 letters or digits: `ab12c` has five,
// `ab-12cd` a hyphen. An empty `ref` gives way to `referralCode`, otherwise `ref` wins.
test.each([
  ['?ref=%20ab12cd%20', 'AB12CD'],
  ['?ref=&referralCode=abcdef', 'ABCDEF'],
  ['?ref=first1&referralCode=second', 'FIRST1'],
  ['?ref=ab12c', null],
  ['?ref=ab-12cd', null],
  ['', null],
])('the address %s carries the code %s', (search, code) => {
  tab.window.localStorage.setItem(KEY, 'EARLIER');
  expect(captureReferralCode(search)).toBe(code);
  // An address without a valid code leaves the stored one alone.
  expect(tab.window.localStorage.getItem(KEY)).toBe(code ?? 'EARLIER');
});

test.each([
  { answer: { claimed: false, status: 'SELF' }, bound: false, kept: false },
  { answer: { claimed: true }, bound: true, kept: false },
  { status: 404, bound: false, kept: false, shown: '没有' },
  { status: 500, bound: false, kept: true, shown: '没有' },
])('a claim answered with $status $answer', async ({ answer, status, bound, kept, shown }) => {
  tab.window.localStorage.setItem(KEY, 'ABC123');
  const claim = claimStoredReferral();
  const request = await tab.request('/api/kelvo/v1/invite/claim');
  if (status) request.refuse(status, 'X', '没有');
  else request.succeed(answer);
  // Marking fails here on purpose: the claim itself went through, so the code is forgotten all the
  // same.
  if (bound) (await tab.request('/api/kelvo/v1/invite/bound')).refuse(500, 'X', '');
  await claim;
  expect([tab.sent.length, tab.window.localStorage.getItem(KEY)]).toEqual([0, kept ? 'ABC123' : null]);
  // For SELF no toast was raised, so the first argument is undefined, as is `shown`. After a
  // successful claim this is not checked, since the refused marking may raise a toast of its own.
  if (!bound) expect(toasts.toastError.mock.calls.flat()[0]).toBe(shown);
});

test('a page that may not write keeps the code for later, without a word', async () => {
  tab.window.localStorage.setItem(KEY, 'ABC123');
  registerRouteStatusResolver(() => 'PLACEHOLDER');
  await claimStoredReferral();
  expect([tab.sent.length, toasts.toastError.mock.calls, tab.window.localStorage.getItem(KEY)]).toEqual([
    0,
    [],
    'ABC123',
  ]);
});

test.each([
  [200, true],
  [400, true],
  [403, true],
  [401, false],
  [500, false],
])('an attribution answered with %i is forgotten: %s', async (status, isForgotten) => {
  const clear = vi.fn();
  Object.assign(tab.window, {
    KelvoChannelAttribution: { capture: vi.fn(), getPending: () => ({ channel: 'x' }), clear },
  });
  const sending = sendAcquisitionAttribution();
  const request = await tab.request('/api/kelvo/v1/telemetry/acquisition-attribution');
  expect(request.body).toBe('{"channel":"x"}');
  request.answer({}, { status });
  await sending;
  expect(clear.mock.calls.length > 0).toBe(isForgotten);
});

// The entry with status ODD is dropped and the other kept, its two missing dates filled with null.
// `rewards` goes as a whole because `grantedDays` is no number, and the unknown `secret` is
// stripped.
test('an invitation profile keeps what fits', () => {
  const item = {
    id: '1',
    status: 'BOUND',
    createdAt: '2026-01-01',
    referee: { displayName: '李老师' },
    reward: { days: 7, status: 'PENDING' },
  };
  const counts = { total: 2, bound: 1, paid: 0 };
  const profile = parseInviteProfile({
    code: 'ABC123',
    secret: 1,
    referrals: { ...counts, items: [{ ...item, status: 'ODD' }, item] },
    rewards: { grantedDays: 'many' },
  });
  expect(profile).toEqual({
    code: 'ABC123',
    referrals: { ...counts, items: [{ ...item, boundAt: null, firstPaidAt: null }] },
  });
  // `items` that is no list becomes undefined, which `toEqual` treats as absent. Without `paid`,
  // the whole profile is null.
  expect(parseInviteProfile({ code: 'ABC123', referrals: { ...counts, items: 'none' } })?.referrals).toEqual(counts);
  expect(parseInviteProfile({ code: 'ABC123', referrals: { total: 2, bound: 1 } })).toBeNull();
});
