/*
 * Checks which addresses name a user, and how saved filters fare with the limit, odd entries and
 * broken JSON. No browser is needed: a map behind a stubbed `localStorage` stands in for it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { savedFilters, saveFilter } from './saved-filters.ts';
import { userIdIn } from './user-id-in.ts';

// 9007199254740993 is 2^53 + 1, which a number can't hold: it would round to the id of another
// user.
test.each([
  ['42', 42],
  ['042', null],
  ['0', null],
  ['-1', null],
  ['9007199254740993', null],
  ['', null],
])('the address names %s as user %s', (text, userId) => {
  expect(userIdIn(new URLSearchParams({ userId: text }))).toBe(userId);
});

const KEY = 'kelvo-platform-user-saved-filters';
const filter = { query: '林', plan: 'ALL', activation: 'ALL', segment: 'INACTIVE_7D' };

beforeEach(() => {
  // A new map for each test, so none sees what another has saved.
  const stored = new Map<string, string>();
  vi.stubGlobal('window', {
    localStorage: {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, text: string) => stored.set(key, text),
    },
    dispatchEvent: () => true,
  });
});

test('an eleventh saved filter pushes out the oldest', () => {
  for (let made = 1; made <= 11; made += 1) expect(saveFilter(`筛选${made}`, filter)).toBe(true);
  expect(savedFilters.read().map(({ name }) => name)).toEqual([11, 10, 9, 8, 7, 6, 5, 4, 3, 2].map((n) => `筛选${n}`));
  expect(savedFilters.read()[0]).toMatchObject(filter);
});

test('what is no saved filter is passed over, and an unknown stage restricts nothing', () => {
  // The plan GOLD comes back unchanged, as only the stage is compared with the known keys.
  const whole = { ...filter, id: '1', name: '旧的', activation: 'gone', plan: 'GOLD' };
  window.localStorage.setItem(KEY, JSON.stringify([null, { id: '2' }, whole]));
  expect(savedFilters.read()).toEqual([{ ...whole, activation: 'ALL' }]);
  window.localStorage.setItem(KEY, '{broken');
  expect(savedFilters.read()).toEqual([]);
});
