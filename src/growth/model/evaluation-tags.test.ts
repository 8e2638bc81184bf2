/*
 * Checks the built-in tags by their counts and signs, then the two helpers that put rules in
 * order. The first test pins the size of the table, so a tag added or taken out has to be matched
 * here.
 */
import { expect, test } from 'vitest';
import { preferenceDefaults } from '#shell/preferences/model/preference-keys.ts';
import { evaluationTemplateCatalogue, groupRulesByEvaluationTag, rulesByClassUsage } from './evaluation-tags.ts';

test('the catalogue praises in 36 ways and asks for better in 12', () => {
  const countOf = (tone: string, category: string) =>
    evaluationTemplateCatalogue.filter((tag) => tag.tone === tone && tag.category === category).length;
  expect([...'德智体美劳'].map((category) => [countOf('PRAISE', category), countOf('IMPROVE', category)])).toEqual([
    [8, 4],
    [10, 3],
    [6, 2],
    [5, 1],
    [7, 2],
  ]);
  // A doubled code would shrink the set: 36 and 12 make 48 only if none is used twice.
  expect(new Set(evaluationTemplateCatalogue.map(({ code }) => code)).size).toBe(48);
  expect(evaluationTemplateCatalogue.every(({ tone, beanDelta }) => beanDelta > 0 === (tone === 'PRAISE'))).toBe(true);
});

test('rules stand under their dimension, strangers last, the most used first', () => {
  const rules = [
    { category: '心理', classCount: 1 },
    { category: '劳', classCount: 0 },
    { category: '德', classCount: 3 },
  ];
  const groups = groupRulesByEvaluationTag(preferenceDefaults['personal.evaluation.tags'], rules);
  // 心理 is no tag's id, so it makes the last group and lends it its own name.
  expect(groups.map(({ tag }) => tag.label)).toEqual(['思想品德', '劳动实践', '心理']);
  expect(rulesByClassUsage(rules).map(({ category }) => category)).toEqual(['德', '心理']);
});
