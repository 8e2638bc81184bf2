/*
 * Checks the plain functions behind the dashboard: greeting, reminders, figures of a roll,
 * countdown card and quick actions. No component is rendered and no clock is replaced, because
 * each function takes its time or date as an argument. The shared date and the small builders
 * below keep the cases on the same day, 2 September 2026, and let each row name only what it
 * varies.
 */
import { expect, test } from 'vitest';
import type { RollRow } from '#attendance/model/attendance-row.ts';
import { attendanceCounts } from './attendance-counts.ts';
import { countdownCardView, daysUntil } from './countdown-card-view.ts';
import { greetingForTime } from './greeting/greeting.ts';
import { toggleQuickAction } from './quick-actions.ts';
import { buildWorkbenchReminders } from './workbench-reminders.ts';

// The first four rows stand on both sides of a border, 05:00 and 09:30; the later ones stand on
// the first minute of their part of the day. Evening runs across midnight, so it appears at both
// ends.
test.each([
  ['04:59', 'evening', '晚上好'],
  ['05:00', 'early-morning', '早上好'],
  ['09:29', 'early-morning', '早上好'],
  ['09:30', 'morning', '上午好'],
  ['12:00', 'afternoon', '下午好'],
  ['17:00', 'dusk', '傍晚好'],
  ['19:00', 'evening', '晚上好'],
])('at %s it is %s', (time, theme, words) => {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  // Blanks around a name are cut off, and a name of blanks alone leaves the greeting without a
  // comma.
  expect(greetingForTime(hour, ' 林晓雨 ', minute)).toEqual({ theme, title: `${words}，林晓雨` });
  expect(greetingForTime(hour, ' ', minute).title).toBe(words);
});

const date = '2026-09-02';
const selectedClass = {
  id: 'class-1',
  accountId: null,
  code: null,
  name: '初二3班',
  status: 'ACTIVE',
  type: 'CLASS' as const,
  version: 1,
  studentCount: 45,
  archivedStudentCount: null,
  assignedRole: null,
};
/**
 * The number of open submissions is the same for each task, so the cases differ only in status and
 * due time.
 */
const task = (id: string, dueAt: string, status: 'IN_PROGRESS' | 'ENDED' = 'IN_PROGRESS') => ({
  id,
  name: id,
  status,
  lifecycleStatus: 'PUBLISHED' as const,
  dueAt,
  stats: { notSubmittedCount: 6 },
});
const exam = (id: string, occurredOn: string, scoreCount: number) => ({
  id,
  code: id,
  title: id,
  academicYear: '2026-2027',
  termName: '第一学期',
  subjectCode: 'MATH',
  subjectName: '数学',
  occurredOn,
  fullScore: 100,
  status: 'READY',
  scoreCount,
  classGroupIds: [],
});
/**
 * The date comes first in the object, so a case could replace it.
 */
const titles = (given: Partial<Parameters<typeof buildWorkbenchReminders>[0]>) =>
  buildWorkbenchReminders({ date, ...given }).map(({ title }) => title);

test('the workbench reminds of what the day needs, five at most', () => {
  expect(titles({ classes: [] })).toEqual(['创建第一个班级']);
  expect(titles({ classes: [], isAddedByOthers: true })).toEqual(['你还没有加入班级']);
  const empty = buildWorkbenchReminders({ date, selectedClass: { ...selectedClass, studentCount: 0 } });
  expect(empty).toMatchObject([{ title: '初二3班 还没有学生', to: '/class/roster?classId=class-1&manage=roster' }]);

  // Month 8 is September. The times are built from local parts and then turned into ISO text, so
  // the border between 23:59 and the next midnight falls on the local day in whatever zone the
  // test runs.
  const atNoon = new Date(2026, 8, 2, 12).toISOString();
  const given = {
    classes: [selectedClass],
    selectedClass,
    tasks: [
      task('晚的', new Date(2026, 8, 2, 23, 59).toISOString()),
      task('早的', atNoon),
      task('明天的', new Date(2026, 8, 3).toISOString()),
      task('结束的', atNoon, 'ENDED'),
      task('没有时间的', ''),
    ],
    exams: [exam('月考', date, 0), exam('录完的', date, 45), exam('另一天的', '2026-09-03', 0), exam('周测', date, 0)],
  };
  // Tasks are sorted by due time, as the later one was given first. Tasks of tomorrow, ended ones
  // and those without a time are missing, and so are exams of another day or with scores.
  expect(titles(given)).toEqual(['早的', '晚的', '「月考」还没有成绩', '「周测」还没有成绩']);
  // With the counts there would be six: two tasks, two about attendance and two exams. The last
  // exam falls away at the limit of five.
  expect(titles({ ...given, counts: { unrecorded: 2, present: 41, counted: 45, abnormal: 3 } })).toEqual([
    '早的',
    '晚的',
    '还有 2 名学生考勤未记录',
    '有 3 名学生考勤异常',
    '「月考」还没有成绩',
  ]);
});

