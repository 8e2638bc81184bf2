// Plain JavaScript, so that the service can run it as it stands in a thread of its own. The package behind it is
// large: load this module when a spreadsheet is there.
import { read, set_cptable, utils, writeXLSX } from '@e965/xlsx';

/** @typedef {import('./tabular-sheet.ts').SheetRows} SheetRows */

// Files older than Unicode, as some school systems still write them, are in the code page of Chinese Windows.
/** @type {Record<number, string>} */
const CODE_PAGES = { 950: 'big5', 1200: 'utf-16le', 65001: 'utf-8' };
set_cptable({
  utils: {
    decode: (/** @type {number} */ codePage, /** @type {ArrayLike<number>} */ bytes) =>
      new TextDecoder(CODE_PAGES[codePage] ?? 'gb18030').decode(Uint8Array.from(bytes)),
  },
});

const EXACT_DIGITS = 15;
const MOST_FILLED = 1_000_000;

/**
 * A cell as the sheet shows it, except that a long number keeps the digits that 2.02601E+11 hides, and one whose last
 * digits the sheet itself has lost doesn't pretend to be whole.
 * @param {import('@e965/xlsx').CellObject} cell
 */
function cellText({ v: value, w: shown = String(value ?? '') }) {
  if (typeof value !== 'number' || !Number.isInteger(value)) return shown;
  if (String(value).length > EXACT_DIGITS) return value.toExponential(5).toUpperCase();
  return /e\+/i.test(shown) ? String(value) : shown;
}

const DECIMALS = 1000;

/**
 * What stands behind a cell that shows a plain number with fewer decimals than it has.
 * @param {import('@e965/xlsx').CellObject} cell
 */
function hiddenNumber({ v: value, w: shown = '' }) {
  if (typeof value !== 'number' || Number.isInteger(value) || !/^\s*-?\d+(\.\d+)?\s*$/.test(shown)) return undefined;
  const rounded = Math.round(value * DECIMALS) / DECIMALS;
  return rounded === Number(shown) ? undefined : String(rounded);
}

/**
 * Looks only at the cells that exist: one far away must not cost a million empty ones.
 * @param {import('@e965/xlsx').WorkSheet} sheet
 */
function sheetRows(sheet) {
  /** @type {(string | undefined)[][]} */
  const rows = [];
  /** @type {(string | undefined)[][]} */
  const numbers = [];
  let firstColumn = Number.POSITIVE_INFINITY;
  sheet['!data']?.forEach((cells, rowIndex) => {
    /** @type {string[]} */
    const row = [];
    cells?.forEach((cell, column) => {
      const text = cell ? cellText(cell) : '';
      if (!text.trim()) return;
      row[column] = text;
      const hidden = hiddenNumber(cell);
      if (hidden !== undefined) {
        numbers[rowIndex] ??= [];
        numbers[rowIndex][column] = hidden;
      }
      firstColumn = Math.min(firstColumn, column);
    });
    if (row.length > 0) rows[rowIndex] = row;
  });
  // One dormitory over the rows of its six students belongs to all of them.
  let filled = 0;
  for (const { s: start, e: end } of sheet['!merges'] ?? []) {
    const text = rows[start.r]?.[start.c];
    if (text === undefined || start.c !== end.c) continue;
    const below = rows.slice(start.r + 1, end.r + 1);
    filled += below.length;
    if (filled > MOST_FILLED) throw new Error('Merged cells lie over each other'); // no program makes such a file
    for (const row of below) if (row) row[start.c] = text;
  }
  const rowNumbers = Object.keys(rows).map((index) => Number(index) + 1);
  return {
    rows: rowNumbers.map((number) => rows[number - 1]?.slice(firstColumn) ?? []),
    rowNumbers,
    numbers: rowNumbers.map((number) => numbers[number - 1]?.slice(firstColumn) ?? []),
  };
}

/**
 * What is wrong with a file is said in one word: those of the package tell nobody anything.
 * @param {Uint8Array | string} content
 */
function open(content) {
  try {
    return read(content, {
      type: typeof content === 'string' ? 'string' : 'array',
      raw: typeof content === 'string',
      dense: true,
      cellFormula: false,
      cellHTML: false,
      cellStyles: false,
    });
  } catch (error) {
    throw new Error(/password|encrypt/i.test(String(error)) ? 'locked' : 'damaged', { cause: error });
  }
}

/**
 * The sheets of an XLSX or XLS file, or of the web page that many systems call XLS.
 * @param {Uint8Array | string} content
 * @returns {SheetRows[]}
 */
export function readWorkbook(content) {
  const workbook = open(content);
  return workbook.SheetNames.map((name, index) => ({
    name,
    isHidden: Boolean(workbook.Workbook?.Sheets?.[index]?.Hidden),
    ...sheetRows(workbook.Sheets[name] ?? {}),
  }));
}

const LONGEST_SHEET_NAME = 31;

const TEXT_ROWS = 500;

/**
 * Whatever is typed into these columns stays as it was typed: numbers keep all digits, and 3-12 is no date.
 * @param {import('@e965/xlsx').WorkSheet} sheet
 * @param {number[]} columns
 */
function keepAsText(sheet, columns) {
  const range = utils.decode_range(sheet['!ref'] ?? 'A1');
  range.e.r = Math.max(range.e.r, TEXT_ROWS);
  for (const c of columns) {
    for (let r = 1; r <= range.e.r; r += 1) {
      const address = utils.encode_cell({ r, c });
      sheet[address] = { t: 'z', ...sheet[address], z: '@' };
    }
  }
  sheet['!ref'] = utils.encode_range(range);
}

/**
 * An XLSX file; the rows of a sheet are its lines from the top. `textColumns` are typed into below the header.
 * @param {{ name: string, rows: unknown[][], columnWidths?: number[], textColumns?: number[] }[]} sheets
 */
export function writeWorkbook(sheets) {
  const workbook = utils.book_new();
  for (const { name, rows, columnWidths, textColumns = [] } of sheets) {
    const sheet = utils.aoa_to_sheet(rows);
    if (textColumns.length > 0) keepAsText(sheet, textColumns);
    sheet['!cols'] = columnWidths?.map((wch) => ({ wch }));
    const sheetName = name.replace(/[:\\/?*[\]]/g, ' ').slice(0, LONGEST_SHEET_NAME) || '数据';
    utils.book_append_sheet(workbook, sheet, sheetName);
  }
  return new Uint8Array(writeXLSX(workbook, { type: 'array', compression: true }));
}
