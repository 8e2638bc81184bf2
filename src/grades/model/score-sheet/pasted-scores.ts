import { csvRows } from '#roster/model/import/delimited-text.ts';
import type { TableRecord } from '#roster/model/import/field-matching.ts';
import { mapInSlices } from '#roster/model/import/in-slices.ts';
import { newRecord, TableRefusal } from '#roster/model/import/tabular-sheet.ts';

const LONGEST_BEGINNING = 20_000;

/** Cells copied out of a spreadsheet stand between tabs, those of a text file between commas or semicolons. */
function delimiterOf(text: string) {
  const withoutQuoted = text.slice(0, LONGEST_BEGINNING).replace(/"[^"]*("|$)/g, '');
  const [firstLine = ''] = withoutQuoted.split(/[\r\n]/, 1);
  if (firstLine.includes('\t')) return '\t';
  return firstLine.split(';').length > firstLine.split(',').length ? ';' : ',';
}

/** The rows of a pasted text that have any, one after the other. */
function* delimitedRows(text: string): Generator<string[]> {
  const body = text.replace(/^\ufeff/, '').replace(/^\s*[\r\n]/, '');
  for (const row of csvRows(body, delimiterOf(body))) {
    const cells = row.map((cell) => cell.trim());
    if (cells.some(Boolean)) yield cells;
  }
}

export const parseDelimitedScoreText = (text: string): string[][] => [...delimitedRows(text)];

const toRecord = (headers: readonly string[]) => (row: readonly string[]) =>
  newRecord(headers.map((header, column) => [header, row[column] ?? '']));

export interface PastedScores {
  headers: string[];
  records: TableRecord[];
}

/** The pasted table, its first row being the header. */
export async function readPastedScores(text: string): Promise<PastedScores> {
  const [headers, ...rows] = await mapInSlices(delimitedRows(text), (row) => row);
  if (!headers || rows.length === 0) throw new TableRefusal('至少需要一行表头和一行成绩数据。');
  return { headers, records: await mapInSlices(rows, toRecord(headers)) };
}

/** What the first rows tell, quickly enough for every change of the text. */
export function beginningOfPastedScores(text: string): PastedScores {
  const [headers = [], ...rows] = parseDelimitedScoreText(text.slice(0, LONGEST_BEGINNING));
  return { headers, records: rows.map(toRecord(headers)) };
}
