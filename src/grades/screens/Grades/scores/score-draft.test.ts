import { expect, test } from 'vitest';
import { totalProblem } from '../../../model/score-check.ts';
import { draftProblem, EMPTY_DRAFT, sumOfItems, writtenScore } from './score-draft.ts';

const items = ['A', 'B', 'C'].map((code) => ({ code, fullScore: 40, selectedOption: null }));
const draft = (total: string, [A = '', B = '', C = '']: string[], reason = '复核') =>
  ({ status: 'PRESENT', total, items: { A, B, C }, reason }) as const;

test('three items with decimals add up to what a person would write', () => {
  const typed = draft('100', ['33.1', '33.2', '33.3']);
  expect(sumOfItems(typed, items)).toEqual({ sum: 99.6, difference: 0.4 });
  expect(sumOfItems({ ...typed, total: '' }, items).difference).toBeNull();
  expect(sumOfItems({ ...typed, total: '满分' }, items).difference).toBeNull();
});

test.each([
  ['99.6', ['33.1', '33.2', '33.3'], '复核', null],
  ['0', ['0', '0', '0'], '复核', null],
  ['', ['0', '0', '0'], '复核', '请填写 0 至 100 之间的有效分数。'],
  ['101', ['0', '0', '0'], '复核', '请填写 0 至 100 之间的有效分数。'],
  ['50', ['10', '41', '0'], '复核', '请填写 B 的有效逐题分数。'],
  ['50', ['10', '', '40'], '复核', '请填写 B 的有效逐题分数。'],
  ['50', ['10', '10', '10'], '复核', '逐题得分之和必须等于总分。'],
  ['0', ['0', '0', '0'], ' 错 ', '请填写修订原因（至少 2 个字）。'],
])('a total of "%s" with the items %j and the reason "%s": %s', (total, scores, reason, problem) => {
  expect(draftProblem(draft(total, scores, reason), items, (score) => totalProblem(score, 100))).toBe(problem);
});

test('the total counts for an exam that is scored as a whole', () => {
  const whole = [{ code: 'TOTAL', fullScore: 120, selectedOption: null }];
  const typed = { ...draft('92.5', []), items: { TOTAL: '80' } };
  expect(draftProblem(typed, whole, (score) => totalProblem(score, 120))).toBeNull();
  expect(writtenScore(typed, whole)).toMatchObject({ scores: { raw: 92.5 }, items: [{ code: 'TOTAL', score: 92.5 }] });
});

test('whoever was absent has no score, whatever is still typed', () => {
  const absent = { ...draft('88', ['88'], ' 请假 '), status: 'ABSENT' } as const;
  expect(writtenScore(absent, items)).toMatchObject({ scores: { raw: null }, items: [], reason: '请假' });
  expect(draftProblem({ ...EMPTY_DRAFT, reason: '缺卷' }, [], () => 'wrong')).toBeNull();
  expect(draftProblem({ ...EMPTY_DRAFT, reason: '缺'.repeat(501) }, [], () => null)).toContain('不得超过 500 个字');
});
