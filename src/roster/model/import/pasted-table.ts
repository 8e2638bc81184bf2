import { isRecord } from '#core/is-record.ts';
import { type Delimiter, delimiterOf, typedRows } from './delimited-text.ts';
import { findBestHeader, findStudentNoHeader } from './field-matching.ts';
import { detectHeaderRow, isSurelyHeader } from './header-row.ts';
import { DORMITORY_DEFAULT_COLUMNS, IMPORT_FIELD_SYNONYMS, STUDENT_DEFAULT_COLUMNS } from './import-fields.ts';
import { sha256 } from './sha256.ts';
import {
  buildHeaderlessSheet,
  buildSheet,
  DEFAULT_TABULAR_LIMITS,
  NO_LIMITS,
  newRecord,
  type ParsedWorkbook,
  TableRefusal,
  type TabularLimits,
  type TabularSheet,
  tableOf,
} from './tabular-sheet.ts';

export type ImportProfile = 'student' | 'dormitory';

const SHEET_NAME = '粘贴文本';
const { fullName, dormitory } = IMPORT_FIELD_SYNONYMS;
const PROFILES = {
  student: {
    columns: STUDENT_DEFAULT_COLUMNS,
    isHeader: (cells: string[]) => Boolean(findStudentNoHeader(cells) && findBestHeader(cells, fullName)),
  },
  dormitory: {
    columns: DORMITORY_DEFAULT_COLUMNS,
    isHeader: (cells: string[]) => Boolean(findBestHeader(cells, fullName) && findBestHeader(cells, dormitory)),
  },
};

/** Text from anywhere: cells copied out of a spreadsheet, lines with separators, or the JSON of a chat assistant. */
export async function parsePastedTable(
  text: string,
  limits: Partial<TabularLimits> = {},
  profile: ImportProfile = 'student',
): Promise<ParsedWorkbook> {
  const body = trimLines(withoutFence(trimLines(text)));
  const sheet = body.trimStart().startsWith('[')
    ? readJsonRows(body, PROFILES[profile].columns)
    : readLines(body, { ...DEFAULT_TABULAR_LIMITS, ...limits }, profile);
  return { fileName: `${SHEET_NAME} (${sheet.records.length} 行)`, fingerprint: sha256(text), sheets: [sheet] };
}

/** Chat assistants put their answer in a code block, often with a few words around it. */
function withoutFence(text: string): string {
  const [, block] = /^```(?:json|tsv|csv|text)?([\s\S]*?)^\s*```/im.exec(text) ?? [];
  return block ?? text.replace(/^```(?:json|tsv|csv|text)?/i, '').replace(/```$/, '');
}

/** A tab in front is an empty first cell: without it the header would stand one column beside its values. */
const trimLines = (text: string) => text.replace(/^[^\S\t]+/, '').trimEnd();

/** Numbers too long for a number, as those of identity cards, would lose their last digits. */
const quoteLongNumbers = (json: string) =>
  json.replace(/"(?:[^"\\]|\\.)*"|[\d.+-]+/g, (token) => (/^\d{16,}$/.test(token) ? `"${token}"` : token));

function readJsonRows(body: string, defaultColumns: readonly string[]): TabularSheet {
  let rows: unknown;
  try {
    rows = JSON.parse(quoteLongNumbers(body));
  } catch {
    throw new TableRefusal('JSON 格式无效，请复制完整的 JSON 数组。');
  }
  if (!Array.isArray(rows) || rows.length === 0) throw new TableRefusal('JSON 数组中没有可导入的数据。');
  const [first] = rows;
  if (typeof first !== 'object' || first === null) throw new TableRefusal('JSON 数组必须由对象或数组组成。');

  const textOf = (value: unknown) => String(value ?? '').trim();
  let headers = [...defaultColumns];
  let records: TabularSheet['records'];
  if (Array.isArray(first)) {
    const lists = rows.filter(Array.isArray).map((list) => list.map(textOf));
    const sheet = isSurelyHeader(lists[0] ?? []) && buildSheet({ name: SHEET_NAME, rows: lists }, NO_LIMITS);
    if (sheet) return sheet;
    records = lists.map((list) => newRecord(headers.map((header, index) => [header, list[index] ?? ''])));
  } else {
    const objects = rows.filter(isRecord);
    const keys = new Set(objects.flatMap(Object.keys));
    if (keys.size > 0) headers = [...keys];
    records = objects.map((object) =>
      newRecord(headers.map((header) => [header, Object.hasOwn(object, header) ? textOf(object[header]) : ''])),
    );
  }
  return tableOf(SHEET_NAME, headers, records);
}

/**
 * Spreadsheets put a cell of several lines on the clipboard in quotes: it has to stay one cell of one student. No cell
 * holds a tab, so that a quote left open swallows nobody below.
 */
const joinCellsOfSeveralLines = (body: string) =>
  body.replace(/(^|[\t\n])"((?:[^"\t]|"")*)"(?=[\t\r\n]|$)/g, (cell, before: string, content: string) =>
    content.includes('\n') ? before + content.replaceAll('""', '"').replace(/\s*\n\s*/g, ' ') : cell,
  );

function readLines(body: string, limits: TabularLimits, profile: ImportProfile): TabularSheet {
  const lines = (body.includes('\t') ? joinCellsOfSeveralLines(body) : body)
    .split(/\r?\n/)
    .filter((line) => line.trim());
  if (!lines[0]) throw new TableRefusal('粘贴文本中没有可导入的数据。');
  const delimiter = delimiterOf(lines);
  const rows = typedRows(body) ?? lines.map((line) => splitLine(line, delimiter));

  const { columns, isHeader } = PROFILES[profile];
  const [first = []] = rows;
  const hasHeader = isSurelyHeader(first) || isHeader(first) || detectHeaderRow(rows) > 0;
  const sheet = hasHeader
    ? buildSheet({ name: SHEET_NAME, rows }, limits)
    : buildHeaderlessSheet(SHEET_NAME, rows, columns, limits);
  if (!sheet) throw new TableRefusal('粘贴文本中无可导入数据。');
  return sheet;
}

/** A quote of either kind opens a quoted part only at the start of a cell and ends at the next one like it. */
function splitLine(line: string, delimiter: Delimiter): string[] {
  if (delimiter === '\t') return line.split('\t');
  const cells: string[] = [];
  let cell = '';
  let quote = '';
  for (const character of line) {
    if (quote) {
      if (character === quote) quote = '';
      else cell += character;
    } else if ((character === '"' || character === "'") && !cell.trim()) {
      quote = character;
    } else if (character === delimiter) {
      cells.push(cell);
      cell = '';
    } else cell += character;
  }
  return [...cells, cell];
}
