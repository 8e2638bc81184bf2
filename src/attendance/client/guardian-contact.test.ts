/*
 * Checks that a policy from the service is taken only when its value fits the schema, and that a
 * guest is served without a single request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setGuestPreview } from '#core/guest/guest-preview.ts';
import { openTab } from '#core/testing.ts';
import { fetchGuardianPolicy, reviewGuardianClaim } from './guardian-contact.ts';

vi.mock('#core/toasts.tsx', () => ({ toastError: vi.fn() }));

afterEach(() => {
  // Guest mode is switched off here so that this happens even when the test that set it fails.
  setGuestPreview(false);
  vi.unstubAllGlobals();
});

const HOURS = 'guardian.invite.defaultExpiresInHours';
const SCOPES = 'guardian.visibleScopes';

// Hours are whole numbers from 1 to 720, and text is not converted. Scopes may not be empty,
// repeated or unknown.
test.each([
  [HOURS, [1, 720], [0, 721, 72.5, '72']],
  [SCOPES, [['growth']], [[], ['growth', 'grades', 'attendance', 'growth'], ['phone']]],
] as const)('%s is taken only as it should be', async (key, good, bad) => {
  const tab = openTab();
  const read = async (value: unknown) => {
    // Awaited only after the tab has answered; awaiting it here would wait for an answer that
    // nobody has given yet.
    const policy = fetchGuardianPolicy(key);
    (await tab.request(`/api/kelvo/v1/daily-work/policies/${key}`)).succeed({ value });
    return policy;
  };
  for (const value of good) expect(await read(value)).toEqual(value);
  for (const value of bad) await expect(read(value)).rejects.toThrow('策略格式无效');
});

test('a guest reads the usual choices and changes nothing', async () => {
  const tab = openTab();
  setGuestPreview(true);
  expect(await fetchGuardianPolicy(HOURS)).toBe(72);
  const refused = reviewGuardianClaim('c', { expectedVersion: 1, decision: 'REJECT', studentId: null, reason: '无' });
  await expect(refused).rejects.toThrow('本地演示数据为只读');
  // The refused write asks for a login, and neither call has sent anything.
  expect([tab.events, tab.sent]).toEqual([['kelvo:guest-login-required'], []]);
});
