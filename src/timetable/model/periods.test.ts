import { expect, test } from 'vitest';
import type { PeriodDefinition } from '../contract.ts';
import {
  breakLabelsToEditorForm,
  breakLabelsToStoredForm,
  defaultPeriods,
  normalizePeriodList,
  periodNameOf,
  periodNoCalled,
  renamePeriod,
  validatePeriodList,
} from './periods.ts';

const named = (...labels: [number, string][]) => labels.map(([periodNo, label]) => ({ periodNo, label }));
const labelled = normalizePeriodList(defaultPeriods);
const withFirst = (change: Partial<PeriodDefinition>) =>
  labelled.map((row, index) => (index ? row : { ...row, ...change }));

test('rows are numbered anew, and those without a name are counted', () => {
  expect(normalizePeriodList(named([3, ''], [1, ' '], [2, '午读']))).toEqual(
    named([1, '第1节'], [2, '午读'], [3, '第2节']),
  );
  expect(normalizePeriodList(named([1, '早读'], [5, '第5节'], [6, ' 早读 ']))).toEqual(
    named([1, '早读'], [2, '第5节'], [3, '早读']),
  );
});

const list = (labels: string) => labels.split(' ').map((label, index) => ({ periodNo: index + 1, label }));

test.each([
  ['no early reading any more', '早读 第1节 第2节 午读 第3节', '早读', '第1节 第2节 午读 第3节'],
  ['a lesson less', '早读 第1节 第2节 第3节 午读 第4节', '第2节', '早读 第1节 第2节 午读 第3节'],
  ['no noon reading any more', '第1节 第2节 午读 第3节 第4节', '午读', '第1节 第2节 第3节 第4节'],
  ['an afternoon that begins anew', '早读 第1节 第2节 第1节 第2节', '早读', '第1节 第2节 第1节 第2节'],
  ['a club in place of a lesson', '第1节 第2节 社团 第4节 第5节', '第1节', '第1节 社团 第4节 第5节'],
  ['remarks', '第1节课 第2节 第3节 第4节（社团） 第5节', '第3节', '第1节课 第2节 第4节（社团） 第5节'],
  ['numerals', '早读 第一节 第二节 第3节 第4节', '第3节', '早读 第一节 第二节 第3节'],
])('with %s lessons are counted, and what the school has typed stays', (_, before, gone, after) => {
  const rows = list(before);
  expect(
    normalizePeriodList(
      rows.filter(({ label }) => label !== gone),
      rows,
    ),
  ).toEqual(list(after));
  expect(normalizePeriodList(list(after))).toEqual(list(after));
});

test('other names follow the one that is typed, and a number that is typed counts', () => {
  const typed = (rows: ReturnType<typeof list>, periodNo: number, label: string) =>
    renamePeriod(rows, { periodNo }, label);
  const withClub = typed(list('第1节 第2节 第3节 第4节'), 2, '社团');
  expect(withClub).toEqual(list('第1节 社团 第2节 第3节'));
  expect(typed(withClub, 3, '第3节')).toEqual(list('第1节 社团 第3节 第4节'));
});

test.each<[string, string[], [number, number | null][]]>([
  [
    'early reading in front',
    ['早读', '第1节', '第2节', '晚自习'],
    [
      [1, 2],
      [2, 3],
      [3, 4],
      [4, 5],
      [30, null],
    ],
  ],
  [
    'Chinese numerals',
    ['早读', '第一节', ...'二三四五六七八九'.split('').map((n) => `第${n}节`), '第十节', '第十一节'],
    [
      [1, 2],
      [10, 11],
      [11, 12],
    ],
  ],
  [
    'a name that is missing',
    ['早读', '第2节', '第4节'],
    [
      [1, null],
      [2, 2],
      [3, null],
      [5, 4],
    ],
  ],
  [
    'no such names',
    ['上午一', '上午二'],
    [
      [1, 1],
      [2, 2],
      [3, 3],
    ],
  ],
  ['no rows at all', [], [[7, 7]]],
])('with %s 第N节 is the row that is called so', (_, labels, expected) => {
  const periods = named(...labels.map((label, index): [number, string] => [index + 1, label]));
  expect(expected.map(([number]) => [number, periodNoCalled(number, periods)])).toEqual(expected);
});

test('a row below the last one is counted on from the names', () => {
  const periods = named([1, '早读'], [2, '第1节'], [3, '']);
  expect([1, 2, 3, 4, 5].map((periodNo) => periodNameOf(periodNo, periods))).toEqual([
    '早读',
    '第1节',
    '第2节',
    '第3节',
    '第4节',
  ]);
});

test('a list can be saved once every period has a name and real times', () => {
  expect(validatePeriodList(defaultPeriods)).toBe(false);
  expect(validatePeriodList(labelled)).toBe(true);
  for (const change of [{ startTime: '8:00' }, { endTime: '08:00' }, { label: ' ' }, { periodNo: 31 }]) {
    expect(validatePeriodList(withFirst(change))).toBe(false);
  }
});

test('the names of breaks come through the editor, but for one after the last period', () => {
  const breaks = (...labels: (string | null)[]) => labels.map((breakLabel) => ({ breakLabel }));
  const edited = breakLabelsToEditorForm(breaks('大课间', null, '晚自习前'));
  expect(edited).toEqual(breaks(null, '大课间', null));
  expect(breakLabelsToStoredForm(edited)).toEqual(breaks('大课间', null, null));
});
