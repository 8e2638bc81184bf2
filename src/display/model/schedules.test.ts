/*
 * Tries the rules behind the automatic schedules: when a timetable can drive the lock, how a typed
 * time becomes a minute of the day, what the notices say and how photo counts shrink for a break.
 * The last part types into the box of sites key by key, because its outcome depends on the state
 * that each key leaves for the next.
 */
import { expect, test } from 'vitest';
import type { DayPart, TimetableLesson, WeekParity } from '#timetable/contract.ts';
import { DEFAULT_AUTO_PHOTO_SCHEDULE, DEFAULT_QUIET_SCHEDULE } from '../contract/schedules.ts';
import { timetableReadyForAutoLock } from './auto-lock.ts';
import { readMinute } from './minutes.ts';
import { autoPhotoScheduleNotice, photoModeChange, quietScheduleNotice } from './schedules.ts';
import { splitSites, type TypedSites, typeSites } from './site-list.ts';

const period = (periodNo: number, dayPart: DayPart, endTime = '23:59') => ({
  periodNo,
  label: '',
  startTime: '00:00',
  endTime,
  dayPart,
  breakLabel: null,
});
/**
 * The tenth period ends at 24:00, which `readMinute` refuses. The row with an evening without an
 * end rests on it.
 */
const periods = [period(1, 'MORNING'), period(5, 'AFTERNOON'), period(9, 'EVENING'), period(10, 'EVENING', '24:00')];

const lesson = (dayOfWeek: number, periodNo: number, weekParity: WeekParity = 'ALL'): TimetableLesson => ({
  dayOfWeek,
  periodNo,
  subject: '语文',
  teacherName: null,
  location: null,
  weekParity,
});

// Ready means morning, afternoon and evening lessons on one weekday. Lessons of odd weeks count
// only when a term is configured, and an odd evening doesn't complete a day whose afternoon is
// even.
test.each<[string, TimetableLesson[], boolean, boolean]>([
  ['all three on Monday', [lesson(1, 1), lesson(1, 5), lesson(1, 9)], false, true],
  ['no evening', [lesson(1, 1), lesson(1, 5)], true, false],
  ['an evening without an end', [lesson(1, 1), lesson(1, 5), lesson(1, 10)], true, false],
  ['two days', [lesson(1, 1), lesson(2, 5), lesson(2, 9)], true, false],
  ['odd evenings without a term', [lesson(1, 1), lesson(1, 5), lesson(1, 9, 'ODD')], false, false],
  ['odd evenings in a term', [lesson(1, 1), lesson(1, 5), lesson(1, 9, 'ODD')], true, true],
  ['odd and even mixed', [lesson(1, 1), lesson(1, 5, 'EVEN'), lesson(1, 9, 'ODD')], true, false],
])('the lock can follow a timetable with %s: %#', (_name, lessons, isTermConfigured, isReady) => {
  expect(timetableReadyForAutoLock(periods, lessons, isTermConfigured)).toBe(isReady);
});

test.each([
  ['7:05', 425],
  [' 23:59 ', 1439],
  ['24:00', null],
  ['12:60', null],
  ['12:5', null],
  ['12:05:00', null],
  ['', null],
])('%s as a time of the day', (text, minute) => {
  expect(readMinute(text)).toBe(minute);
});

test('what was saved is said in words', () => {
  // The hours in the notice come from the defaults, as do the least photo count and the closed
  // lock below, so changing a default changes these sentences.
  const quiet = { ...DEFAULT_QUIET_SCHEDULE, enabled: true, weekdays: [1, 3, 5] };
  expect(quietScheduleNotice(quiet)).toBe('已保存：每周一、三、五 19:00-21:00 自动开启检测。');
  const photos = { ...DEFAULT_AUTO_PHOTO_SCHEDULE, enabled: true, mode: 'BREAK' as const, maxCount: 2 };
  expect(autoPhotoScheduleNotice(photos)).toBe('随机拍照已开启（每个课间 1-2 张）；课表自动锁屏已关闭。');
});

// Both ends are cut to two: 1 to 5 becomes 1 to 2, and 2 to 5 becomes 2 to 2.
test.each([
  [2, 5, 2, 2],
  [1, 5, 1, 2],
  [1, 1, 1, 1],
])('%i to %i photos a day become %i to %i in a break', (least, most, minCount, maxCount) => {
  const schedule = { ...DEFAULT_AUTO_PHOTO_SCHEDULE, minCount: least, maxCount: most };
  expect(photoModeChange(schedule, 'BREAK')).toEqual({ mode: 'BREAK', minCount, maxCount });
});

/** Each key changes the box as it stands then. */
function type(keys: string, start: TypedSites = { sites: [], caret: 0, gap: null }): TypedSites {
  // The whole box goes on to the next key, `gap` included, since a separator that doesn't show yet
  // is remembered only there.
  return [...keys].reduce((box, key) => {
    const text = box.sites.join('\n');
    return typeSites(box, text.slice(0, box.caret) + key + text.slice(box.caret), box.caret + 1);
  }, start);
}

test('sites are typed with any separator between them, at the end and in the middle', () => {
  const typed = type('video.example, a.example，b.example\n');
  expect(typed.sites).toEqual(['video.example', 'a.example', 'b.example']);
  // Without the gap, the line end typed last is forgotten and the letter joins the site before it.
  expect(type('c', { ...typed, gap: null }).sites.at(-1)).toBe('b.examplec');

  const between = { ...typed, caret: 'video.example'.length, gap: null };
  expect(type(',x.y', between).sites).toEqual(['video.example', 'x.y', 'a.example', 'b.example']);
  // A comma before the first site leaves nothing to show, so the gap is 0 and the next key must
  // also be parted from the site behind it.
  expect(type(',x.y', { ...typed, caret: 0, gap: null }).sites[0]).toBe('x.y');
  expect(splitSites(' ,a.example,,\n')).toEqual(['a.example']);
});
