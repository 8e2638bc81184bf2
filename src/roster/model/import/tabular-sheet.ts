import { cleanCellText, normalizeHeader } from './cell-text.ts';
import type { TableRecord } from './field-matching.ts';
import { findHeaderRow, isOfStudent, readHeader, tellApart } from './header-row.ts';
import { joinBlocks } from './side-by-side.ts';

/** Why a table cannot be read, in words for the person who brought it. */
export class TableRefusal extends Error {}

export interface TabularLimits {
  maxBytes: number;
  maxSheets: number;
  /** Without the header. */
  maxRowsPerSheet: number;
  maxColumns: number;
  maxCellLength: number;
}

export const DEFAULT_TABULAR_LIMITS: TabularLimits = {
  maxBytes: 8 * 1024 * 1024,
  maxSheets: 20,
  maxRowsPerSheet: 10_001,
  maxColumns: 4096,
  maxCellLength: 512,
};

const most = Number.POSITIVE_INFINITY;
export const NO_LIMITS: TabularLimits = {
  maxBytes: most,
  maxSheets: most,
  maxRowsPerSheet: most,
  maxColumns: most,
  maxCellLength: most,
};

export interface TabularSheet {
  name: string;
  isHidden?: boolean;
  headers: string[];
  records: TableRecord[];
  /** Where each record stood among the rows that were not blank, from 1. */
  originalRowNumbers: number[];
  /** The same as a spreadsheet program numbers its rows. */
  sheetRowNumbers: number[];
  /** Where the block of each record begins, from 0: lists are printed in blocks beside each other. */
  firstColumns: number[];
}

export interface ParsedWorkbook {
  fileName: string;
  /** SHA-256 of what was read. */
  fingerprint: string;
  sheets: TabularSheet[];
}

/** The texts of one row; cells may be missing. */
export type TextRow = readonly (string | undefined)[];

/** What a reader found in one sheet: only rows that hold something. */
export interface SheetRows {
  name: string;
  isHidden?: boolean;
  rows: readonly TextRow[];
  /** Which rows of the sheet they are, from 1. Left out: no blank ones lay between them. */
  rowNumbers?: readonly number[];
  /** The numbers behind cells that show fewer decimals, where they stand in `rows`. */
  numbers?: readonly TextRow[];
}

/** Names a record for good: two children can stand in one row. */
export const rowRefs = ({ originalRowNumbers, firstColumns }: TabularSheet): string[] =>
  originalRowNumbers.map((number, index) => {
    const column = firstColumns[index];
    return `row-${number}${column ? `-column-${column + 1}` : ''}`;
  });

/** Headers come from outside: one called `__proto__` has to be a key like any other. */
export function newRecord(entries: Iterable<readonly [string, string]>): TableRecord {
  const record: TableRecord = Object.create(null);
  for (const [header, value] of entries) record[header] = value;
  return record;
}

const hasText = (row: TextRow) => row.some((cell) => cell !== undefined && cleanCellText(cell) !== '');

/** 合计 with a number, or a remark below the table. */
function isSummaryRow(row: TextRow): boolean {
  const texts = row.map(cleanCellText).filter(Boolean);
  return texts.length <= 2 && /^(合计|总计|小计|备注|说明)/.test(texts[0] ?? '');
}

/** A blank header becomes 第3列, a repeated one 姓名 (2). */
function nameColumns(given: readonly string[], columnCount: number): string[] {
  const timesSeen = new Map<string, number>();
  const names = new Set<string>();
  for (let column = 0; column < columnCount; column += 1) {
    const header = given[column] || `第${column + 1}列`;
    const form = normalizeHeader(header);
    let times = (timesSeen.get(form) ?? 0) + 1;
    timesSeen.set(form, times);
    let name = times === 1 ? header : `${header} (${times})`;
    while (names.has(name)) {
      times += 1;
      name = `${header} (${times})`;
    }
    names.add(name);
  }
  return [...names];
}

