/*
 * Checks how the rules of a class are merged with the built-in tags, and how waiting entries and
 * repeated praise are read from the merged rows.
 */
import { expect, test } from 'vitest';
import { countWaiting, mergeEvaluationRuleTemplates, summariseStudent } from './evaluation-rows.ts';

/**
 * The code has blanks around it and small letters on purpose: it must still match its tag.
 */
const rule = {
  id: 'r1',
  code: ' eval-moral-01 ',
  name: '说到做到',
  category: '智',
  tone: 'IMPROVE' as const,
  growthValueDelta: 5,
  beanDelta: 0,
  dimensionKey: null,
  summaryTerm: null,
  icon: null,
  status: 'ACTIVE',
};

test('a rule of the class takes the place of its tag, and keeps term and icon where it has none', () => {
  const use = { ruleId: 'r1', studentCount: 2, classCount: 7 };
  const rows = mergeEvaluationRuleTemplates([rule], [use]);
  expect(rows).toHaveLength(48);
  // The dimension follows the category of the rule, although the next tag of the same group stays
  // with MORAL. Term and icon are null in the rule and come from the tag.
  expect(rows[0]).toEqual({
    ...{ ruleId: 'r1', code: 'EVAL-MORAL-01', name: '说到做到', category: '智', tone: 'IMPROVE' },
    ...{ growthValueDelta: 5, beanDelta: 0, dimensionKey: 'INTELLECTUAL', studentCount: 2, classCount: 7 },
    ...{ summaryTerm: '诚实守信', icon: 'Handshake' },
  });
  expect(rows[1]).toMatchObject({ code: 'EVAL-MORAL-02', ruleId: null, dimensionKey: 'MORAL', studentCount: 0 });
});

test('a rule that the class has added appears, a tag that it has deleted is gone until it is added again', () => {
  const own = { ...rule, id: 'r2', code: 'OWN', name: '积极发言' };
  const deleted = { ...rule, status: 'RETIRED' };
  const rows = mergeEvaluationRuleTemplates([own, deleted, { ...own, code: 'OLD', status: 'RETIRED' }]);
  // One tag is gone and one rule is added, so the number stays at 48. The retired rule without a
  // tag adds no row.
  expect(rows).toHaveLength(48);
  expect(rows[0]?.code).toBe('EVAL-MORAL-02');
  expect(rows.at(-1)).toMatchObject({ code: 'OWN', ruleId: 'r2', summaryTerm: '积极发言', icon: 'Tag' });
  // With an active and a retired rule under one code, the active one wins.
  expect(mergeEvaluationRuleTemplates([{ ...rule, id: 'r3' }, deleted])[0]).toMatchObject({ ruleId: 'r3' });
});

test('what waits to be sent counts for its own row, and repeated praise makes a term', () => {
  // Nothing is stored yet, so the counts come from these codes alone.
  const waiting = ['EVAL-MORAL-05', 'EVAL-MORAL-05', 'EVAL-LABOR-05', 'EVAL-MORAL-I1', 'EVAL-MORAL-I1'];
  const rows = countWaiting(
    mergeEvaluationRuleTemplates([]),
    waiting.map((code) => ({ code, ruleId: null })),
  );
  expect(
    rows.filter(({ studentCount }) => studentCount > 0).map(({ name, studentCount }) => [name, studentCount]),
  ).toEqual([
    ['帮助同学', 2],
    ['主动帮助老师', 1],
    ['上课迟到', 2],
  ]);
  // Praise given twice yields its term, while the one given once yields none.
  const { praised, toImprove } = summariseStudent(rows);
  expect([praised, toImprove.map(({ name }) => name)]).toEqual([['乐于助人'], ['上课迟到']]);
});
