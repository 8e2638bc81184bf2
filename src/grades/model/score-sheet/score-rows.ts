import type { TableRecord } from '#roster/model/import/field-matching.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import type { StagedScoreRow } from '../../contract/score-import.ts';
import type { ScoreStatus } from '../../contract/scores.ts';
import { ABSENT_FLAG_VALUES, ABSENT_SCORE_WORDS, EXEMPT_SCORE_WORDS } from '../score-import-terms.ts';
import type { ScoreColumnMapping } from './score-columns.ts';
import type { SheetStudent } from './sheet-students.ts';

/** A row of the sheet with its score in one subject. Only one without errors is sent to the service. */
export interface ScoreImportRow extends SheetStudent {
  scoreStatus: ScoreStatus;
  /** Of a student who was present. */
  rawScore: number | null;
}

interface ReadScore {
  scoreStatus: ScoreStatus;
  rawScore: number | null;
  error?: string;
}

const comparable = (cell: string) => cell.normalize('NFKC').trim().toLowerCase();

export function readScore(scoreCell: string, absentCell: string, fullScore: number): ReadScore {
  const score = comparable(scoreCell);
  const absent = comparable(absentCell);
  const noScore = (scoreStatus: ScoreStatus, error?: string) => ({ scoreStatus, rawScore: null, error });
  if (ABSENT_FLAG_VALUES.has(absent) || ABSENT_SCORE_WORDS.has(score)) return noScore('ABSENT');
  if (EXEMPT_SCORE_WORDS.has(score) || EXEMPT_SCORE_WORDS.has(absent)) return noScore('EXEMPT');
  if (!score) return noScore('MISSING');
  const rawScore = Number(score);
  if (!Number.isFinite(rawScore)) return noScore('MISSING', '分数无法识别（数字、缺考、免考或留空）');
  if (rawScore < 0) return noScore('MISSING', '分数不能为负数');
  if (rawScore > fullScore) return noScore('MISSING', `分数超过考试满分 ${fullScore}`);
  return { scoreStatus: 'PRESENT', rawScore };
}

/** The highest number in a column of scores; 0 when there is none. */
export const highestScore = (records: readonly TableRecord[], column: string): number =>
  records.reduce((highest, record) => Math.max(highest, Number(record[column]) || 0), 0);

/** What the students of the sheet scored in one subject. `students` are those of `records`, one for each. */
export function readScoreRows(
  students: readonly SheetStudent[],
  records: readonly TableRecord[],
  columns: Pick<ScoreColumnMapping, 'score' | 'absent'>,
  fullScore: number,
): Promise<ScoreImportRow[]> {
  return mapInSlices(students, (student, index) => {
    const cell = (header: string) => (header && records[index]?.[header]) || '';
    const { error, ...score } = readScore(cell(columns.score), cell(columns.absent), fullScore);
    return { ...student, ...score, errors: error ? [...student.errors, error] : student.errors };
  });
}

export const isImportable = ({ errors }: SheetStudent) => errors.length === 0;

export function toStagedScoreRow(row: ScoreImportRow): StagedScoreRow {
  const { rowNumber, fullName, classGroupId, className, scoreStatus } = row;
  return {
    rowNumber,
    fullName,
    classGroupId,
    className,
    scoreStatus,
    identifiers: { schoolStudentNo: row.studentNo },
    scores: { raw: row.rawScore },
    items: [],
  };
}
