/*
 * Pins how `nameWithCode` lists classes and clubs, with rows for a class renamed since its first
 * year and a club whose code no longer ends with its name.
 */
import { expect, test } from 'vitest';
import { normalizeClassRecord } from '#core/classes/workspace-classes.ts';
import { nameWithCode } from './PageClassSelect.tsx';

test.each([
  ['初二3班', '2026-初二3班', 'CLASS', '初二3班 · 2026'],
  ['初二3班', '2026-初一3班', 'CLASS', '初二3班 · 2026'], // renamed since
  ['初二3班', '', 'CLASS', '初二3班'],
  ['合唱团', '2026-合唱团', 'CLUB', '合唱团 · 2026'],
  ['童声合唱团', '2026-合唱团', 'CLUB', '童声合唱团 · 2026-合唱团'],
])('%s with the code %j , a %s, is listed as %s', (name, code, type, listed) => {
  // A record that cannot be normalized fails the test, since no row expects an absent value.
  const record = normalizeClassRecord({ id: 'a', name, code, type });
  expect(record && nameWithCode(record)).toBe(listed);
});
