/*
 * Covers which buttons a project offers, the order of the list and the check of a new project's
 * form. Expected texts are the Chinese labels and messages themselves, so rewording one of them
 * means changing it here too.
 */
import { expect, test } from 'vitest';
import type { TaskCollection, TaskCollectionDetail } from '../contract/task-collections.ts';
import { newestFirst, readCollectionDraft, transitionsOf } from './task-collections.ts';

/**
 * The cast lets a case name just the fields that transitionsOf reads.
 */
const detail = (change: Partial<TaskCollectionDetail>) =>
  ({ status: 'ACTIVE', phase: 'NOTICE', allowedActions: [], ...change }) as TaskCollectionDetail;

// The same TRANSITION action yields a different button for ACTIVE and for CLOSING.
test.each([
  [detail({ status: 'ACTIVE', allowedActions: ['TRANSITION', 'ARCHIVE'] }), ['进入结项', '归档']],
  [detail({ status: 'CLOSING', allowedActions: ['TRANSITION'] }), ['完成结项']],
  [detail({ status: 'DRAFT', allowedActions: ['SUBMIT_REVIEW'] }), ['提交审核']],
  [detail({ status: 'ARCHIVED', allowedActions: ['RESTORE'] }), ['恢复']],
])('%o can be moved', (collection, labels) => {
  expect(transitionsOf(collection).map(({ label }) => label)).toEqual(labels);
});

test('the newest stands first, what has no time last', () => {
  const at = (id: string, updatedAt: string) => ({ id, updatedAt }) as TaskCollection;
  // An empty string compares lower than any timestamp, which puts it last in a descending order.
  const sorted = newestFirst([at('none', ''), at('old', '2026-09-01T08:00:00Z'), at('new', '2026-10-01T08:00:00Z')]);
  expect(sorted.map(({ id }) => id)).toEqual(['new', 'old', 'none']);
});

test('a title of two characters is enough, a description has an end', () => {
  const draft = { kind: 'PROJECT', title: ' 植物 ', category: ' ', description: '' } as const;
  expect(readCollectionDraft(draft)).toEqual({
    collection: { kind: 'PROJECT', title: '植物', category: null, description: null },
  });
  expect(readCollectionDraft({ ...draft, title: ' 植 ' })).toEqual({ error: '项目名称至少 2 个字。' });
  // 2001 characters are one more than the message allows.
  expect(readCollectionDraft({ ...draft, description: '字'.repeat(2001) })).toEqual({
    error: '项目描述超出 2000 字限制。',
  });
});
