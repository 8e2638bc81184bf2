/*
 * Checks that tasks read earlier change their status as the clock passes their starts.
 */
import { expect, test } from 'vitest';
import type { CheckinTask } from '../contract/checkin.ts';
import { latestStart, startedBy } from './task-labels.ts';

const task = (status: CheckinTask['status'], startsAt: string) => ({ status, startsAt }) as CheckinTask;

test('in a tab left open, homework begins when its time comes', () => {
  const tasks = [
    task('NOT_STARTED', '2026-09-01T17:00:00+08:00'),
    task('NOT_STARTED', '2026-09-02T17:00:00+08:00'),
    task('DRAFT', '2026-09-01T17:00:00+08:00'),
  ];
  const statusesAt = (time: string) => {
    const start = latestStart(tasks, new Date(time));
    return tasks.map((one) => startedBy(one, start).status);
  };
  // One second before the first start nothing changes. The next morning the first task runs, the
  // second still waits, and the draft stays a draft although its start has passed.
  expect(statusesAt('2026-09-01T16:59:59+08:00')).toEqual(['NOT_STARTED', 'NOT_STARTED', 'DRAFT']);
  expect(statusesAt('2026-09-02T07:40:00+08:00')).toEqual(['IN_PROGRESS', 'NOT_STARTED', 'DRAFT']);
});
