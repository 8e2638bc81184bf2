import { expect, test } from 'vitest';
import type { PeriodDefinition } from '../contract.ts';
import {
  breakLabelsToEditorForm,
  breakLabelsToStoredForm,
  defaultPeriods,
  normalizePeriodList,
  validatePeriodList,
} from './periods.ts';

const named = (...labels: [number, string][]) => labels.map(([periodNo, label]) => ({ periodNo, label }));
const labelled = normalizePeriodList(defaultPeriods);
const withFirst = (change: Partial<PeriodDefinition>) =>
  labelled.map((row, index) => (index ? row : { ...row, ...change }));

test('rows are numbered anew, and names that told the number follow', () => {
  expect(normalizePeriodList(named([3, '第3节'], [1, ' '], [2, '午读']))).toEqual(
    named([1, '第1节'], [2, '午读'], [3, '第3节']),
  );
  expect(normalizePeriodList(named([1, '早读'], [5, '第5节'], [6, ' 早读 ']))).toEqual(
    named([1, '早读'], [2, '第2节'], [3, '早读']),
  );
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
