import { normalizeHeader } from '#roster/model/import/cell-text.ts';
import { findBestHeader, findStudentNoHeader } from '#roster/model/import/field-matching.ts';
import { GRADE_SUBJECTS } from '../grade-subjects.ts';
import {
  SCORE_COLUMN_SUFFIXES,
  SCORE_HEADER_ALIASES,
  SCORE_IMPORT_FIELD_LABELS,
  type ScoreImportField,
} from '../score-import-terms.ts';

/** The header of the column that holds each field; empty when it is not imported. */
export type ScoreColumnMapping = Record<ScoreImportField, string>;

export const SCORE_IMPORT_FIELDS = Object.keys(SCORE_IMPORT_FIELD_LABELS) as ScoreImportField[];
export const NO_COLUMNS: ScoreColumnMapping = { studentNo: '', name: '', className: '', score: '', absent: '' };

/** School offices put ranks and averages between the scores: 班级排名 is no class, 成绩排名 no score. */
const withoutRanks = (headers: readonly string[]) =>
  headers.filter((header) => !/排名|名次|位次|人数|平均|均分|等级/.test(normalizeHeader(header)));

const NOTHING_USED: ReadonlySet<string> = new Set();

/** 数学, or else the first of 数学成绩, 数学得分 … */
export function findSubjectScoreColumn(headers: readonly string[], subjectName: string, used = NOTHING_USED): string {
  const subject = normalizeHeader(subjectName);
  if (!subject) return '';
  const named = headers.filter((header) => !used.has(header));
  const withSuffix = SCORE_COLUMN_SUFFIXES.map((suffix) => subject + suffix);
  return (
    named.find((header) => normalizeHeader(header) === subject) ??
    named.find((header) => withSuffix.includes(normalizeHeader(header))) ??
    ''
  );
}

/** 语文成绩 is no score in 数学, but 物理成绩 may be one in 物理实验. */
const withoutOthers = (headers: readonly string[], subjectName: string) =>
  headers.filter((header) => {
    const named = GRADE_SUBJECTS.find(({ name }) => normalizeHeader(header).startsWith(name))?.name;
    return !named || !subjectName.trim() || subjectName.includes(named);
  });

/** Which column holds which field. No column serves two. */
export function detectScoreColumns(headers: readonly string[], subjectHint = ''): ScoreColumnMapping {
  const usable = withoutRanks(headers);
  const used = new Set<string>();
  const mapping = { ...NO_COLUMNS };
  for (const field of SCORE_IMPORT_FIELDS) {
    let header = '';
    if (field === 'studentNo') header = findStudentNoHeader(usable, used);
    if (field === 'score') header = findSubjectScoreColumn(usable, subjectHint, used);
    const others = field === 'score' ? withoutOthers(usable, subjectHint) : usable;
    header ||= findBestHeader(others, SCORE_HEADER_ALIASES[field], used);
    mapping[field] = header;
    used.add(header);
  }
  return mapping;
}

export interface SubjectScoreColumn {
  subjectName: string;
  scoreColumn: string;
}

/** The score column of each subject that the sheet has: its plain total before 数学期中成绩 or 英语听力成绩. */
export function detectSubjectScoreColumns(headers: readonly string[]): SubjectScoreColumn[] {
  const usable = withoutRanks(headers);
  const found: SubjectScoreColumn[] = [];
  for (const { name: subjectName } of GRADE_SUBJECTS) {
    const isLoose = (header: string) => {
      const text = normalizeHeader(header);
      return text.startsWith(subjectName) && SCORE_COLUMN_SUFFIXES.some((suffix) => text.endsWith(suffix));
    };
    const scoreColumn = findSubjectScoreColumn(usable, subjectName) || usable.find(isLoose);
    const isTaken = found.some((one) => one.scoreColumn === scoreColumn);
    if (scoreColumn && !isTaken) found.push({ subjectName, scoreColumn });
  }
  return found;
}

/** Says of each column that was chosen for several fields that it was. */
export function findDuplicateColumnMappings(mapping: ScoreColumnMapping): string[] {
  const chosen = SCORE_IMPORT_FIELDS.map((field) => mapping[field]).filter(Boolean);
  const repeated = new Set(chosen.filter((header, index) => chosen.indexOf(header) !== index));
  return [...new Set(chosen)]
    .filter((header) => repeated.has(header))
    .map((header) => `字段“${header}”被重复匹配，请为每个字段选择不同列`);
}

/** The sheet that looks most like scores: files often begin with a cover. */
export function pickScoreSheet<Sheet extends { headers: string[] }>(sheets: readonly Sheet[], subjectHint = '') {
  const likeness = ({ headers }: Sheet) => {
    const { studentNo, name, score, className } = detectScoreColumns(headers, subjectHint);
    return [studentNo, name, score].filter(Boolean).length + (className ? 0.25 : 0);
  };
  const likenesses = sheets.map(likeness);
  return sheets[likenesses.indexOf(Math.max(...likenesses))];
}
