/*
 * Settles small grades and reads the outcome back as badge names, from scores through
 * decideHonours to examBadges. Covered are shared places, lines met exactly, absence and
 * exemption, and progress between grades of different size.
 */
import { expect, test } from 'vitest';
import { decideHonours, examBadges } from './exam-honours.ts';
import type { Cohort, FrozenScore } from './exam-results.ts';

const OWN = 'own-class';
const lines = { passing: 0.6, excellent: 0.85 };
const exam = (subjectName: string, fullScore: number) => ({
  ...{ id: subjectName, subjectId: subjectName, subjectName, fullScore },
});

/** Students of one class by their names, then those of another. */
const cohort = (own: Record<string, FrozenScore[]>, others: Record<string, FrozenScore[]> = {}): Cohort =>
  Object.fromEntries([
    ...Object.entries(own).map(([id, scores]) => [id, { classId: OWN, scores }]),
    ...Object.entries(others).map(([id, scores]) => [id, { classId: 'other-class', scores }]),
  ]);

/**
 * Badges come in the order of examHonourRules, not in that of the exams, so the lists expected
 * below follow the rule table.
 */
const names = (honours: Record<string, string[]> = {}, scope: 'PERSONAL' | 'CLASS' = 'PERSONAL') =>
  examBadges(scope, [{ title: '期中', isValid: true, finalizedAt: '', honours }]).map(
    ({ name, description }) => `${name} ${description.replace('期中：', '')}`,
  );

test('equal sums share a place, however their decimals add up', () => {
  const exams = [exam('语文', 120), exam('数学', 120)];
  // 88.1 + 91.2 and 88.2 + 91.1 differ in the last binary digit.
  const grade = cohort({ a: [88.1, 91.2], b: [88.2, 91.1], c: [60, 119] }, { d: [10, 10] });
  const decided = decideHonours(OWN, { exams, cohort: grade }, lines, null);
  expect(names(decided.a)).toContain('同届第一 总分');
  expect(names(decided.b)).toContain('同届第一 总分');
  // Two share the first place with 179.3, so 179 comes third and not second.
  expect(names(decided.c)).toContain('同届三甲 总分');
  expect(decided.d).toBeUndefined();
});

test('a line is reached exactly; who missed an exam has no sum, and who is exempt holds nobody back', () => {
  const exams = [exam('语文', 120), exam('数学', 100)];
  const grade = cohort({ exact: [102, 60], absent: ['ABSENT', 100], exempt: ['EXEMPT', 70] });
  const decided = decideHonours(OWN, { exams, cohort: grade }, lines, null);
  // 102 of 120 is 0.85 and 60 of 100 is 0.6, both right on the line. 语文 is missing from 单科合格
  // because an excellent result is not honoured as a pass as well.
  expect(names(decided.exact)).toEqual([
    '同届第一 总分',
    '单科第一 语文',
    '单科三甲 数学',
    '单科优秀 语文',
    '总分合格 总分',
    '单科合格 数学',
    '科科合格 总分',
  ]);
  expect(names(decided.absent)).toEqual(['单科第一 数学', '单科优秀 数学']);
  // In 数学 the lowest share is 0.6, so all passed. In 语文 the absent student counts as 0 for that,
  // yet stays out of the average, which is 102 of 120.
  expect(names(decided[OWN], 'CLASS')).toEqual(['单科全员合格 数学', '单科优秀班 语文']);
});

test('progress is what part of the grade was overtaken, also when the grade has grown', () => {
  const exams = [exam('数学', 100)];
  const grade = (scores: number[]) =>
    cohort(Object.fromEntries(scores.slice(0, 5).map((score, index) => [`s${index}`, [score]])), {
      ...Object.fromEntries(scores.slice(5).map((score, index) => [`n${index}`, [score]])),
    });
  const before = grade([50, 90, 80, 70, 60]);
  const now = grade([80, 90, 75, 70, 60, 10, 11, 12, 13, 14]);
  // s0 rises by 4/5 - 1/10 = 0.7 and s3 by 2/5 - 3/10 = 0.1, which just reaches the lowest step.
  const decided = decideHonours(OWN, { exams, cohort: now }, lines, { exams, cohort: before });
  const progress = (id: string) => names(decided[id]).find((name) => /进步|跃升|飞跃/.test(name));
  // From the last of five to the second of ten; the others hold their part, and the fourth of ten was third of five.
  expect(['s0', 's1', 's2', 's3'].map(progress)).toEqual(['单科飞跃 数学', undefined, undefined, '单科进步 数学']);
  // The class has also risen by 0.2 on average, but the first rule of the family that holds shuts
  // out 单科齐进步.
  expect(names(decided[OWN], 'CLASS')).toContain('单科第一班 数学');
});