test('whoever is away for long and has no mark is missing from the figures of a roll', () => {
  const row = (status: RollRow['status'], enrollmentStatus: RollRow['enrollmentStatus'] = null) => ({
    status,
    enrollmentStatus,
  });
  // Both are left out because they are UNKNOWN; the LATE row below is on long leave too, but stays
  // because it has a mark.
  const away = [row('UNKNOWN', 'SUSPENDED'), row('UNKNOWN', 'LONG_LEAVE')];
  // Present are PRESENT and LATE, abnormal are LATE and ABSENT, so LATE is in both figures.
  const figures = { unrecorded: 1, present: 2, counted: 4, abnormal: 2 };
  const roll = [row('PRESENT'), row('LATE', 'LONG_LEAVE'), row('ABSENT'), row('UNKNOWN'), row('VOID')];
  expect(attendanceCounts([...roll, ...away])).toEqual(figures);
  expect(attendanceCounts(away)).toEqual({ unrecorded: 0, present: 0, counted: 0, abnormal: 0 });
});

test('the countdown card follows what was chosen, and says when that is gone', () => {
  const now = new Date(2026, 8, 2, 15);
  const events = [{ id: 'a', name: '运动会', targetDate: '2026-09-05' }];
  const view = (source: string | null, presetDates = {}) =>
    countdownCardView({ enabled: true, source, daysOnly: false }, events, presetDates, now);
  // From 15:00 on the 2nd to the start of the 5th it is 2 days and 9 hours.
  expect(view('custom:a')).toMatchObject({ label: '运动会', state: { days: 2, hours: 9, phase: 'upcoming' } });
  expect(view('preset:zhongkao')).toMatchObject({ label: '2027年中考', color: '#3b82f6' });
  // Three days from 1 September include the 2nd, so the exam is running and keeps the year 2026,
  // while the preset's own date above has already moved on to 2027.
  const inAutumn = { zhongkao: { month: 9, day: 1, durationDays: 3 } };
  expect(view('preset:zhongkao', inAutumn)).toMatchObject({ label: '2026年中考', state: { phase: 'active' } });
  for (const gone of ['custom:b', 'preset:unknown', null]) expect(view(gone)).toBeNull();
});

// At 23:00 on the 2nd, the 6th is only 3 days and 1 hour away, yet the answer is 4, because dates
// are counted and not hours.
test.each([
  ['2026-09-06', new Date(2026, 8, 2, 23), 4],
  ['2026-09-03', new Date(2026, 8, 2, 0, 1), '明天'],
  ['2026-09-02', new Date(2026, 8, 2, 23, 59), '今天'],
  ['2026-09-01', new Date(2026, 8, 2), '已结束'],
])('by dates alone %s is, seen from %s, %s', (targetDate, now, days) => {
  const events = [{ id: 'a', name: '运动会', targetDate }];
  const view = countdownCardView({ enabled: true, source: 'custom:a', daysOnly: true }, events, {}, now);
  expect(view && daysUntil(view, now)).toBe(days);
});

test('four tools at most are at hand', () => {
  const four = ['QUICK_REWARD', 'ASSIGN_TASK', 'DAILY_CHECKIN', 'BEHAVIOR_RECORD'] as const;
  // A fifth tool leaves the list as it was; once one is given up, the new one joins at the end.
  expect(toggleQuickAction(four, 'RANDOM_PICKER', true)).toEqual(four);
  expect(toggleQuickAction(toggleQuickAction(four, 'ASSIGN_TASK', false), 'RANDOM_PICKER', true)).toEqual([
    'QUICK_REWARD',
    'DAILY_CHECKIN',
    'BEHAVIOR_RECORD',
    'RANDOM_PICKER',
  ]);
});
