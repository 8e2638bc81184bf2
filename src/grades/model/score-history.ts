import type { ScoreHistoryRow } from '../contract/scores.ts';
import { roundTo } from './statistics/score-rows.ts';

export interface AnnotatedScore extends ScoreHistoryRow {
  /** In percent of the full score; null for whoever has no score. */
  normalizedScore: number | null;
  /** Since the subject's last score, in percentage points; null for the first one. */
  change: number | null;
}

const compareTexts = (a: string, b: string) => (a < b ? -1 : Number(a > b));

const percentOf = ({ scoreStatus, rawScore, fullScore }: ScoreHistoryRow) =>
  scoreStatus === 'PRESENT' && rawScore !== null && fullScore > 0 ? (rawScore / fullScore) * 100 : null;

/** A student's exams in their order, each against the subject's score before. */
export function annotateScoreHistory(rows: readonly ScoreHistoryRow[]): AnnotatedScore[] {
  const lastOfSubject = new Map<string, number>();
  return [...rows]
    .sort((a, b) => compareTexts(a.occurredOn, b.occurredOn) || compareTexts(a.examId, b.examId))
    .map((row) => {
      const percent = percentOf(row);
      if (percent === null) return { ...row, normalizedScore: null, change: null };
      const before = lastOfSubject.get(row.subjectId);
      lastOfSubject.set(row.subjectId, percent);
      const normalizedScore = roundTo(percent, 1);
      return { ...row, normalizedScore, change: before === undefined ? null : roundTo(normalizedScore - before, 1) };
    });
}
