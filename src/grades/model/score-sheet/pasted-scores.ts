import { readCsv } from '#roster/model/import/delimited-text.ts';
import type { TableRecord } from '#roster/model/import/field-matching.ts';
import { newRecord, TableRefusal } from '#roster/model/import/tabular-sheet.ts';

const LONGEST_BEGINNING = 20_000;

/** Cells copied out of a spreadsheet stand between tabs, those of a text file between commas or semicolons. */
function delimiterOf(text: string) {
  const withoutQuoted = text.slice(0, LONGEST_BEGINNING).replace(/"[^"]*("|$)/g, '');
  const [firstLine = ''] = withoutQuoted.split(/[\r\n]/, 1);
  if (firstLine.includes('\t')) return '\t';
  return firstLine.split(';').length > firstLine.split(',').length ? ';' : ',';
}

/** The rows of a pasted text that have any. */
export function parseDelimitedScoreText(text: string): string[][] {
  const body = text.replace(/^\ufeff/, '').replace(/^\s*[\r\n]/, '');
  if (!body.trim()) return [];
  return readCsv(body, delimiterOf(body))
    .map((row) => row.map((cell) => cell.trim()))
    .filter((row) => row.some(Boolean));
}

const toTable = (headers: string[], rows: string[][]): { headers: string[]; records: TableRecord[] } => ({
  headers,
  records: rows.map((row) => newRecord(headers.map((header, column) => [header, row[column] ?? '']))),
});

/** The pasted table, its first row being the header. */
export function readPastedScores(text: string) {
  const [headers, ...rows] = parseDelimitedScoreText(text);
  if (!headers || rows.length === 0) throw new TableRefusal('至少需要一行表头和一行成绩数据。');
  return toTable(headers, rows);
}

/** What the first rows tell, quickly enough for every change of the text. */
export function beginningOfPastedScores(text: string) {
  const [headers = [], ...rows] = parseDelimitedScoreText(text.slice(0, LONGEST_BEGINNING));
  return toTable(headers, rows);
}
