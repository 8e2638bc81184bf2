import { cleanCellText, isLatin, normalizeHeader, normalizeHeaders } from './cell-text.ts';
import { IMPORT_FIELD_SYNONYMS } from './import-fields.ts';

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

function judgeRow(row: readonly unknown[]) {
  const tests = row.map(cleanCellText).filter(Boolean).map(nameTest);
  const weights = tests.map((names) => WEIGHTED_FORMS.find(({ forms }) => forms.some(names))?.weight ?? 0);
  return {
    isBlank: tests.length === 0,
    score: weights.reduce((sum, weight) => sum + weight, 0),
    /** Names the number or the name of a student: without that no row is taken for the header. */
    hasKey: tests.some((names) => KEY_FORMS.some(names)),
  };
}

export function headerRowScore(row: readonly unknown[]): number {
  return judgeRow(row).score;
}

/** The index of the header among the first rows, past titles; 0 when none is recognised. */
export function detectHeaderRow(rows: readonly (readonly unknown[])[], lookAhead = 10): number {
  if (rows.length < 2) return 0;
  let best: ({ index: number } & ReturnType<typeof judgeRow>) | undefined;
  rows.slice(0, lookAhead).forEach((row, index) => {
    if (!Array.isArray(row)) return;
    const judged = judgeRow(row);
    if (judged.isBlank) return;
    const isBetter =
      !best || judged.score > best.score || (judged.score === best.score && judged.hasKey && !best.hasKey);
    if (isBetter) best = { index, ...judged };
  });
  return best?.hasKey ? best.index : 0;
}

/** The same, but -1 when the first row is already a student: a number is the name of no column. */
export function findHeaderRow(rows: readonly (readonly unknown[])[]): number {
  const index = detectHeaderRow(rows);
  const row = rows[index] ?? [];
  const isStudent = !judgeRow(row).hasKey && row.some((cell) => /^\d+$/.test(cleanCellText(cell)));
  return isStudent ? -1 : index;
}
