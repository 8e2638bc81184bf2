/*
 * Checks the `Idempotency-Key` that each daily work write carries, read from the requests the fake
 * tab has caught. The bodies are equal on purpose: a key stands for the call, not its content.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { dailyWorkWrite } from './daily-work.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
});
afterEach(() => vi.unstubAllGlobals());

test('two writes have two keys, a repeated one keeps its own', async () => {
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 });
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 });
  void dailyWorkWrite('POST', 'growth-rules', { a: 1 }, 'kept-key');
  const keys = tab.sent.map(({ headers }) => headers.get('Idempotency-Key'));
  expect(new Set(keys).size).toBe(3);
  expect(keys[2]).toBe('kept-key');
});
