/*
 * Pins the wording of retention and funnel figures, above all where a number is missing, still
 * being observed or too small to draw. The two fixtures differ in state and denominator alone, so
 * a difference in their texts comes from those.
 */
import { expect, test } from 'vitest';
import { formatElapsed, formatFunnelPercent, stepBarWidth } from './funnel-texts.ts';
import { cohortCell, retentionCellColor, summaryNote, summaryValue } from './retention-texts.ts';

const metric = { day: 7, state: 'MATURE', value: null, activeUsers: 0, denominator: 1200, observingUsers: 5 } as const;
const observing = { ...metric, state: 'OBSERVING', denominator: 0 } as const;

test('what is only observed never reads 0 %', () => {
  expect([summaryValue(metric), summaryValue(observing), summaryValue({ ...metric, value: 12.5 })]).toEqual([
    '—',
    '—',
    '12.5%',
  ]);
  expect(summaryNote(observing)).toBe('成熟分母为 0，5 个账号仍在观察中');
  expect(summaryNote(metric)).toBe('活跃 0 / 成熟分母 1,200 · 观察中 5');
  // A mature metric without a value reads 0% in a cell, while the summary above shows a dash for
  // the same fixture.
  expect([cohortCell(metric), cohortCell(observing), cohortCell(undefined)]).toEqual([
    '0%（0/1200）',
    '观察中（5）',
    '—',
  ]);
});

test.each([
  [null, undefined],
  [0, '0.08'],
  [50, '0.22'],
  [73, '0.28'],
  [120, '0.36'],
])('a week in which %s %% came back', (value, opacity) => {
  // For null the expected opacity is undefined, and `&&` passes that through, so no colour at all
  // is expected.
  expect(retentionCellColor(value)).toBe(opacity && `rgba(13, 148, 136, ${opacity})`);
});

test.each([
  [59, '59 分钟'],
  [90, '1.5 小时'],
  [1440, '1 天'],
  [2000, '1.4 天'],
  [-5, '0 分钟'],
])('%i minutes read %s', (minutes, text) => {
  expect(formatElapsed(new Date(0).toISOString(), new Date(minutes * 60_000).toISOString())).toBe(text);
});

test('shares and bars of a funnel', () => {
  expect([12, 33.333, null].map(formatFunnelPercent)).toEqual(['12%', '33.3%', '—']);
  // A rate of 0.4 percent is drawn 2 wide, so that three users stay visible.
  expect(stepBarWidth({ users: 3, rateOfEntry: 0.4 })).toBe(2);
  expect(stepBarWidth({ users: 0, rateOfEntry: null })).toBe(0);
  expect(formatElapsed(null, new Date().toISOString())).toBe('—');
});
