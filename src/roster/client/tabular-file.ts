import { lettersWide } from '#core/files/letters-wide.ts';
import { saveFile } from '#core/files/save-file.ts';
import type { TableRecord } from '../model/import/field-matching.ts';
import type { ImportProfile } from '../model/import/pasted-table.ts';
import {
  DEFAULT_TABULAR_LIMITS,
  type ParsedWorkbook,
  TableRefusal,
  type TabularLimits,
} from '../model/import/tabular-sheet.ts';

export type TabularTask =
  | { file: { name: string; bytes: Uint8Array }; limits: TabularLimits; isOfScores: boolean }
  | { text: string; limits?: Partial<TabularLimits>; profile?: ImportProfile }
  | { sheets: { name: string; rows: unknown[][]; columnWidths?: number[] }[] };

/** A long table comes in parts, before the rest: the page would stand still while it unpacks a single one. */
export type TabularAnswer =
  { sheet: number; records: TableRecord[] } | { result: unknown } | { message: string; isRefusal: boolean };

/** Ten thousand rows take a while: a worker reads them, and the page stays usable. */
function inWorker(task: TabularTask, takeRecords?: (sheet: number, records: TableRecord[]) => void): Promise<unknown> {
  const worker = new Worker(new URL('./tabular-worker.ts', import.meta.url), { type: 'module' });
  const answer = new Promise((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<TabularAnswer>) => {
      if ('records' in data) takeRecords?.(data.sheet, data.records);
      else if ('result' in data) resolve(data.result);
      else reject(data.isRefusal ? new TableRefusal(data.message) : new Error(data.message));
    };
    worker.onerror = (event) => reject(new Error(event.message));
  });
  worker.postMessage(task);
  return answer.finally(() => worker.terminate());
}

async function readWorkbook(task: TabularTask): Promise<ParsedWorkbook> {
  const records: TableRecord[][] = [];
  const workbook = (await inWorker(task, (sheet, part) => {
    records[sheet] ??= [];
    records[sheet].push(...part);
  })) as ParsedWorkbook;
  return { ...workbook, sheets: workbook.sheets.map((sheet, index) => ({ ...sheet, records: records[index] ?? [] })) };
}

/** Reads a CSV, XLSX or XLS file without sending it anywhere. What it refuses, a `TableRefusal` says in words. */
export async function readTabularFile(
  file: File,
  { isOfScores = false, ...limits }: Partial<TabularLimits> & { isOfScores?: boolean } = {},
): Promise<ParsedWorkbook> {
  const all = { ...DEFAULT_TABULAR_LIMITS, ...limits };
  const kind = file.name.split('.').at(-1)?.toLowerCase();
  if (kind !== 'csv' && kind !== 'xls' && kind !== 'xlsx') throw new TableRefusal('仅支持 CSV、XLSX 或 XLS 文件。');
  if (file.size > all.maxBytes) throw new TableRefusal(`文件不能超过 ${Math.floor(all.maxBytes / 1_048_576)} MB。`);
  const bytes = new Uint8Array(await file.arrayBuffer());
  return readWorkbook({ file: { name: file.name, bytes }, limits: all, isOfScores });
}

/** `parsePastedTable` beside the page. */
export const readPastedTable = (text: string, limits?: Partial<TabularLimits>, profile?: ImportProfile) =>
  readWorkbook({ text, limits, profile });

const WIDEST_COLUMN = 48;

/** Saves records as an XLSX file of one sheet; their keys are its header. */
export async function writeSheetXlsx(
  fileName: string,
  sheetName: string,
  records: readonly Record<string, unknown>[],
): Promise<void> {
  const headers = [...new Set(records.flatMap(Object.keys))];
  const rows = [headers, ...records.map((record) => headers.map((header) => record[header]))];
  const columnWidths = headers.map((_, column) => {
    const widest = Math.max(...rows.map((row) => lettersWide(String(row[column] ?? ''))));
    return Math.min(widest + 2, WIDEST_COLUMN);
  });
  const bytes = (await inWorker({ sheets: [{ name: sheetName, rows, columnWidths }] })) as Uint8Array<ArrayBuffer>;
  saveFile(new Blob([bytes]), fileName);
}
