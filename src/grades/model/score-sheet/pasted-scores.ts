import { csvRows, typedRows } from '#roster/model/import/delimited-text.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { buildSheet, NO_LIMITS, TableRefusal, type TabularSheet } from '#roster/model/import/tabular-sheet.ts';

const LONGEST_BEGINNING = 20_000;

/** Cells copied out of a spreadsheet stand between tabs, those of a text file between commas or semicolons. */
function delimiterOf(text: string) {
  const withoutQuoted = text.slice(0, LONGEST_BEGINNING).replace(/"[^"]*("|$)/g, '');
  // A title above the table has none.
  const line = withoutQuoted.split(/[\r\n]/).find((line) => /[\t,;]/.test(line)) ?? '';
  if (line.includes('\t')) return '\t';
  return line.split(';').length > line.split(',').length ? ';' : ',';
}

/** The rows of a pasted text that have any, one after the other. */
function* delimitedRows(text: string): Generator<string[]> {
  const body = text.replace(/^\ufeff/, '').replace(/^\s*[\r\n]/, '');
  for (const row of typedRows(body) ?? csvRows(body, delimiterOf(body))) {
    const cells = row.map((cell) => cell.trim());
    if (cells.some(Boolean)) yield cells;
  }
}

export const parseDelimitedScoreText = (text: string): string[][] => [...delimitedRows(text)];

const buildPasted = (rows: string[][]) => buildSheet({ name: '粘贴内容', rows }, NO_LIMITS, true);

export async function readPastedScores(text: string): Promise<TabularSheet> {
  const sheet = buildPasted(await mapInSlices(delimitedRows(text), (row) => row));
  if (!sheet) throw new TableRefusal('至少需要一行表头和一行成绩数据。');
  return sheet;
}

/** What the first rows tell, quickly enough for every change of the text; null while there is only a header. */
export const beginningOfPastedScores = (text: string): TabularSheet | null =>
  buildPasted(parseDelimitedScoreText(text.slice(0, LONGEST_BEGINNING)));