/** How many cells the table of a sheet will have: in each of its rows as many as in the longest. */
export function tableSize(name: string, rows: readonly TextRow[], { maxColumns }: TabularLimits): number {
  const width = rows.reduce((most, row) => Math.max(most, row.length), 0);
  if (width > maxColumns) throw new TableRefusal(`工作表"${name}"最多支持 ${maxColumns} 列。`);
  return width * rows.filter((row) => row.length > 0).length;
}

/** A score of 92.5 may be shown as 93. Numbers that tell who somebody is are taken as they are shown. */
function withNumbers({ rows, numbers = [] }: SheetRows, columns: readonly string[]): readonly TextRow[] {
  return rows.map((row, index) => {
    const behind = numbers[index];
    return behind?.length
      ? Array.from(row, (cell, column) => (isOfStudent(columns[column] ?? '') ? cell : (behind[column] ?? cell)))
      : row;
  });
}

/**
 * The table in the rows of one sheet, without titles and sums; null when it holds no data. Of a sheet of scores a cell
 * gives its number, not what it shows of it.
 */
export function buildSheet(sheet: SheetRows, limits: TabularLimits, isOfScores = false): TabularSheet | null {
  const { name, isHidden, rows, rowNumbers } = sheet;
  const header = readHeader(rows, findHeaderRow(rows));
  const texts = isOfScores ? withNumbers(sheet, header.names) : rows;
  const joined = joinBlocks(header.names, texts, header.end);
  const names = joined?.names ?? (isOfScores ? tellApart(header, rows) : header.names);
  const listed = joined?.rows ?? texts.map((cells, row) => ({ cells, row, firstColumn: 0 })).slice(header.end);
  const dataRows = listed.filter(({ cells }) => hasText(cells) && !isSummaryRow(cells));
  if (dataRows.length === 0) return null;
  if (dataRows.length > limits.maxRowsPerSheet) {
    throw new TableRefusal(`工作表"${name}"最多支持 ${limits.maxRowsPerSheet} 条数据。`);
  }
  const columnCount = dataRows.reduce((most, { cells }) => Math.max(most, cells.length), names.length);
  if (columnCount > limits.maxColumns) throw new TableRefusal(`工作表"${name}"最多支持 ${limits.maxColumns} 列。`);

  const headers = nameColumns(names, columnCount);
  const records = dataRows.map(({ cells }) =>
    newRecord(
      headers.map((header, column) => {
        const text = cleanCellText(cells[column]);
        if (text.length > limits.maxCellLength) {
          throw new TableRefusal(`工作表"${name}"存在超过 ${limits.maxCellLength} 个字符的单元格。`);
        }
        return [header, text];
      }),
    ),
  );
  return {
    name,
    isHidden,
    headers,
    records,
    originalRowNumbers: dataRows.map(({ row }) => row + 1),
    sheetRowNumbers: dataRows.map(({ row }) => rowNumbers?.[row] ?? row + 1),
    firstColumns: dataRows.map(({ firstColumn }) => firstColumn),
  };
}

/** A table whose rows have no place in a sheet but their order. */
export function tableOf(name: string, headers: string[], records: TableRecord[]): TabularSheet {
  const numbers = records.map((_, index) => index + 1);
  return {
    ...{ name, headers, records, originalRowNumbers: numbers, sheetRowNumbers: numbers },
    firstColumns: records.map(() => 0),
  };
}

/** Every row is data, in the order of the columns given. */
export function buildHeaderlessSheet(
  name: string,
  rows: readonly TextRow[],
  columns: readonly string[],
  limits: TabularLimits,
): TabularSheet | null {
  const dataRows = rows.filter(hasText);
  if (dataRows.length === 0) return null;
  if (dataRows.length > limits.maxRowsPerSheet) {
    throw new TableRefusal(`${name}最多支持 ${limits.maxRowsPerSheet} 条数据。`);
  }
  const records = dataRows.map((row) => newRecord(columns.map((column, index) => [column, cleanCellText(row[index])])));
  return tableOf(name, [...columns], records);
}
