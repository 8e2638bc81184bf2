/*
 * Gives annotateScoreHistory an unsorted list of two subjects and checks percent and change in
 * order of date.
 */
import { expect, test } from 'vitest';
import type { ScoreHistoryRow } from '../contract/scores.ts';
import { annotateScoreHistory } from './score-history.ts';

const row = (occurredOn: string, subjectId: string, rawScore: number | null, fullScore = 100) =>
  ({
    examId: occurredOn,
    occurredOn,
    subjectId,
    rawScore,
    fullScore,
    scoreStatus: rawScore === null ? 'ABSENT' : 'PRESENT',
  }) as ScoreHistoryRow;

test('scores of different full marks are compared with the last one of their subject', () => {
  const rows = [
    row('2026-05-01', 'math', 90, 120),
    row('2026-04-01', 'math', null),
    row('2026-03-01', 'math', 80),
    row('2026-03-15', 'english', 61, 90),
    row('2026-06-01', 'english', 61, 0),
  ];
  // The absence in April leaves no mark, so 90 of 120, which is 75, is set against the 80 of
  // March. A full score of 0 gives no percent.
  expect(annotateScoreHistory(rows).map(({ normalizedScore, change }) => [normalizedScore, change])).toEqual([
    [80, null],
    [67.8, null],
    [null, null],
    [75, -5],
    [null, null],
  ]);
});
