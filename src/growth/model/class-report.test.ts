/*
 * Checks the figures of the class report against the week of 4 to 10 March 2024: its range, the
 * homework due, the submissions and the behaviors.
 */
import { expect, test } from 'vitest';
import type { CheckinTask, TaskSubmission } from '#grades/contract/checkin.ts';
import { noBehaviorStats } from '../contract/behavior-stats.ts';
import {
  behaviorReportRows,
  completionRate,
  homeworkTotals,
  isDueHomework,
  ledgerWindow,
  reportRange,
} from './class-report.ts';

const week = reportRange('WEEK', '2024-03-10');

test('a report covers whole weeks and months; the ledger sums only the present ones', () => {
  expect(week).toEqual({ startDate: '2024-03-04', endDate: '2024-03-10' });
  expect(reportRange('MONTH', '2024-02-15')).toEqual({ startDate: '2024-02-01', endDate: '2024-02-29' });
  expect(ledgerWindow('WEEK', week, '2024-03-04')).toBe('THIS_WEEK');
  // One day later a new week has begun, and the ledger has no sum for the former one.
  expect(ledgerWindow('WEEK', week, '2024-03-11')).toBeNull();
  expect(ledgerWindow('DAY', reportRange('DAY', '2024-03-10'), '2024-03-11')).toBeNull();
});

/**
 * A fixed moment inside the last day of the week, so that homework due that day can lie on either
 * side of it.
 */
const sundayEvening = new Date('2024-03-10T20:00:00+08:00');

// The third row is due within the week but later that evening, so the day alone doesn't decide.
test.each([
  ['2024-03-10T18:00:00+08:00', 'ASSIGNMENT', 'ENDED', true],
  ['2024-03-08T18:00:00+08:00', 'ASSIGNMENT', 'ARCHIVED', true],
  ['2024-03-10T23:59:00+08:00', 'ASSIGNMENT', 'PUBLISHED', false],
  ['2024-03-11T08:00:00+08:00', 'ASSIGNMENT', 'PUBLISHED', false],
  ['2024-03-05T08:00:00+08:00', 'TASK', 'PUBLISHED', false],
  ['2024-03-05T08:00:00+08:00', 'ASSIGNMENT', 'DRAFT', false],
] as const)('homework due at %s (%s, %s) is counted: %s', (dueAt, taskType, lifecycleStatus, isCounted) => {
  expect(isDueHomework({ dueAt, taskType, lifecycleStatus } as CheckinTask, week, sundayEvening)).toBe(isCounted);
});

test('what nobody has recorded is not taken as done', () => {
  const rows = (...states: (TaskSubmission['assignmentStatus'] | undefined)[]) =>
    states.map((assignmentStatus) => ({ assignmentStatus }) as TaskSubmission);
  // Of 5 submissions 2 + 1 + 1 have a known state; the one without a status is left as unrecorded.
  const totals = homeworkTotals([rows('COMPLETED', 'MISSING'), rows('COMPLETED', 'INCOMPLETE', undefined)]);
  expect(totals).toEqual({ tasks: 2, expected: 5, completed: 2, incomplete: 1, missing: 1, unrecorded: 1 });
  expect([completionRate(2, 3), completionRate(1, 2), completionRate(0, 0)]).toEqual(['66.7%', '50%', '—']);
});

test('behavior is counted for the present students, without lateness and what was taken out', () => {
  // Talking comes to 2: 2 - 1 for the first student and 1 for the second. The student who is gone
  // and the day after the week add nothing. Discipline would be 1 - 3, is held at 0 and gets no
  // row.
  const state = {
    ...noBehaviorStats,
    custom: [{ id: 'custom-1', name: '忘带课本' }],
    records: {
      '2024-03-04': { a: { talking: 2, 'attendance-late': 5, 'custom-1': 1 }, gone: { talking: 9 } },
      '2024-03-05': { b: { talking: 1, discipline: 1 } },
      '2024-03-11': { a: { talking: 9 } },
    },
    revoked: { '2024-03-06': { a: { talking: 1 }, b: { discipline: 3 } } },
  };
  expect(behaviorReportRows(state, ['a', 'b'], week)).toEqual([
    { id: 'talking', name: '讲话', count: 2, studentCount: 2 },
    { id: 'custom-1', name: '忘带课本', count: 1, studentCount: 1 },
  ]);
});
