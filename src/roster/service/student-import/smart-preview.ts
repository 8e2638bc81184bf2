import { createHash } from 'node:crypto';
import { fail, Refusal } from '#service/fail.ts';
import type { ImportField, SmartPreviewResult } from '../../contract/student-import.ts';
import type { ImportProfile } from '../../model/import/pasted-table.ts';
import { pickStudentSheet } from '../../model/import/student-table.ts';
import { buildSheets, readFileRows } from '../../model/import/tabular-file.ts';
import { DEFAULT_TABULAR_LIMITS, type SheetRows, TableRefusal, tableSize } from '../../model/import/tabular-sheet.ts';
import { refuseTooMany } from './most-cells.ts';
import { runProgram } from './run-program.ts';
import { inSpreadsheetThread } from './spreadsheet-thread.ts';
import { readWords, wordsToRows } from './words-to-rows.ts';

export interface UploadedFile {
  name: string;
  bytes: Uint8Array;
}

const REQUIRED_FIELDS: Record<ImportProfile, ImportField[]> = {
  student: ['studentNo', 'fullName'],
  dormitory: ['fullName', 'dormitory'],
};
const LIMITS = { ...DEFAULT_TABULAR_LIMITS, maxCellLength: Number.POSITIVE_INFINITY };

/** Proposes a table for a spreadsheet, a PDF or a picture. Nothing of it is kept. */
export async function previewFile(file: UploadedFile, profile: ImportProfile): Promise<SmartPreviewResult> {
  try {
    return await preview(file, profile);
  } catch (error) {
    if (error instanceof Refusal) throw error;
    if (error instanceof TableRefusal) return fail(422, 'FILE_REFUSED', error.message);
    return fail(422, 'FILE_UNREADABLE', '无法读取这个文件，请复制表格内容，改用“文本导入”');
  }
}

async function preview(file: UploadedFile, profile: ImportProfile): Promise<SmartPreviewResult> {
  const { sheets, isDoubtful } = await readRows(file);
  const required = REQUIRED_FIELDS[profile];
  const { headers, records, rowNumbers, rowRefs, firstColumns, mapping, otherLists } = pickStudentSheet(
    buildSheets(sheets, LIMITS),
    required,
  );
  const blocks = new Set(firstColumns).size;

  const fields = (Object.keys(mapping) as ImportField[]).filter((field) => mapping[field]);
  const anomalies = records.flatMap((record, index) => {
    const [rowNumber = 1, firstColumn = 0] = [rowNumbers[index], firstColumns[index]];
    return fields
      .filter((field) => {
        const isMissing = required.includes(field) && !record[mapping[field]];
        return isMissing || isDoubtful(rowNumber - 1, firstColumn + headers.indexOf(mapping[field]));
      })
      .map((field) => ({ rowNumber, field }));
  });
  return {
    headers,
    records,
    sourceFingerprint: createHash('sha256').update(file.bytes).digest('hex'),
    fileName: file.name,
    originalRowNumbers: rowNumbers,
    sourceRowRefs: rowRefs,
    mapping,
    otherLists,
    ai: {
      fallbackRequired: required.some((field) => !mapping[field]),
      layoutStatus: blocks > 1 ? 'program' : 'single',
      regionCount: blocks,
      reconstructedRowCount: blocks > 1 ? records.length : 0,
    },
    anomalies,
  };
}

interface ReadRows {
  sheets: SheetRows[];
  isDoubtful: (row: number, column: number) => boolean;
}

async function readRows(file: UploadedFile): Promise<ReadRows> {
  const beginning = Buffer.from(file.bytes.subarray(0, 12)).toString('latin1');
  if (beginning.startsWith('%PDF-')) return recognise('pdftotext', ['-tsv', '-', '-'], file);
  if (/^(\x89PNG|\xff\xd8\xff|BM|GIF8|RIFF....WEBP)/s.test(beginning)) {
    return recognise('tesseract', ['stdin', 'stdout', '-l', 'chi_sim', '--psm', '4', '--dpi', '300', 'tsv'], file);
  }
  refuseTooMany(separatorsIn(file.bytes));
  const sheets = await readFileRows(file, (content) => inSpreadsheetThread('readWorkbook', content));
  refuseTooMany(sheets.reduce((cells, { name, rows }) => cells + tableSize(name, rows, LIMITS), 0));
  return { sheets, isDoubtful: () => false };
}

/** As many cells has a text, whichever of these it uses. The packed bytes of a spreadsheet hold few by chance. */
function separatorsIn(bytes: Uint8Array): number {
  const isSeparator = new Uint8Array(256);
  for (const separator of Buffer.from(',;|\t\r\n')) isSeparator[separator] = 1;
  let found = 0;
  for (const byte of bytes) found += isSeparator[byte] ?? 0;
  return found;
}

async function recognise(program: string, args: string[], { bytes }: UploadedFile): Promise<ReadRows> {
  const cells = wordsToRows(readWords(await runProgram(program, args, bytes)));
  if (cells.length === 0) {
    fail(422, 'NOTHING_RECOGNISED', '没有识别出文字，请换一张清晰的截图，或复制表格内容，改用“文本导入”');
  }
  const sheet = { name: '识别结果', rows: cells.map((row) => row.map(({ text }) => text)) };
  return { sheets: [sheet], isDoubtful: (row, column) => cells[row]?.[column]?.isDoubtful ?? false };
}
