/*
 * Checks how raw reminder data is read, merged and labelled. Each case overrides a few fields of
 * one valid reminder, so a result can be traced to those fields alone. The readers never throw in
 * these cases: an unusable reminder gives null, and a list that is no array gives an empty one.
 */
import { expect, test } from 'vitest';
import { parseReminder, parseReminders, reminderReplyLabel } from './reminder.ts';

/**
 * This student has no reply and the next has two reply times, so the counts further down differ
 * from the number of recipients.
 */
const a = { studentId: 'a', studentName: '甲' };
const b = { studentId: 'b', studentName: '乙', repliedAt: 'later', receivedAt: 'now' };
const reminder = { id: 'r', content: '交作业', status: 'ACTIVE', recipients: [a, b] };

// An undefined status means that the reminder as a whole was refused. In the last case no listed
// student has a name, which leaves nobody.
test.each([
  ['active', { status: 'active' }, 'ACTIVE'],
  ['an unknown status', { status: 'DONE' }, undefined],
  ['no content', { content: '' }, undefined],
  ['an id that is a number', { id: 5 }, undefined],
  ['nobody', { recipients: [{ studentId: 'a' }, null] }, undefined],
])('%s', (_, fields, status) => {
  expect(parseReminder({ ...reminder, ...fields })?.status).toBe(status);
});

test.each([
  [{ studentIds: ['a', 'b'], studentNames: ['甲'] }, ['甲', '学生']],
  [{ studentIds: ['a', 'b'], studentName: '丙' }, ['丙', '学生']],
  [{ studentId: 'a', studentName: '甲' }, ['甲']],
])('%o names %j', (fields, names) => {
  // The listed recipient has no name and is dropped, so the students come from the other fields.
  const read = parseReminder({ ...reminder, recipients: [{ studentId: 'a' }], repliedAt: 'now', ...fields });
  expect(read?.studentNames).toEqual(names);
  // A reply on the reminder itself belongs to its first student only.
  expect(read?.recipients.map(({ repliedAt }) => repliedAt)).toEqual(names.map((_, index) => (index ? null : 'now')));
});

test.each([
  [3, 3],
  ['3', 3],
  [0, 1],
  ['x', 1],
  [2.5, 1],
  [undefined, 1],
])('version %j reads as %i', (version, read) => {
  expect(parseReminder({ ...reminder, version })?.version).toBe(read);
});

test('entries of one reminder are united, in the order in which they came', () => {
  const other = { ...reminder, id: 'other' };
  // The third entry repeats the id with other content and status. Only its new student is taken
  // over; the rest stays as first read.
  const read = parseReminders([
    { ...reminder, recipients: [a] },
    other,
    { ...reminder, content: 'x', status: 'RETIRED' },
  ]);
  expect(read.map(({ id }) => id)).toEqual(['r', 'other']);
  expect(read[0]).toMatchObject({ content: '交作业', status: 'ACTIVE', studentNames: ['甲', '乙'], studentName: '甲' });
  expect(read[0]).toMatchObject({ recipientCount: 2, receivedCount: 1, repliedCount: 1, voiceRepliedCount: 0 });
  expect(parseReminders({ items: [reminder] })).toEqual([]);
});

test.each([
  [{}, '待确认'],
  [{ receivedAt: 'now' }, '已收到'],
  [{ receivedAt: 'now', repliedAt: 'now' }, '已文字回复'],
  [{ replyText: '好', voiceRepliedAt: 'now' }, '已语音回复'],
])('%o reads %s', (reply, label) => {
  // Starts from no reply at all, so each case names just the fields it sets.
  const none = { receivedAt: null, replyText: null, repliedAt: null, voiceRepliedAt: null };
  expect(reminderReplyLabel({ ...none, ...reply })).toBe(label);
});
