/*
 * Checks the store of a teacher's notes from both ends: what `read` lets through from damaged
 * storage, and in which order notes come after saving and for one day.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { entriesOfDay, observationStore, withEntry } from './observation-log.ts';

afterEach(() => vi.unstubAllGlobals());

const KEY = 'kelvo.class-observation-log.v1.teacher.class';
const entry = (id: string, fields = {}) => ({ id, date: '2026-09-01', title: '', content: '课间', ...fields });

// In the third case only `a` counts: `b` loses its content in JSON, `null` is no record and the
// title of `c` is a number.
test.each([
  ['{}', 0],
  ['oops', 0],
  [JSON.stringify([entry('a'), { ...entry('b'), content: undefined }, null, { ...entry('c'), title: 3 }]), 1],
])('of what is stored as %s, %i notes can be read', (stored, count) => {
  openTab().window.localStorage.setItem(KEY, stored);
  expect(observationStore('teacher', 'class').read()).toHaveLength(count);
});

test('a saved note comes to the front, and the day shows the latest on top', () => {
  const old = [entry('a', { updatedAt: '2026-09-01T01:00:00.000Z' }), entry('b'), entry('c', { date: '2026-09-02' })];
  const saved = withEntry(old, entry('b', { updatedAt: '2026-09-01T02:00:00.000Z' }));
  expect(saved.map(({ id }) => id)).toEqual(['b', 'a', 'c']);
  // `undated` has no `updatedAt`, which sorts as an empty string and so comes last.
  expect(entriesOfDay([...saved, entry('undated')], '2026-09-01').map(({ id }) => id)).toEqual(['b', 'a', 'undated']);
});
