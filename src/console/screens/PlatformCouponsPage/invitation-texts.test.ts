/*
 * Pins the wording for missing values and the lengths of the bars in the trend chart.
 */
import { expect, test } from 'vitest';
import { barsOf, lastText, placeText, rateText } from './invitation-texts.ts';

test('what is not known is said so', () => {
  expect([rateText({ value: null }), rateText({ value: 12.345 })]).toEqual(['暂无足够数据', '12.3%']);
  // No time at all and a time that cannot be parsed are told apart.
  expect([lastText(null), lastText('soon')]).toEqual(['暂无', '—']);
  expect([placeText('', ''), placeText('浙江省', '')]).toEqual(['未采集', '浙江省 ']);
});

test('one person is still seen beside hundreds, and nobody draws no bar', () => {
  const day = (claimed: number, effective = 0) => ({ date: '2026-09-01', claimed, effective, paid: 0 });
  // The largest count of all days, 200, sets the scale: 1 would be 0.5 percent and is raised to 3,
  // while 100 gives 50.
  const lengths = barsOf([day(1), day(200, 100)]).map(({ bars }) => bars.map(({ length }) => length));
  expect(lengths).toEqual([
    [3, 0, 0],
    [100, 50, 0],
  ]);
});
