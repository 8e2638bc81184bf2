import { cleanCellText, isLatin, normalizeHeader, normalizeHeaders } from './cell-text.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';
import { isRank, isScoreWord, isSubject, subjectsAbove } from './subject-headers.ts';

const { studentNo, fullName, gender, academicGroup, residencyType, dormitory, classPositions } = IMPORT_FIELD_SYNONYMS;

export const BOARDING_HEADER_SYNONYMS = ['寄宿/走读', '寄宿', 'boardingstatus'];

/** How much a cell speaks for its row being the header. The first list that knows the cell counts. */
export const HEADER_ROW_WEIGHTS: readonly (readonly [synonyms: readonly string[], weight: number])[] = [
  [studentNo, 5],
  [fullName, 5],
  [gender, 3],
  [academicGroup, 1],
  [BOARDING_HEADER_SYNONYMS, 1],
  [residencyType, 1],
  [dormitory, 1],
  [classPositions, 1],
];

const WEIGHTED_FORMS = HEADER_ROW_WEIGHTS.map(([synonyms, weight]) => ({ forms: normalizeHeaders(synonyms), weight }));
const KEY_FORMS = normalizeHeaders([...studentNo, ...fullName]);

/** Latin synonyms count as whole words: Student ID and studentNo name a column, David does not. */
function nameTest(cell: string) {
  const form = normalizeHeader(cell);
  const words = cell
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .match(/[a-z0-9]+/g);
  const wordsAndPairs = new Set(words?.flatMap((word, index) => [word, (words[index - 1] ?? '') + word]));
  return (synonym: string) => (isLatin(synonym) ? wordsAndPairs.has(synonym) : form.includes(synonym));
}

/** 姓名* and 学号（8 位） are still 姓名 and 学号. */
const isKeyWord = (cell: string) => KEY_FORMS.includes(normalizeHeader(cell.replace(/\([^()]*\)|\*/g, '')));

const isNumber = (cell: string) => /^\d+$/.test(cell);

function judgeRow(row: readonly unknown[]) {
  const cells = row.map(cleanCellText).filter(Boolean);
  const tests = cells.map(nameTest);
  const weights = tests.map((names) => WEIGHTED_FORMS.find(({ forms }) => forms.some(names))?.weight ?? 0);
  const keys = tests.filter((names) => KEY_FORMS.some(names)).length;
  /** How surely it names the number or the name of a student: without that no row is taken for the header. */
  const key = cells.some(isKeyWord) ? 2 : Math.min(keys, 2);
  return {
    isBlank: cells.length === 0,
    score: weights.reduce((sum, weight) => sum + weight, 0),
    key,
    /** A number is the name of no column. */
    isData: key === 0 && cells.some(isNumber),
    isStudent: key === 0 && cells.some(isNumber) && !cells.every(isNumber),
  };
}

export function headerRowScore(row: readonly unknown[]): number {
  return judgeRow(row).score;
}

/** Nobody is called 姓名: with such a cell a row is a header, whatever the others are called. */
export const isSurelyHeader = (row: readonly string[]): boolean => row.map(cleanCellText).some(isKeyWord);

/** The index of the header among the first rows, past titles; 0 when none is recognised. */
export function detectHeaderRow(rows: readonly (readonly unknown[])[], lookAhead = 10): number {
  if (rows.length < 2) return 0;
  let best: ({ index: number } & ReturnType<typeof judgeRow>) | undefined;
  let isBelowStudents = false;
  rows.slice(0, lookAhead).forEach((row, index) => {
    if (!Array.isArray(row)) return;
    const judged = judgeRow(row);
    // Below a student, 学号待定 is a remark.
    if (judged.isBlank || (isBelowStudents && judged.key < 2)) return;
    isBelowStudents ||= judged.isStudent;
    const isBetter = !best || judged.score > best.score || (judged.score === best.score && judged.key > best.key);
    if (isBetter) best = { index, ...judged };
  });
  return best?.key ? best.index : 0;
}

/** The same, but -1 when the first row is already a student. */
export function findHeaderRow(rows: readonly (readonly unknown[])[]): number {
  const index = detectHeaderRow(rows);
  return judgeRow(rows[index] ?? []).isData ? -1 : index;
}

const isSame = (cell: string, other: string) => normalizeHeader(cell) === normalizeHeader(other);

/** What stands below a header without being one. */
const isValue = (cell: string) => isNumber(cell) || /^[男女]$/.test(cell);

