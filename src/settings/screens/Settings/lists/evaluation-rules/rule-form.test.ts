/*
 * Pins down how a rule becomes form texts and then a draft, which input is refused, and how a rule
 * is summed up in words. The tests run on plain values, with one stored rule as the shared
 * fixture.
 */
import { expect, test } from 'vitest';
import type { GrowthRule } from '#growth/contract/growth-rules.ts';
import { newGrowthRuleForm } from '#growth/parts/GrowthRuleFields.tsx';
import { draftOfForm, formOfRule, growthRuleSummary } from './rule-form.ts';

/**
 * dimensionKey is null on purpose of the first test: the draft is expected to say 'MORAL' all the
 * same, so it must be worked out from the rest of the rule.
 */
const rule: GrowthRule = {
  id: 'rule',
  classGroupId: 'class',
  code: 'EVAL-MORAL-01',
  name: '诚实守信',
  growthValueDelta: 2,
  beanDelta: 0,
  dimensionKey: null,
  category: '德',
  tone: 'PRAISE',
  summaryTerm: '诚实守信',
  icon: 'Handshake',
  status: 'ACTIVE',
  revision: 1,
  version: 3,
};

test('an edited rule keeps what the dialog does not show', () => {
  // Version 3 has to return as expectedVersion 3, the text '-1' as the number -1, and the reason
  // without its blanks. Tone, icon and summary term come through unchanged.
  expect(draftOfForm('class', { ...formOfRule(rule), beanDelta: '-1', reason: ' 调整 ' }, rule)).toEqual({
    classId: 'class',
    code: 'EVAL-MORAL-01',
    name: '诚实守信',
    growthValueDelta: 2,
    beanDelta: -1,
    dimensionKey: 'MORAL',
    category: '德',
    tone: 'PRAISE',
    summaryTerm: '诚实守信',
    icon: 'Handshake',
    expectedVersion: 3,
    reason: '调整',
  });
});

test('a form that says too little is not sent', () => {
  // Complete as it stands, so each refusal below is due to the one change made to it.
  const whole = {
    ...newGrowthRuleForm,
    code: 'ACTIVE',
    name: '积极发言',
    dimensionKey: 'INTELLECTUAL',
    reason: '新增',
  };
  const refusalOf = (change: Partial<typeof whole>) => {
    try {
      // A draft is an object and therefore truthy, so this yields '' when nothing was refused.
      return draftOfForm('class', { ...whole, ...change }) && '';
    } catch (error) {
      return (error as Error).message;
    }
  };
  // One empty amount is accepted as long as the other still counts.
  expect(refusalOf({ beanDelta: '' })).toBe('');
  // '新增' passes and '新 ' does not, though both have two characters: the blank is not counted.
  expect(refusalOf({ reason: '新 ' })).toContain('创建原因');
  expect(refusalOf({ dimensionKey: '' })).toContain('五育维度');
  // In turn a fraction, a zero beside an empty amount, and a lone minus sign.
  for (const change of [{ growthValueDelta: '1.5' }, { growthValueDelta: '0', beanDelta: '' }, { beanDelta: '-' }]) {
    expect(refusalOf(change)).toContain('必须是整数');
  }
});

test('a rule is summed up by what it moves', () => {
  const summaries = [
    [2, 0],
    [-1, -1],
    [0, 3],
  ].map(([growthValueDelta = 0, beanDelta = 0]) => growthRuleSummary({ ...rule, growthValueDelta, beanDelta }));
  // Zero 成长值 is still named, as in [0, 3], whereas zero 星粒 is left out, as in [2, 0].
  expect(summaries).toEqual(['成长值 +2', '成长值 -1 · 星粒 -1', '成长值 0 · 星粒 +3']);
});
