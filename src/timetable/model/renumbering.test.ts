import { expect, test } from 'vitest';
import { padTwoDigits } from '#core/time/school-dates.ts';
import type { PeriodDefinition } from '../contract.ts';
import { defaultPeriods } from './periods.ts';
import { formerNumbersOfUsual, guessFormerNumbers, renumberingOf, withAddedRowsKnown } from './renumbering.ts';

const numbers = [1, 4, 5, 8, 9];
const [first] = defaultPeriods as [PeriodDefinition];
const morningReading = { ...first, label: '早读', startTime: '07:20' };
const evening = { ...first, startTime: '19:00' };
const without = (...gone: number[]) => defaultPeriods.filter(({ periodNo }) => !gone.includes(periodNo));
const movedBy = (former: readonly (number | null)[]) => numbers.map(renumberingOf(8, former) ?? Number);

test.each([
  ['a row in front', [morningReading, ...defaultPeriods], [2, 5, 6, 9, 10]],
  ['rows in front and behind', [morningReading, ...defaultPeriods, evening], [2, 5, 6, 9, 10]],
  ['a row behind, for a lesson that had none,', [...defaultPeriods, evening], numbers],
  ['a row less', without(4), [1, null, 4, 7, 8]],
  ['the last row less', without(8), [1, 4, 5, null, 9]],
  ['as many rows with other times', [morningReading, ...without(1)], numbers],
  [
    'a row in front and another time',
    [morningReading, { ...first, startTime: '08:10' }, ...without(1)],
    [2, 5, 6, 9, 10],
  ],
  ['a row less and another time', [morningReading, ...without(1, 2)], [1, 4, 5, null, 9]],
])('where nobody says so, %s moves every lesson along with its row', (_, after, expected) => {
  const numbered = after.map((row, index) => ({ ...row, periodNo: index + 1 }));
  expect(movedBy(guessFormerNumbers(defaultPeriods, numbered))).toEqual(expected);
});

test.each([
  ['a new one in front', [null, 1, 2, 3, 4, 5, 6, 7, 8], [2, 5, 6, 9, 10]],
  ['the first one behind all others', [2, 3, 4, 5, 6, 7, 8, 1], [8, 3, 4, 7, 9]],
  ['a new one in place of the fourth', [1, 2, 3, null, 5, 6, 7, 8], [1, null, 5, 8, 9]],
  ['none that was there before', [null, null], [null, null, null, null, 9]],
])('where the rows are known, with %s lessons go with them', (_, former, expected) => {
  expect(movedBy(former)).toEqual(expected);
});

/** As 早读@07:20: what has no time begins at ten minutes past the hour. */
const dayOf = (names: string) =>
  names.split(' ').map((name, index): PeriodDefinition => {
    const [label = '', startTime = `${padTwoDigits(index + 7)}:10`] = name.split('@');
    return {
      periodNo: index + 1,
      label,
      startTime,
      endTime: `${startTime.slice(0, 3)}59`,
      dayPart: 'MORNING',
      breakLabel: null,
    };
  });
const lessons = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => `第${first + index}节`).join(' ');

test.each([
  ['the usual ones', lessons(1, 8), [1, 2, 3, 4, 5, 6, 7, 8]],
  ['early reading first', `早读 ${lessons(1, 8)}`, [2, 3, 4, 5, 6, 7, 8, 9]],
  ['early and noon reading', `早读 ${lessons(1, 4)} 午读 ${lessons(5, 8)}`, [2, 3, 4, 5, 7, 8, 9, 10]],
  ['an afternoon that begins anew', `早读 ${lessons(1, 4)} 午读 ${lessons(1, 3)}`, [2, 3, 4, 5, 7, 8, 9, null]],
  ['an evening after seven lessons', `${lessons(1, 7)} 晚自习@19:00`, [1, 2, 3, 4, 5, 6, 7, null]],
  [
    'an afternoon with other names',
    `${lessons(1, 4)} 午读@12:40 下午一@14:10 下午二@15:00`,
    [1, 2, 3, 4, 6, 7, null, null],
  ],
  ['two lessons in one', `${lessons(1, 4)} 实践@14:00 社团@16:00`, [1, 2, 3, 4, 5, null, 6, null]],
  ['a ninth lesson, but no fourth', '第一节 第二节 第三节 活动@11:00 第五节 第九节', [1, 2, 3, 4, 5, null, null, null]],
  [
    'its own names and hours',
    '早读@07:20 上午一@08:10 上午二@09:00 下午一@14:10',
    [2, 3, null, null, 4, null, null, null],
  ],
  ['numerals', '早读 第一节 第二节 第三节 第四节', [2, 3, 4, 5, null, null, null, null]],
  ['names of its own everywhere', '一 二 三 四 五 六 七 八', [1, 2, 3, 4, 5, 6, 7, 8]],
])('the usual rows take over the lessons of %s', (_, before, expected) => {
  expect(formerNumbersOfUsual(dayOf(before))).toEqual(expected);
});

const clock = (first: number, last: number, time = first) =>
  Array.from(
    { length: last - first + 1 },
    (_, index) => `第${first + index}节@${padTwoDigits(time + index + 7)}:10`,
  ).join(' ');
const day = `早读@07:30 ${clock(1, 8)}`;

test.each<[string, string, (number | null)[], string, (number | null)[]]>([
  ['the last one', day, [1, 2, 3, 4, 5, 6, 7, 8, null], day, [1, 2, 3, 4, 5, 6, 7, 8, 9]],
  ['early reading', day, [null, 2, 3, 4, 5, 6, 7, 8, 9], `早读@06:00 ${clock(1, 8)}`, [1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [
    'early reading, while the fourth is gone,',
    day,
    [null, 2, 3, 4, 6, 7, 8, 9],
    `早读@07:30 ${clock(1, 3)} ${clock(4, 7, 5)}`,
    [1, 2, 3, 4, 6, 7, 8, 9],
  ],
  [
    'the eighth, now in the evening,',
    clock(1, 8),
    [1, 2, 3, 4, 5, 6, 7, null],
    `${clock(1, 7)} 第8节@19:00`,
    [1, 2, 3, 4, 5, 6, 7, null],
  ],
  ['another one', `${clock(1, 7)} 晚自习@19:00`, [1, 2, 3, 4, 5, 6, 7, null], clock(1, 8), [1, 2, 3, 4, 5, 6, 7, null]],
  [
    'one before the fifth',
    clock(1, 5),
    [1, 2, 3, 4, null, 5],
    `${clock(1, 4)} 第5节@11:50 第6节@12:10`,
    [1, 2, 3, 4, null, 5],
  ],
  [
    'one at the end for early reading, and all typed anew,',
    clock(1, 8),
    [1, 2, 3, 4, 5, 6, 7, 8, null],
    day,
    [null, 1, 2, 3, 4, 5, 6, 7, 8],
  ],
  ['one at the end for the same day as before', day, [2, 3, 4, 5, 6, 7, 8, 9, null], day, [1, 2, 3, 4, 5, 6, 7, 8, 9]],
  [
    'one at the end, and the first only called 早读,',
    clock(1, 3),
    [1, 2, 3, null],
    `早读@08:10 ${clock(1, 3, 2)}`,
    [1, 2, 3, null],
  ],
])('added to a list, %s has the lessons that it had', (_, before, former, after, expected) => {
  expect(withAddedRowsKnown(former, dayOf(after), dayOf(before))).toEqual(expected);
});
