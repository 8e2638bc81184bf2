/*
 * Checks that a key stays with its body until the body changes or `forget` is called, after which
 * a fresh one is made.
 */
import { expect, test } from 'vitest';
import { createIdempotencyKeeper } from './idempotency-key.ts';

test('a write tried again keeps its key; another body or a new write has its own', () => {
  const keeper = createIdempotencyKeeper('courseware-');
  const key = keeper.keyFor('{"a":1}');
  expect(key).toMatch(/^courseware-[0-9a-f-]{36}$/);
  expect(keeper.keyFor('{"a":1}')).toBe(key);
  expect(keeper.keyFor('{"a":2}')).not.toBe(key);
  keeper.forget();
  expect(keeper.keyFor('{"a":2}')).not.toBe(key);
});
