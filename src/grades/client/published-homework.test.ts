/*
 * Checks which calls count a published homework and which return false. The cases run in order and
 * share one memory inside the module, so an earlier call decides what a later one returns.
 */
import { expect, test } from 'vitest';
import type { CheckinTask } from '../contract/checkin.ts';
import { trackHomeworkPublished } from './published-homework.ts';

const task = (id: string, change: Partial<CheckinTask> = {}) =>
  ({ id, version: 1, taskType: 'ASSIGNMENT', lifecycleStatus: 'PUBLISHED', ...change }) as CheckinTask;

test('homework counts once for each time that it is published', () => {
  expect(trackHomeworkPublished(task('a'), 'create')).toBe(true);
  expect(trackHomeworkPublished(task('a'), 'publish')).toBe(false);
  expect(trackHomeworkPublished(task('a', { version: 3 }), 'publish')).toBe(true);
  expect(trackHomeworkPublished(task('b'), 'end')).toBe(false);
  expect(trackHomeworkPublished(task('b', { taskType: 'TASK' }), 'create')).toBe(false);
  expect(trackHomeworkPublished(task('b', { lifecycleStatus: 'DRAFT' }), 'create')).toBe(false);
  // With a:1 and a:3 these make 502 keys; the limit of 500 pushes both out, so a:1 counts again.
  for (let made = 0; made < 500; made += 1) trackHomeworkPublished(task(`${made}`), 'create');
  expect(trackHomeworkPublished(task('a'), 'create')).toBe(true); // the oldest are forgotten
});
