/*
 * Checks that `dutySheetFault` accepts only a blank roster that agrees with its mapping, and
 * otherwise says in words what is wrong. The refused cases start from the valid rows or flags and
 * alter them, so each message can be traced to one difference.
 */
import { expect, test } from 'vitest';
import { type DutySheet, dutySheetFault } from './duty-sheet.ts';

const sheet = (rows: string[][], faults: Partial<DutySheet> = {}): DutySheet => ({
  rows,
  isHidden: false,
  hasFormulas: false,
  hasNotes: false,
  ...faults,
});
const head = ['事项', '周一', '周二'];
/**
 * Has `\r\n` where the mapping below has `\n`: line endings alone must not count as a difference.
 */
const rules = ['规则', '先扫后拖\r\n工具归位'];
const blank = [head, ['扫地'], ['擦黑板'], rules];
const faultOf = (...sheets: DutySheet[]) =>
  dutySheetFault(sheets, {
    kind: 'DUTY_ROSTER',
    schemaVersion: 1,
    cycleDays: 2,
    layout: { tasks: ['扫地', '擦黑板'], rules: '先扫后拖\n工具归位', remarks: '', cellNotes: [] },
  });

test('a blank roster fits what describes it, empty sheets beside it do no harm', () => {
  expect(faultOf(sheet(blank), sheet([]))).toBeUndefined();
});

// Rows are counted from 1 with the heading, so the first task is in row 2. Heading, two tasks and
// rules fill four rows, which makes a stray name below them row 5.
test.each<[fault: string, sheets: DutySheet[], says: RegExp]>([
  ['a hidden sheet', [sheet(blank), sheet([], { isHidden: true })], /隐藏/],
  ['formulas', [sheet(blank, { hasFormulas: true })], /公式/],
  ['a second sheet', [sheet(blank), sheet([['张三']])], /一张/],
  ['a day too many', [sheet([[...head, '周三'], ...blank.slice(1)])], /首行应为“事项、周一、周二”/],
  ['another order', [sheet([head, ['擦黑板'], ['扫地'], rules])], /第 2 行的事项应为“扫地”/],
  ['a student', [sheet([head, ['扫地', '', '张三'], ['擦黑板'], rules])], /第 2 行已有安排/],
  ['other rules', [sheet([head, ['扫地'], ['擦黑板'], ['规则', '先拖后扫']])], /规则/],
  ['no rules', [sheet(blank.slice(0, 3))], /规则/],
  ['remarks nobody wrote down', [sheet([...blank, ['备注', '张三常迟到']])], /备注/],
  ['names below', [sheet([...blank, ['张三']])], /第 5 行起/],
])('%s is refused in words', (_, sheets, says) => {
  expect(faultOf(...sheets)).toMatch(says);
});
