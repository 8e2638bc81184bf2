/*
 * Checks the follow-up queue against a fixed day: bucket and due label, sorting, search and the
 * texts of events. Each test builds its items from one open, undated follow-up and changes only
 * the fields that matter.
 */
import { expect, test } from 'vitest';
import type { StudentFollowup } from '../contract/followups.ts';
import {
  compareFollowups,
  eventText,
  eventTime,
  eventTitle,
  followupBucket,
  followupDueLabel,
  matchesFollowupQuery,
} from './followups.ts';

const TODAY = '2026-09-10';
const student = { studentId: 's1', fullName: '李希文', studentNo: '20240301' };

const build = (fields: Partial<StudentFollowup> = {}): StudentFollowup => ({
  ...student,
  id: 'f1',
  status: 'IN_PROGRESS',
  description: '课后补交作业',
  tag: null,
  dueDate: null,
  remindOnDue: false,
  sharedWithClass: false,
  canEdit: true,
  version: 1,
  studentIds: ['s1'],
  students: [student],
  createdAt: '2026-09-01T00:00:00Z',
  updatedAt: '2026-09-01T00:00:00Z',
  closedAt: null,
  ...fields,
});

// The last two cases share a due date ten days past. Only the open one is overdue; the done one
// shows the plain date.
test.each([
  [{ dueDate: null }, 'future', '未设置下次日期'],
  [{ dueDate: TODAY }, 'today', '今天'],
  [{ dueDate: '2026-09-11' }, 'future', '明天'],
  [{ dueDate: '2026-09-15' }, 'future', '5 天后'],
  [{ dueDate: '2026-09-09' }, 'overdue', '已逾期 1 天'],
  [{ dueDate: '2026-08-31' }, 'overdue', '已逾期 10 天'],
  [{ dueDate: '2026-08-31', status: 'DONE' }, 'closed', '2026.08.31'],
] as const)('%j stands under %s as %s', (fields, bucket, label) => {
  expect(followupBucket(build(fields), TODAY)).toBe(bucket);
  expect(followupDueLabel(build(fields), TODAY)).toBe(label);
});

/**
 * Joins the ids in sorted order, so that one string shows the whole sequence.
 */
const inOrder = (items: Partial<StudentFollowup>[]) =>
  items
    .map(build)
    .sort(compareFollowups)
    .map(({ id }) => id)
    .join(' ');

test('the queue begins with what has waited longest, and ends with what has no date', () => {
  const open = [
    { id: 'undated' },
    { id: 'later', dueDate: '2026-09-20' },
    { id: 'today-old', dueDate: TODAY },
    { id: 'today-new', dueDate: TODAY, updatedAt: '2026-09-05T00:00:00Z' },
    { id: 'overdue', dueDate: '2026-09-01' },
  ];
  // Both items of today share a due date, so the later `updatedAt` decides: 5 September stands
  // before the 1 September that `build` fills in.
  expect(inOrder(open)).toBe('overdue today-new today-old later undated');
  const done = [
    { id: 'first', closedAt: '2026-09-03T00:00:00Z', dueDate: '2026-09-01' },
    { id: 'unclosed', updatedAt: '2026-09-04T00:00:00Z' },
    { id: 'last', closedAt: '2026-09-05T00:00:00Z' },
  ].map((item) => ({ ...item, status: 'DONE' as const }));
  // Due dates play no part among done items. The one without `closedAt` is placed by its
  // `updatedAt`, 4 September, between the closings of the 5th and the 3rd.
  expect(inOrder(done)).toBe('last unclosed first');
});

test('a search finds every student concerned, and the words', () => {
  const item = build({ students: [student, { studentId: 's2', fullName: '孙逸', studentNo: '20240311' }] });
  // The first query has a leading space and capitals, the second is found only in the second
  // student's number, and the empty one matches everything.
  for (const query of [' LXW', '0311', '孙逸', '补交', '']) expect(matchesFollowupQuery(item, query)).toBe(true);
  expect(matchesFollowupQuery(item, '陈')).toBe(false);
});

test('an event of a kind still unknown shows as it is', () => {
  const event = { id: '1', eventType: 'MERGED', createdAt: '2026-09-01T07:30:00+08:00', actorDisplayName: '林晓雨' };
  // The time is cut from the text as written, so the offset +08:00 shifts nothing.
  expect([eventTitle(event), eventText(event), eventTime(event)]).toEqual(['MERGED', undefined, '2026-09-01 07:30']);
  expect(eventText({ ...event, payload: { reason: '又没交', note: '谈过' } })).toBe('谈过');
});