/** Whether two rows name the columns together, as 住宿 above 类型 and 宿舍号, with 学号 beside them in either row. */
function isOneHeader(upper: readonly string[], lower: readonly string[]): boolean {
  const subjects = subjectsAbove(upper, lower.length);
  return (
    lower.some((cell, column) => cell && (!upper[column] || (subjects[column] && isScoreWord(cell)))) &&
    upper.every((cell, column) => !isKeyWord(cell) || !lower[column] || isSame(cell, lower[column])) &&
    ![...upper, ...lower].some(isValue)
  );
}

const isField = (cell = '') => WEIGHTED_FORMS.some(({ forms }) => forms.some(nameTest(cell)));

/** A column that tells something of the child, whatever subject it stands under. */
export const isOfStudent = (cell: string) =>
  isField(cell) || /^(序号|座号|年级|(所在|行政)?班[级别]|学校|考场|备注)$/.test(cell);

/** Below 名次 these are ranks, too. */
const isWhereRanked = (cell: string) => /^(班级?|年?级|[全学]?校|区)$/.test(cell);

/** 成绩 and 名次 under 语文 are 语文成绩 and 语文名次; everything else keeps the name that tells more. */
function joinNames(upper: readonly string[], lower: readonly string[]): string[] {
  const columnCount = Math.max(upper.length, lower.length);
  const subjects = subjectsAbove(upper, columnCount);
  const labels = upper.filter(Boolean);
  // 语文成绩 above the whole table says nothing of a column 小组.
  const isTitle = labels.length === 1 && isOfStudent(lower[upper.findIndex(Boolean)] ?? '');
  return Array.from({ length: columnCount }, (_, column) => {
    const [above = '', below = '', subject = ''] = [upper[column], lower[column], subjects[column]];
    const isOfSubject = subject && below && !isOfStudent(below) && (!isTitle || isScoreWord(below));
    if (isOfSubject) return isSubject(below) || below.startsWith(subject) ? below : subject + below;
    const group = upper.slice(0, column + 1).findLast(Boolean) ?? '';
    if (isRank(group) && isWhereRanked(below)) return below + group;
    return [below, above].find(isField) ?? (below || above);
  });
}

const MOST_HEADER_ROWS = 3;

interface Header {
  names: string[];
  /** Where the students begin. */
  end: number;
}

/**
 * 语文 below 期中考试 and again below 期末考试 becomes 语文（期中考试） and 语文（期末考试）. Columns that nothing above
 * tells apart keep their name.
 */
export function tellApart({ names, end }: Header, rows: readonly (readonly unknown[])[]): string[] {
  const above = rows.slice(Math.max(end - 1 - MOST_HEADER_ROWS, 0), Math.max(end - 1, 0)).reverse();
  const labelsOf = (row: readonly unknown[], columns: readonly number[]) => {
    const cells = Array.from(row, cleanCellText);
    const labels = columns.map((column) => cells.slice(0, column + 1).findLast(Boolean) ?? '');
    return new Set(labels.filter((label) => label && !isOfStudent(label))).size === columns.length ? labels : null;
  };
  const forms = names.map(normalizeHeader);
  const repeated = new Set(forms.filter((form, column) => form && forms.indexOf(form) !== column));
  const told = [...names];
  for (const form of repeated) {
    const columns = forms.flatMap((other, column) => (other === form ? column : []));
    const labels = !isOfStudent(form) && above.map((row) => labelsOf(row, columns)).find(Boolean);
    if (!labels) continue;
    for (const [index, column] of columns.entries()) told[column] += `（${labels[index]}）`;
  }
  return told;
}

/** The names of the columns: many lists group them, and name them in several rows. */
export function readHeader(rows: readonly (readonly unknown[])[], index: number): Header {
  const textsOf = (at: number) => Array.from(rows[at] ?? [], cleanCellText);
  const header = textsOf(index);
  const parts = [header];
  if (header.some(isKeyWord)) {
    let above = header;
    while (parts.length < MOST_HEADER_ROWS) {
      const below = textsOf(index + parts.length);
      if (!isOneHeader(above, below)) break;
      parts.push(below);
      above = Array.from(
        { length: Math.max(above.length, below.length) },
        (_, column) => below[column] || above[column] || '',
      );
    }
  }
  const names = parts.reduceRight((lower, upper) => joinNames(upper, lower));

  // A title above the header has nothing to do with its columns.
  const above = textsOf(index - 1);
  const isOfSubjects = subjectsAbove(above, above.length).some(Boolean);
  const isOfGroups =
    above.filter(Boolean).length > 1 &&
    above.some((cell, column) => cell && (!header[column] || isSame(cell, header[column])));
  const isGroups = (isOfSubjects || isOfGroups) && isOneHeader(above, header);
  return { names: isGroups ? joinNames(above, names) : names, end: index + parts.length };
}
