/*
 * Checks that the report and the menu list the same sections, and that the columns pair up as
 * expected.
 */
import { expect, test } from 'vitest';
import { ANALYSIS_SECTIONS } from '../../../model/analysis-sections.ts';
import { arrange, REPORT_SECTIONS } from './sections.ts';

test('every section that can be chosen has its place in the report', () => {
  expect(REPORT_SECTIONS.map(({ id }) => id).sort()).toEqual(ANALYSIS_SECTIONS.map(({ id }) => id).sort());
});

// Sections absent from the expected map take both columns: in the first case topList pairs with
// attention, and flow is left over.
test.each([
  [['attention', 'flow', 'topList'], { attention: 'left', topList: 'right' }],
  [['attention', 'progress'], {}],
  [
    ['attention', 'target', 'metrics', 'topList'],
    { attention: 'left', target: 'left', metrics: 'right', topList: 'right' },
  ],
  [['target', 'metrics', 'topList'], { target: 'left', metrics: 'right' }],
])('%o leave no hole beside each other', (ids, columns) => {
  // The filter restores report order, so the order of the ids in a case has no influence.
  const shown = REPORT_SECTIONS.filter(({ id }) => ids.includes(id));
  expect(Object.fromEntries(arrange(shown))).toEqual(columns);
});
