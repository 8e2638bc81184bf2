/*
 * Checks that courses of two schools in one timetable each follow the periods, term weeks and
 * moved days of their own school. A course belongs to the other school through its class id and to
 * the home school without one. The two schools differ on purpose in term start and in what period
 * 1 is, so a mix-up shows in the times or in the parity.
 */
import { expect, test } from 'vitest';
import type { CourseSchool, PeriodDefinition } from '../contract.ts';
import { buildCourse } from '../service/testing.ts';
import { inPeriodsCalledSo, timeInRow, weeklyCoursesHeldOn } from './course-changes.ts';
import { inRowsOf, lessonsHeldOn } from './course-schools.ts';

const classId = '7f0c1c52-4c5c-4a53-9f2b-0f6a3f1f2a11';
const period = (periodNo: number, label: string, startTime: string, endTime: string): PeriodDefinition => ({
  periodNo,
  label,
  startTime,
  endTime,
  dayPart: 'MORNING',
  breakLabel: null,
});
const school = (change: Partial<CourseSchool>): CourseSchool => ({
  accountId: 'home',
  isHome: true,
  classIds: [],
  term: { academicTermId: null, semesterStartsOn: '2026-09-01', semesterEndsOn: '2027-01-22', totalWeeks: 21 },
  periods: [period(1, '第1节', '08:00', '08:45'), period(2, '第2节', '08:55', '09:40')],
  overrides: [],
  ...change,
});
const home = school({
  overrides: [{ id: 'a', date: '2026-09-12', sourceDayOfWeek: 1, reason: '补课', classGroupId: null }],
});
/** There the term began a week earlier, and the day with 早读. */
const other = school({
  accountId: 'other',
  isHome: false,
  classIds: [classId],
  term: { academicTermId: null, semesterStartsOn: '2026-08-25', semesterEndsOn: '2027-01-22', totalWeeks: 22 },
  periods: [period(1, '早读', '07:30', '07:55'), period(2, '第1节', '08:20', '09:00')],
});
/**
 * Pass these very objects on: inRowsOf and timeInRow compare schools by identity, so a copy would
 * count as another school.
 */
const schools = [home, other];
const courses = [
  buildCourse('语文', 1),
  buildCourse('单周', 2, null, { weekParity: 'ODD' }),
  buildCourse('双周', 2, null, { weekParity: 'EVEN' }),
  buildCourse('那边', 2, classId),
  buildCourse('那边单周', 1, classId, { weekParity: 'ODD' }),
];
/**
 * Empty parts drop out, so a number at the end appears only when another weekday's lessons are
 * held.
 */
const heldOn = (date: string, entries = courses) =>
  lessonsHeldOn(date, entries, schools, 'SUNDAY').map((lesson) =>
    [lesson.startTime, lesson.periodName, lesson.title, lesson.followed].filter(Boolean).join(' '),
  );

test('each course is held by the times, weeks and moved days of its own school', () => {
  // Counted from Sunday, this Monday is in week 2 at home but in week 3 there, so 双周 and 那边单周 are
  // held on the same day.
  expect(heldOn('2026-09-07')).toEqual([
    '07:30 早读 那边单周',
    '08:00 第1节 语文',
    '08:20 第1节 那边',
    '08:55 第2节 双周',
  ]);
  // A week later the parities swap: week 3 at home, week 4 there.
  expect(heldOn('2026-09-14')).toEqual(['08:00 第1节 语文', '08:20 第1节 那边', '08:55 第2节 单周']);
  expect(heldOn('2026-09-12')).toEqual(['08:00 第1节 语文 1', '08:55 第2节 双周 1']); // a Saturday that follows Monday
  expect(heldOn('2026-09-08')).toEqual([]);
});

test('on a moved day its lessons can be cancelled and replaced', () => {
  const date = '2026-09-12';
  // The other school has no moved day, so its Monday courses are missing on this Saturday.
  expect(weeklyCoursesHeldOn(date, courses, schools, 'SUNDAY').map(({ title }) => title)).toEqual(['语文', '双周']);
  const ofDate = { date, dayOfWeek: undefined };
  const cancelled = buildCourse('停', 1, null, { ...ofDate, kind: 'DATE_CANCEL', baseEntryId: '语文' });
  const replaced = buildCourse('换', 2, classId, { ...ofDate, kind: 'DATE_REPLACE', baseEntryId: '双周' });
  // 换 is grouped with the home school through the course it replaces, but takes its time from the
  // school of its own class. That school follows no other weekday, hence no number at the end.
  expect(heldOn(date, [...courses, cancelled, replaced])).toEqual(['08:20 第1节 换']);
});

test('in the rows of one school a course of another stands by its time, and is stored by its own number', () => {
  const there = buildCourse('那边', 2, classId);
  // 08:20 to 09:00 shares 25 minutes with the first row at home and 5 with the second.
  expect(inRowsOf(home, there, schools)).toMatchObject({ periodNo: 1, startTime: '08:20' });
  // It ends at 07:55, before the first row at home begins, so it keeps only its times.
  expect(inRowsOf(home, buildCourse('那边', 1, classId), schools)).toMatchObject({
    periodNo: null,
    startTime: '07:30',
  });
  expect(inRowsOf(home, buildCourse('语文', 2), schools)).toMatchObject({ periodNo: 2, startTime: null });
  // It begins in the break before the row.
  expect(inRowsOf(other, buildCourse('语文', 1), schools)).toMatchObject({ periodNo: 2, startTime: '08:00' });

  const [first, second] = home.periods as [PeriodDefinition, PeriodDefinition];
  expect(timeInRow(second, home, home)).toEqual({ periodNo: 2 });
  // The period found must lead back to the same row: 08:00 to 08:45 gives period 2 there, and that
  // one shows in row 1 again.
  expect(timeInRow(first, home, other)).toEqual({ periodNo: 2 });
  // Only the lesson until 09:00 touches this row, and it shows in row 1, so the course is stored
  // with the row's own times instead.
  expect(timeInRow(second, home, other)).toEqual({ periodNo: null, startTime: '08:55:00', endTime: '09:40:00' });
  expect(timeInRow(other.periods[1] as PeriodDefinition, other, home)).toEqual({ periodNo: 1 });
});

test('courses from outside go to the rows that their schools call 第N节', () => {
  // 第1节 is number 1 at home but number 2 there, where 早读 comes first.
  expect(inPeriodsCalledSo([buildCourse('a', 1), buildCourse('b', 1, classId)], schools)).toMatchObject({
    entries: [{ periodNo: 1 }, { periodNo: 2 }],
  });
});
