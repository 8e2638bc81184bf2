import type { ExamScore } from '../../contract/scores.ts';

/** How absent students count: not at all, with 0, or with a score that the teacher names. */
export type AbsenceStrategy = 'exclude' | 'zero' | 'custom';

/** Who a row is about. */
export type StudentOfRow = Pick<ExamScore, 'studentId' | 'studentNo' | 'fullName' | 'gender' | 'className'>;

export type ScoredRow = ExamScore & { rawScore: number };

export const studentOf = ({ studentId, studentNo, fullName, gender, className }: StudentOfRow): StudentOfRow => ({
  studentId,
  studentNo,
  fullName,
  gender,
  className,
});

/** The key by which a student is found in another exam. Empty when the row doesn't say who it is. */
export const studentKey = ({ studentId, studentNo }: Pick<StudentOfRow, 'studentId' | 'studentNo'>) =>
  studentId || studentNo;

/** Only these rows are ranked and matched. */
export const isScored = (row: ExamScore): row is ScoredRow => row.scoreStatus === 'PRESENT' && row.rawScore !== null;

/** What goes into means, rates and distributions. */
export function countedScores(
  rows: readonly ExamScore[],
  strategy: AbsenceStrategy = 'exclude',
  customAbsentScore = 0,
): number[] {
  const ofAbsent = strategy === 'custom' ? customAbsentScore : 0;
  return rows.flatMap((row) => {
    if (isScored(row)) return row.rawScore;
    return row.scoreStatus === 'ABSENT' && strategy !== 'exclude' ? ofAbsent : [];
  });
}

export function roundTo(value: number, decimals = 2): number {
  const factor = 10 ** decimals;
  return Math.round((value + Number.EPSILON) * factor) / factor;
}

/** 0.8571 as 85.7%. */
export const formatRate = (fraction: number | null) =>
  fraction === null ? '—' : `${(Math.round(fraction * 1000) / 10).toFixed(1)}%`;

export const formatValue = (value: number | null, suffix = '') => (value === null ? '—' : `${value}${suffix}`);
