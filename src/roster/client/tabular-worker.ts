/*
 * Runs inside a web worker and does one table task per message: parses pasted text, reads a file,
 * or writes a workbook. The records of a parsed workbook go ahead in parts, then a result or an
 * error message ends the exchange, upon which `inWorker` terminates the worker.
 */
import { parsePastedTable } from '../model/import/pasted-table.ts';
import { sha256 } from '../model/import/sha256.ts';
import { buildSheets, readFileRows } from '../model/import/tabular-file.ts';
import { type ParsedWorkbook, TableRefusal } from '../model/import/tabular-sheet.ts';
import type { TabularAnswer, TabularTask } from './tabular-file.ts';

/**
 * Imported at first use: pasted text is parsed without it.
 */
const loadSpreadsheets = () => import('../model/import/spreadsheets.mjs');

async function run(task: TabularTask): Promise<ParsedWorkbook | Uint8Array> {
  if ('text' in task) return parsePastedTable(task.text, task.limits, task.profile);
  if ('sheets' in task) return (await loadSpreadsheets()).writeWorkbook(task.sheets);
  const rows = await readFileRows(task.file, async (content) => (await loadSpreadsheets()).readWorkbook(content));
  const sheets = buildSheets(rows, task.limits, task.isOfScores);
  return { fileName: task.file.name, fingerprint: sha256(task.file.bytes), sheets };
}

const CELLS_AT_ONCE = 10_000;

/** Sends the records ahead, and answers the workbook without them. */
function sendRecords(workbook: ParsedWorkbook): ParsedWorkbook {
  workbook.sheets.forEach(({ records, headers }, sheet) => {
    // With 30 columns a part holds ceil(10,000 / 30) = 334 rows. Rounding up keeps the step at 1
    // or more, without which the loop would not advance on a very wide table.
    const atOnce = Math.ceil(CELLS_AT_ONCE / headers.length);
    for (let from = 0; from < records.length; from += atOnce) {
      postMessage({ sheet, records: records.slice(from, from + atOnce) } satisfies TabularAnswer);
    }
  });
  return { ...workbook, sheets: workbook.sheets.map((sheet) => ({ ...sheet, records: [] })) };
}

addEventListener('message', async ({ data }: MessageEvent<TabularTask>) => {
  const answer: TabularAnswer = await run(data).then(
    (result) => ({ result: 'sheets' in result ? sendRecords(result) : result }),
    // Errors lose their class on the way to the page.
    (error: Error) => ({ message: error.message, isRefusal: error instanceof TableRefusal }),
  );
  postMessage(answer);
});
