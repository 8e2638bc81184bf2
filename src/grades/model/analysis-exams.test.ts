/*
 * Checks examsForAnalysis on one fixed list and hands its result on to defaultComparison.
 */
import { expect, test } from 'vitest';
import type { Exam } from '../contract/exams.ts';
import { defaultComparison, examsForAnalysis } from './analysis-exams.ts';

const exam = (id: string, subjectCode: string, occurredOn: string, classGroupIds: string[], scoreCount = 45) =>
  ({ id, subjectCode, subjectName: subjectCode, occurredOn, classGroupIds, scoreCount, status: 'READY' }) as Exam;

/**
 * Has a scoreCount of 0, so it stays in only because its id is that of the current exam.
 */
const current = exam('current', 'MATH', '2026-05-07', ['初二3班'], 0);
const exams = [
  current,
  exam('math of 初一', 'MATH', '2026-04-20', ['初一1班']),
  exam('math', 'MATH', '2026-03-26', ['初二3班', '初二4班']),
  exam('english without scores', 'ENGLISH', '2026-05-06', ['初二3班'], 0),
  exam('english of 初一', 'ENGLISH', '2026-05-05', ['初一1班']),
  exam('english', 'ENGLISH', '2026-04-01', ['初二3班']),
  exam('physics of 初三', 'PHYSICS', '2026-04-01', ['初三1班']),
];

test('an exam is seen beside those of its own classes, where there are any', () => {
  const used = examsForAnalysis(exams, current);
  expect(used.map(({ id }) => id)).toEqual(['current', 'math of 初一', 'math', 'english', 'physics of 初三']);
  expect(defaultComparison(used, current)?.id).toBe('math');
  // No earlier MATH exam has 初三1班, so the first of comparableEarlierExams is taken, here the one
  // of 2026-04-20 and not that of 2026-03-26.
  expect(defaultComparison(used, exam('other', 'MATH', '2026-05-07', ['初三1班']))?.id).toBe('math of 初一');
});
