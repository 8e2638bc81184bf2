import { comparedStudentName } from '#roster/model/import/cell-values.ts';
import type { TableRecord } from '#roster/model/import/field-matching.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import type { StagedScoreRow } from '../../contract/score-import.ts';
import type { ScoreStatus } from '../../contract/scores.ts';
import {
  ABSENT_FLAG_VALUES,
  ABSENT_SCORE_WORDS,
  EXEMPT_SCORE_WORDS,
  hasOnlyOverFullScoreErrors,
} from '../score-import-terms.ts';
import { scoreStatusLabel } from '../score-status.ts';
import type { ScoreColumnMapping } from './score-columns.ts';
import { comparedNumber, type SheetStudent } from './sheet-students.ts';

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

/** What the sheet tells of one subject. */
export interface SubjectRows {
  importable: ScoreImportRow[];
  /** The numbers of all other rows. */
  skipped: number[];
  /** The first ones of them. */
  shownSkipped: ScoreImportRow[];
  /** The first ones whose student is known, but not what was scored. */
  unreadable: ScoreImportRow[];
  /** Why they are skipped, each reason once. */
  reasons: string[];
  /** How many of them have nothing wrong but a score above the full score. */
  overFull: number;
}

const MOST_SHOWN = 100;
const DIFFERENT_SCORES = '同一学生有不同的成绩';

/** The rows of each child who stands in several, by their place in the list. */
export async function findRepeated(students: readonly SheetStudent[]): Promise<number[][]> {
  const children = new Map<string, number[]>();
  await mapInSlices(students, ({ classGroupId, studentNo, fullName, errors }, index) => {
    if (errors.length > 0) return;
    const child = [classGroupId, comparedNumber(studentNo), comparedStudentName(fullName)].join(' ');
    const rows = children.get(child);
    if (rows) rows.push(index);
    else children.set(child, [index]);
  });
  return [...children.values()].filter(({ length }) => length > 1);
}

/**
 * What the students of the sheet scored in one subject. `students` are those of `records`, one for each, and `repeated`
 * the rows of the same child. Who has two different scores gets neither: one may be a rank, or of another exam.
 */
export async function readScoreRows(
  students: readonly SheetStudent[],
  records: readonly TableRecord[],
  columns: Pick<ScoreColumnMapping, 'score' | 'absent'>,
  fullScore: number,
  repeated: readonly number[][] = [],
): Promise<SubjectRows> {
  const found: SubjectRows = {
    importable: [],
    skipped: [],
    shownSkipped: [],
    unreadable: [],
    reasons: [],
    overFull: 0,
  };
  const cellOf = (index: number, header: string) => (header && records[index]?.[header]) || '';
  const readRow = (index: number) => readScore(cellOf(index, columns.score), cellOf(index, columns.absent), fullScore);
  /** What a row says of the score, in words; empty when it says nothing. */
  function tell(index: number): string {
    const { scoreStatus, rawScore, error } = readRow(index);
    if (error) return cellOf(index, columns.score);
    return scoreStatus === 'MISSING' ? '' : String(rawScore ?? scoreStatusLabel(scoreStatus));
  }

  const contradictions = new Map<number, string>();
  const superfluous = new Set<number>();
  for (const rows of repeated) {
    const told = rows.map(tell);
    const different = [...new Set(told)].filter(Boolean);
    const error = `${DIFFERENT_SCORES}：${different.join('、')}`;
    const kept = rows[told.findIndex(Boolean)] ?? rows[0];
    for (const row of rows) {
      if (different.length > 1) contradictions.set(row, error);
      else if (row !== kept) superfluous.add(row);
    }
  }

  const reasons = new Set<string>();
  await mapInSlices(students, (student, index) => {
    if (superfluous.has(index)) return;
    const { error: unreadable, ...score } = readRow(index);
    const error = contradictions.get(index) ?? unreadable;
    const row = { ...student, ...score, errors: error ? [...student.errors, error] : student.errors };
    if (row.errors.length === 0) {
      found.importable.push(row);
      return;
    }
    if (hasOnlyOverFullScoreErrors(row)) found.overFull += 1;
    else {
      for (const reason of row.errors) reasons.add(reason.startsWith(DIFFERENT_SCORES) ? DIFFERENT_SCORES : reason);
      if (student.errors.length === 0 && found.unreadable.length < MOST_SHOWN) found.unreadable.push(row);
    }
    if (found.shownSkipped.length < MOST_SHOWN) found.shownSkipped.push(row);
    found.skipped.push(row.rowNumber);
  });
  return { ...found, reasons: [...reasons] };
}

/** The highest number in each column. */
export async function highestScores(
  headers: readonly string[],
  records: readonly TableRecord[],
): Promise<Record<string, number>> {
  const highest = new Map(headers.map((header) => [header, 0]));
  await mapInSlices(records, (record) => {
    for (const header of headers) {
      const score = Number(record[header]);
      if (score > (highest.get(header) ?? 0)) highest.set(header, score);
    }
  });
  return Object.fromEntries(highest);
}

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
