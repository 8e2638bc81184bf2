import { smartPreviewStudentFile } from '../../client/student-import.ts';
import { readPastedTable, readTabularFile } from '../../client/tabular-file.ts';
import type { FieldMapping, SmartPreviewAiInfo, SmartPreviewResult } from '../../contract/student-import.ts';
import type { ImportTable } from '../../model/import/import-rows.ts';
import { mapSheet, pickStudentSheet } from '../../model/import/student-table.ts';
import { TableRefusal } from '../../model/import/tabular-sheet.ts';

/** A table that waits to be checked and imported. */
export interface LoadedTable extends ImportTable {
  mapping: FieldMapping;
  fingerprint: string;
  /** Empty unless the file was made from the template. */
  templateVersion: string;
  sourceLabel: string;
  /** What the service says of a table that it read itself. */
  ai: SmartPreviewAiInfo | null;
  anomalies: SmartPreviewResult['anomalies'];
}

const FILE_LIMITS = { maxSheets: 10, maxCellLength: Number.POSITIVE_INFINITY };
const refsOf = (rowNumbers: number[]) => rowNumbers.map((number) => `row-${number}`);

export async function readFileTable(file: File): Promise<LoadedTable> {
  const { sheets, fingerprint, fileName } = await readTabularFile(file, FILE_LIMITS);
  const sheet = pickStudentSheet(sheets);
  return { ...sheet, rowRefs: refsOf(sheet.rowNumbers), fingerprint, sourceLabel: fileName, ai: null, anomalies: [] };
}

export async function readTextTable(text: string): Promise<LoadedTable> {
  const { sheets, fingerprint, fileName } = await readPastedTable(text);
  if (!sheets[0]) throw new TableRefusal('没有可导入的数据。');
  const sheet = mapSheet(sheets[0]);
  return {
    ...sheet,
    rowRefs: refsOf(sheet.rowNumbers),
    fingerprint,
    templateVersion: '',
    sourceLabel: fileName,
    ai: null,
    anomalies: [],
  };
}

/** Lets the service read the file, which may be a picture or a PDF. */
export async function readServiceTable(file: File): Promise<LoadedTable> {
  const answer = await smartPreviewStudentFile(file);
  const { headers, records, mapping, ai, anomalies, originalRowNumbers: rowNumbers, sourceRowRefs } = answer;
  return {
    headers,
    records,
    rowNumbers,
    rowRefs: sourceRowRefs?.length ? sourceRowRefs : refsOf(rowNumbers),
    mapping,
    fingerprint: answer.sourceFingerprint,
    templateVersion: '',
    sourceLabel: answer.fileName,
    ai,
    anomalies,
  };
}
