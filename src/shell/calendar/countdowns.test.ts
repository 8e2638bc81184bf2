/*
 * Checks the countdowns at their turning points: before, during, at the exact end and just after.
 * Times are built with the local `Date` constructor, as in the code under test, so the expected
 * parts hold in the device's own zone. Months given to `Date` count from 0, so 5 is June.
 */
import { expect, test } from 'vitest';
import {
  computeDateCountdown,
  computeExamCountdown,
  customCountdownHeadline,
  effectiveCountdownPresets,
  examCountdownHeadline,
  examCountdownPresets,
  formatCountdownParts,
} from './countdowns.ts';

const preset = (type: string, presets = examCountdownPresets) =>
  presets.find((candidate) => candidate.type === type) as (typeof examCountdownPresets)[number];
const left = (...[days, hours, minutes, seconds]: number[]) => ({ days, hours, minutes, seconds });

// Gaokao runs from 7 June to 9 June at 18:00. That very moment is still active with nothing left;
// a second later the count goes to 7 June 2027, 362 days and 5:59:59 away.
test.each([
  ['gaokao', [2026, 5, 8, 10], 'active', left(1, 8, 0, 0), 2026],
  ['gaokao', [2026, 5, 9, 18], 'active', left(0, 0, 0, 0), 2026],
  ['gaokao', [2026, 5, 9, 18, 0, 1], 'upcoming', left(362, 5, 59, 59), 2027],
  ['huikao', [2026, 5, 14, 23, 59, 30], 'upcoming', left(0, 0, 0, 30), 2026],
] as const)('%s at %j is %s', (type, [year, month, ...time], phase, parts, targetYear) => {
  const now = new Date(year, month, ...time);
  expect(computeExamCountdown(preset(type), now)).toMatchObject({ phase, targetYear, ...parts });
});

test('a province holds its exams on days of its own', () => {
  // June has no 31st, so `Date` rolls the second one over to 1 July. Fields that aren't
  // overridden, such as the emoji, stay those of the preset.
  const moved = effectiveCountdownPresets({
    zhongkao: { month: 7, day: 1, durationDays: 2 },
    huikao: { month: 6, day: 31, durationDays: 1 },
  });
  const { examStart, examEnd } = computeExamCountdown(preset('zhongkao', moved), new Date(2026, 0, 1));
  expect([examStart, examEnd]).toEqual([new Date(2026, 6, 1), new Date(2026, 6, 2, 18)]);
  expect(preset('zhongkao', moved).emoji).toBe('📝');
  expect(computeExamCountdown(preset('huikao', moved), new Date(2026, 0, 1)).examStart).toEqual(new Date(2026, 6, 1));
});

// The day ends at 23:59:59, which leaves 11:59:59 at noon. From the 17th at 15:00 it is 2 days and
// 9 hours to the start of the 20th.
test.each([
  [[20, 12], 'active', left(0, 11, 59, 59)],
  [[20, 23, 59, 59], 'active', left(0, 0, 0, 0)],
  [[21], 'passed', left(0, 0, 0, 0)],
  [[17, 15], 'upcoming', left(2, 9, 0, 0)],
] as const)('a day of one’s own, seen on day and hour %j, is %s', ([day, ...time], phase, parts) => {
  expect(computeDateCountdown('2026-10-20', new Date(2026, 9, day, ...time))).toMatchObject({ phase, ...parts });
});

test('countdowns in words', () => {
  const state = { ...left(120, 3, 7, 9), totalSeconds: 0, phase: 'upcoming' } as Parameters<
    typeof formatCountdownParts
  >[0];
  expect(formatCountdownParts(state)).toEqual({ days: '120', hours: '03', minutes: '07', seconds: '09' });
  expect(examCountdownHeadline(preset('gaokao'), 'upcoming', 2027)).toBe('距离2027年高考还有');
  expect(customCountdownHeadline('运动会', 'active')).toBe('「运动会」正在进行中！');
});
