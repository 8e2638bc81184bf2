/*
 * Checks the readers of a notification payload by running raw values through them and comparing
 * what comes out. Most lesson cases wrap one entry with a small helper and look at either the
 * parsed fields or the two display lines. The later tables cover the choice of icon, the form of a
 * resource slug and the fallback type.
 */
import { expect, test } from 'vitest';
import {
  courseDetailsFromPayload,
  courseLines,
  normalizeNotificationType,
  notificationCategory,
  notificationResourceSlug,
} from './notification.ts';

/**
 * The kind is padded with spaces, so each case built here also relies on its being trimmed.
 */
const memo = (entry: object) => courseDetailsFromPayload({ kind: ' teaching_memo ', items: [entry] });

// Seconds must be valid but are dropped, and the hour needs two digits.
test.each([
  ['08:05', '08:05'],
  [' 08:05:30 ', '08:05'],
  ['8:05', undefined],
  ['24:00', undefined],
  ['08:60', undefined],
  ['08:05:99', undefined],
])('a lesson at %j begins at %j', (startTime, shown) => {
  expect(memo({ courseName: '语文', startTime })).toEqual([{ courseName: '语文', ...(shown && { startTime: shown }) }]);
});

// Four digits are too many for a period number, so 1234 vanishes and the subject stands alone. A
// blank course name gives way to the subject, which comes before the title.
test.each([
  [{ periodLabel: '课程', periodNo: 12 }, '第12节'],
  [{ periodLabel: ' 早读 ', periodNo: '1' }, '早读'],
  [{ periodNo: '1234', subject: '数学' }, '数学'],
  [{ periodNo: 3, courseName: ' ', subject: '语文', title: '课', className: '初二3班' }, '第3节 · 语文 · 初二3班'],
])('%o is shown as %j', (entry, line) => {
  expect(memo(entry).map((detail) => courseLines(detail).what)).toEqual([line]);
});

test('lessons take the date of their notice, and its own fields without a list; what says nothing is left out', () => {
  const payload = {
    kind: 'teaching_memo',
    date: '2026/9/1',
    items: [{ startTime: '08:00', endTime: '08:45' }, null, 5],
  };
  expect(courseDetailsFromPayload(payload).map(courseLines)).toEqual([{ when: '2026年9月1日 08:00—08:45', what: '' }]);
  expect(courseDetailsFromPayload({ kind: 'teaching_memo', title: '语文' })).toEqual([{ courseName: '语文' }]);
  // The period number is not numeric and nothing else is known, so the whole entry is dropped.
  expect(courseDetailsFromPayload({ kind: 'teaching_memo', items: [{ periodNo: 'x' }] })).toEqual([]);
  expect(courseDetailsFromPayload({ kind: 'exam', items: [{ subject: '语文' }] })).toEqual([]);
  expect(courseDetailsFromPayload([{ kind: 'teaching_memo' }])).toEqual([]);
});

// In the fourth case neither the number nor "exam" decides, so the category 课表 is reached before
// the type 考勤. In the sixth the kind wins although the title holds 考勤.
test.each([
  ['考勤', '未到学生', undefined, 'attendance'],
  ['成绩', '作业已批改', undefined, 'homework'],
  ['成绩', '作业已批改', { routeId: 'tools.Display' }, 'display'],
  ['考勤', '作业', { kind: 5, type: 'exam', category: '课表' }, 'course'],
  ['系统', '升级', { kind: 'teaching_memo' }, 'course'],
  ['系统', '《考勤统计表》有新版本', { kind: 'public_resource' }, 'system'],
  ['组织', '新成员', {}, 'system'],
] as const)('%s「%s」 with %o has the icon of %s', (type, title, payload, category) => {
  expect(notificationCategory({ type, title, payload })).toBe(category);
});

// Fifteen pairs and one digit make 31 characters, one short of the 32 needed.
test.each([
  [`r-${'0a'.repeat(16)}`, true],
  [`r-${'0a'.repeat(15)}0`, false],
  [`r-${'0A'.repeat(16)}`, false],
  [5, false],
])('%j names a resource: %s', (resourceSlug, isOne) => {
  expect(notificationResourceSlug({ payload: { resourceSlug } })).toBe(isOne ? resourceSlug : undefined);
});

test('an unknown type is the system', () => {
  expect(['通知', undefined, '审批'].map(normalizeNotificationType)).toEqual(['系统', '系统', '审批']);
});
