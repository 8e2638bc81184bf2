/*
 * Pins down the summary line and the review flag of a directory sync run. The cases start from one
 * base run that needs no review, so a flag can be traced to the status, the conflicts or the
 * confirmation that the case sets.
 */
import { expect, test } from 'vitest';
import type { DirectorySyncRun } from '../contract/sign-on.ts';
import { directorySyncRunNeedsReview, directorySyncRunSummary } from './school-admin-model.ts';

/**
 * `change` is spread shallowly and would replace the whole summary, so the conflict count has its
 * own parameter.
 */
const run = (change: Partial<DirectorySyncRun>, conflicts = 0): DirectorySyncRun => ({
  id: 'r',
  sourceId: 's',
  trigger: 'MANUAL',
  status: 'PREVIEW_READY',
  summary: { created: 3, updated: 1, inactivated: 0, conflicts, departments: 4, members: 40 },
  confirmationRequired: false,
  createdAt: '2026-09-01T08:00:00Z',
  version: 1,
  ...change,
});

test('a run says what it changes, and whether somebody has to look', () => {
  expect(directorySyncRunSummary(run({}, 2))).toBe('新增 3 · 更新 1 · 停用 0 · 冲突 2');
  expect(directorySyncRunNeedsReview(run({}))).toBe(false);
  // An applied run isn't flagged for its status; the one conflict does it.
  expect(directorySyncRunNeedsReview(run({ status: 'APPLIED' }, 1))).toBe(true);
  expect(directorySyncRunNeedsReview(run({ status: 'FAILED' }))).toBe(true);
  expect(directorySyncRunNeedsReview(run({ confirmationRequired: true }))).toBe(true);
});
