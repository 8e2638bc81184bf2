/*
 * Checks how unanswered writes keep their keys and how a fresh reading of the class ends them.
 */
import { expect, test, vi } from 'vitest';
import type { ClassGrowth } from './read-class-growth.ts';
import { createUnansweredWrites } from './unanswered-writes.ts';

const growth = (...rewards: string[]) => ({ rewards: rewards.map((id) => ({ id })) }) as ClassGrowth;
/**
 * `made` returns all rewards, so any id that was absent at the first press proves the write done.
 */
const apply = (schemeId: string) => ({ content: { schemeId }, made: ({ rewards }: ClassGrowth) => rewards });

test('a write keeps its key until it is answered, whatever else is written meanwhile', () => {
  const writes = createUnansweredWrites();
  const key = writes.begin(apply('a'), growth('kite'), '');
  writes.begin(apply('b'), growth('kite'), '');
  expect(writes.begin(apply('a'), growth('kite'), '')).toBe(key);
  writes.end(apply('a'));
  expect(writes.begin(apply('a'), growth('kite'), '')).not.toBe(key);
});

test('what the class shows is done, and said once', () => {
  const writes = createUnansweredWrites();
  const close = vi.fn();
  writes.begin(apply('a'), growth('kite'), '已应用');
  // The second press adds `whenFound` but keeps the first one's text: '已应用' is said, not ''.
  writes.begin({ ...apply('a'), whenFound: close }, growth('kite'), '');
  // 'kite' was known at the first press and proves nothing; 'book' below does.
  expect(writes.findDone(growth('kite'))).toEqual([]);
  expect(writes.isWaiting(apply('a'))).toBe(true);
  expect(writes.findDone(growth('kite', 'book'))).toEqual(['已应用']);
  expect(writes.findDone(growth('kite', 'book'))).toEqual([]);
  expect(close).toHaveBeenCalledOnce();
});
