/*
 * Checks how lessons are chosen for a place of the class timetable, how one is swapped for
 * another, and when an edit must be refused because the place has changed. Three lessons of the
 * same Monday period, differing in subject and parity, serve nearly all cases. Expected places are
 * written as the parity and the subject, with "+" for room to add a lesson.
 */
import { expect, test } from 'vitest';
import type { TimetableLesson, WeekParity } from '../contract.ts';
import { classDayPlace, classParityOn, classPeriods, classWeekCell, whyPlaceIsGone, withLesson } from './class-week.ts';

const lesson = (subject: string, weekParity: WeekParity = 'ALL'): TimetableLesson => ({
  dayOfWeek: 1,
  periodNo: 1,
  subject,
  teacherName: null,
  location: null,
  weekParity,
});
const [weekly, odd, even] = [lesson('数学'), lesson('信息', 'ODD'), lesson('劳动', 'EVEN')];

test.each([
  ['2026-03-01', 'ODD'], // a Sunday, on which the term starts
  ['2026-03-07', 'ODD'],
  ['2026-03-08', 'EVEN'],
  ['2026-01-01', 'ODD'],
])('%s is in a week that is %s', (date, parity) => {
  // Four months' worth of weeks isn't needed: 2026-01-01 lies before the term, so its week number
  // is raised to 1, which is odd.
  expect(classParityOn(date, '2026-03-01')).toBe(parity);
  // Without a term start even 2026-03-08 is expected to be odd.
  expect(classParityOn(date, null)).toBe('ODD');
});

// With other weeks shown, one half is enough to split the cell, odd first whatever the order of
// the slot; only an empty slot offers room for every week.
test.each<[string, TimetableLesson[], boolean, (string | undefined)[]]>([
  ['a weekly lesson', [weekly], true, ['ALL 数学']],
  ['both halves', [even, odd], true, ['ODD 信息', 'EVEN 劳动']],
  ['a half to fill', [even], true, ['ODD +', 'EVEN 劳动']],
  ['an empty place', [], true, ['ALL +']],
  ['only this week', [odd, even], false, ['EVEN 劳动']],
  ['an empty place of this week', [odd], false, ['EVEN +']],
])('a cell of an even week: %s', (_case, slot, showOtherWeek, places) => {
  const cell = classWeekCell(slot, 'EVEN', showOtherWeek);
  expect(cell.map((place) => `${place.parity} ${place.lesson?.subject ?? '+'}`)).toEqual(places);
});

// A hidden odd lesson still narrows the room to EVEN, since a weekly lesson added there would
// clash with it.
test.each<[string, TimetableLesson[], boolean, string]>([
  ['its own lesson first', [odd, even], true, 'EVEN 劳动'],
  ['its own lesson alone', [even, odd], false, 'EVEN 劳动'],
  ['the lesson of other weeks', [odd], true, 'ODD 信息'],
  ['room beside a hidden lesson', [odd], false, 'EVEN +'],
  ['room for every week', [], false, 'ALL +'],
])('a day of an even week has %s', (_, slot, showOtherWeek, expected) => {
  const { parity, lesson } = classDayPlace(slot, 'EVEN', showOtherWeek);
  expect(`${parity} ${lesson?.subject ?? '+'}`).toBe(expected);
});

test('a lesson takes the place of the one opened, and nothing else of its period', () => {
  // The new lesson goes to the end, not to the index of the old one. The even lesson stays beside
  // the weekly one, a pair that findLessonSlotConflict would report.
  expect(withLesson([odd, even], odd, weekly)).toEqual([even, weekly]);
  expect(withLesson([odd, even], undefined, weekly)).toEqual([odd, even, weekly]);
  expect(withLesson([odd, even], even)).toEqual([odd]);
});

test('before a school has lesson times, a first lesson leaves room for all others', () => {
  const numbers = (lessons: TimetableLesson[]) => classPeriods([], lessons).map(({ periodNo }) => periodNo);
  expect(numbers([])).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  expect(numbers([weekly])).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  // Period 10 adds its own row only; no row 9 is filled in between.
  expect(numbers([{ ...weekly, periodNo: 10 }])).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 10]);
});

const period = { periodNo: 1, label: '第1节', startTime: '08:00' };
/**
 * No lessons are passed, because with one the placeholder rows lose their times, and the case with
 * a new name would then differ in time as well and count as moved.
 */
const rowWith = (change: Partial<typeof period>) => classPeriods([], []).map((row) => ({ ...row, ...change }));

// A row counts as moved only when label and start time both differ. Lessons are compared by
// subject and parity alone, so a new teacher is no reason to refuse.
test.each<[string, TimetableLesson | undefined, TimetableLesson[], Partial<typeof period>, string | null]>([
  ['the same lesson', weekly, [{ ...weekly, teacherName: '周老师' }], {}, null],
  ['another subject', weekly, [lesson('英语')], {}, '周一第1节现在是「英语」'],
  ['no lesson any more', weekly, [], {}, '周一第1节已没有课程'],
  ['lessons of odd and even weeks', weekly, [odd, even], {}, '周一第1节现在是「信息」、「劳动」'],
  ['the other half of the cell', odd, [odd, even], {}, null],
  ['an empty cell', undefined, [], {}, null],
  ['a lesson in a cell that was empty', undefined, [odd], {}, '周一第1节现在是「信息」'],
  ['a new name of the row', weekly, [weekly], { label: '第一节' }, null],
  ['a new time of the row', undefined, [], { startTime: '08:10' }, null],
  ['another row', weekly, [weekly], { label: '早读', startTime: '07:30' }, '周一第1节换了位置'],
])('an editor that was open meanwhile finds %s', (_, opened, lessons, row, refusal) => {
  // An empty cell is opened as ALL, so a lesson of either parity that has come meanwhile stands in
  // its way.
  const place = { dayOfWeek: 1, period, weekParity: opened?.weekParity ?? 'ALL', lesson: opened };
  const said = whyPlaceIsGone(place, lessons, rowWith(row));
  if (refusal) expect(said).toContain(refusal);
  else expect(said).toBeNull();
});
