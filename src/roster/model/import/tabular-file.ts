import { decodeTextFile, delimiterOf, readCsv } from './delimited-text.ts';
import { buildSheet, type SheetRows, TableRefusal, type TabularLimits, type TabularSheet } from './tabular-sheet.ts';

/** XLSX, XLS, and the XLS of the nineties; a text may begin with a tab, too. */
const isSpreadsheet = ([first, second = 0]: Uint8Array) =>
  (first === 0x50 && second === 0x4b) || (first === 0xd0 && second === 0xcf) || (first === 0x09 && second <= 0x08);

/** `readWorkbook` of spreadsheets.mjs, wherever the caller lets it run. */
type WorkbookReader = (content: Uint8Array | string) => SheetRows[] | Promise<SheetRows[]>;

const UNREADABLE = new Map([
  ['locked', '文件设有密码，请先在表格软件中取消密码，再重新选择。'],
  ['damaged', '文件已损坏或没有下载完整，请重新下载或导出后再选择。'],
]);

async function readOpenWorkbook(content: Uint8Array | string, readWorkbook: WorkbookReader) {
  try {
    return await readWorkbook(content);
  } catch (error) {
    const reason = UNREADABLE.get((error as Error).message);
    throw reason ? new TableRefusal(reason) : error;
  }
}

/** The rows of a CSV, XLSX or XLS file. What many systems call XLS is a web page or a text with separators. */
export async function readFileRows(
  { name, bytes }: { name: string; bytes: Uint8Array },
  readWorkbook: WorkbookReader,
): Promise<SheetRows[]> {
  if (isSpreadsheet(bytes)) return readOpenWorkbook(bytes, readWorkbook);
  const text = decodeTextFile(bytes);
  if (text.includes('\0')) throw new TableRefusal('无法识别文件内容，请选择 CSV、XLSX 或 XLS 文件。');
  const isPage = text.trimStart().startsWith('<') && !/\.csv$/i.test(name);
  if (isPage) return readOpenWorkbook(text, readWorkbook);
  const rows = readCsv(text, delimiterOf(text.split(/\r?\n/, 10)));
  const rowNumbers = rows.flatMap((row, index) => (row.some((cell) => cell.trim()) ? index + 1 : []));
  return [{ name: 'Sheet1', rows: rowNumbers.map((number) => rows[number - 1] ?? []), rowNumbers }];
}

/** The tables in the sheets of a file; sheets without data are left out. */
export function buildSheets(sheets: SheetRows[], limits: TabularLimits, areOfScores = false): TabularSheet[] {
  if (sheets.length > limits.maxSheets) throw new TableRefusal(`一个文件最多支持 ${limits.maxSheets} 个工作表。`);
  const tables = sheets.flatMap((sheet) => buildSheet(sheet, limits, areOfScores) ?? []);
  if (tables.length === 0) throw new TableRefusal('文件中没有可导入的数据表。');
  return tables;
}
