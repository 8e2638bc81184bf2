import { read, set_cptable, utils, type WorkSheet, writeXLSX } from '@e965/xlsx';
import { decodeTextFile, detectDelimiter, readCsv } from './delimited-text.ts';
import { sha256 } from './sha256.ts';
import {
  buildSheet,
  DEFAULT_TABULAR_LIMITS,
  type ParsedWorkbook,
  type TabularLimits,
  type TextRow,
} from './tabular-sheet.ts';

// Files older than Unicode, as some school systems still write them, are in the code page of Chinese Windows.
const CODE_PAGES: Record<number, string> = { 1200: 'utf-16le', 65001: 'utf-8', 950: 'big5' };
set_cptable({
  utils: {
    decode: (codePage: number, bytes: ArrayLike<number>) =>
      new TextDecoder(CODE_PAGES[codePage] ?? 'gb18030').decode(Uint8Array.from(bytes)),
  },
});

const EXACT_DIGITS = 15;

/** A cell as the sheet shows it, except that a long number keeps the digits that 2.02601E+11 hides. */
function cellText({ t: type, v: value, w: shown }: { t?: string; v?: unknown; w?: string }): string {
  const isHidden = type === 'n' && /e\+/i.test(shown ?? '');
  if (isHidden && Number.isInteger(value) && String(value).length <= EXACT_DIGITS) return String(value);
  return shown ?? String(value ?? '');
}

/** The rows that hold something, from the first used column on. Only cells that exist are looked at. */
function textRows(sheet: WorkSheet): TextRow[] {
  const rows: string[][] = [];
  let firstColumn = Number.POSITIVE_INFINITY;
  sheet['!data']?.forEach((cells, rowIndex) => {
    const row: string[] = [];
    cells?.forEach((cell, column) => {
      const text = cell ? cellText(cell) : '';
      if (!text.trim()) return;
      row[column] = text;
      firstColumn = Math.min(firstColumn, column);
    });
    if (row.length > 0) rows[rowIndex] = row;
  });
  // One dormitory over the rows of its six students belongs to all of them.
  for (const { s: start, e: end } of sheet['!merges'] ?? []) {
    const text = rows[start.r]?.[start.c];
    if (text === undefined || start.c !== end.c) continue;
    for (const row of rows.slice(start.r + 1, end.r + 1)) if (row) row[start.c] = text;
  }
  return rows.flatMap((row) => [row.slice(firstColumn)]);
}

const SPREADSHEET_BEGINNINGS = [
  [0x50, 0x4b], // XLSX
  [0xd0, 0xcf], // XLS
  [0x09], // XLS of the nineties
];

/** What many systems call XLS is a web page or a text with separators. */
function readSheets(bytes: Uint8Array, isCsv: boolean): { name: string; rows: () => TextRow[] }[] {
  const isSpreadsheet = SPREADSHEET_BEGINNINGS.some((beginning) => beginning.every((byte, at) => bytes[at] === byte));
  const options = { dense: true, cellFormula: false, cellHTML: false, cellStyles: false } as const;
  const text = isCsv || !isSpreadsheet ? decodeTextFile(bytes) : '';
  if (text && (isCsv || !text.trimStart().startsWith('<'))) {
    const [firstLine = ''] = text.split(/\r?\n/, 1);
    const rows = readCsv(text, detectDelimiter(firstLine));
    return [{ name: 'Sheet1', rows: () => rows.filter((row) => row.some((cell) => cell.trim())) }];
  }
  const workbook = text
    ? read(text, { ...options, type: 'string', raw: true })
    : read(bytes, { ...options, type: 'array' });
  return workbook.SheetNames.map((name) => ({ name, rows: () => textRows(workbook.Sheets[name] ?? {}) }));
}

/** Reads a CSV, XLSX or XLS file. The spreadsheet package is large: load this module when it is needed. */
export function readSpreadsheetFile(
  file: { name: string; bytes: Uint8Array },
  limits: Partial<TabularLimits> = {},
): ParsedWorkbook {
  const all = { ...DEFAULT_TABULAR_LIMITS, ...limits };
  const sheets = readSheets(file.bytes, /\.?csv$/i.test(file.name));
  if (sheets.length > all.maxSheets) throw new Error(`一个文件最多支持 ${all.maxSheets} 个工作表。`);
  const tables = sheets.flatMap(({ name, rows }) => buildSheet(name, rows(), all) ?? []);
  if (tables.length === 0) throw new Error('文件中没有可导入的数据表。');
  return { fileName: file.name, fingerprint: sha256(file.bytes), sheets: tables };
}

const LONGEST_SHEET_NAME = 31;
const REFUSED_IN_SHEET_NAMES = /[:\\/?*[\]]/g;

/** An XLSX file; the rows of a sheet are its lines from the top. */
export function writeWorkbook(sheets: { name: string; rows: unknown[][]; columnWidths?: number[] }[]) {
  const workbook = utils.book_new();
  for (const { name, rows, columnWidths } of sheets) {
    const sheet = utils.aoa_to_sheet(rows);
    sheet['!cols'] = columnWidths?.map((wch) => ({ wch }));
    const sheetName = name.replace(REFUSED_IN_SHEET_NAMES, ' ').slice(0, LONGEST_SHEET_NAME) || '数据';
    utils.book_append_sheet(workbook, sheet, sheetName);
  }
  return new Uint8Array(writeXLSX(workbook, { type: 'array', compression: true }));
}

/** The rows of a sheet whose header are the keys of the records. */
export function recordRows(records: readonly Record<string, unknown>[]): unknown[][] {
  const headers = [...new Set(records.flatMap(Object.keys))];
  return [headers, ...records.map((record) => headers.map((header) => record[header]))];
}
