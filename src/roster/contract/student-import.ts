import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';

/** What a list of students can tell, in the order in which columns are looked for. */
export const IMPORT_FIELDS = [
  'studentNo',
  'fullName',
  'gender',
  'academicGroup',
  'residencyType',
  'dormitory',
  'classPositions',
] as const;
export type ImportField = (typeof IMPORT_FIELDS)[number];

/** For each field the header of its column; empty for none. */
export type FieldMapping = Record<ImportField, string>;

/** Rows of one import; a school has rarely more students. */
const MOST_IMPORT_ROWS = 10_001;
export const LONGEST_STUDENT_NO = 100;
export const LONGEST_FULL_NAME = 191;

/** The fields that an import writes only when they are mapped to a column. */
export const MASKED_FIELDS = ['gender', 'academicGroup', 'residencyType', 'dormitory', 'classPositions'] as const;
type MaskedField = (typeof MASKED_FIELDS)[number];

export type Gender = 'MALE' | 'FEMALE' | 'UNKNOWN';
export type ResidencyType = 'BOARDING' | 'DAY' | 'HALF_DAY';

/** UPDATE writes the masked fields of a student who already exists, SKIP leaves such a student alone. */
export const duplicateAction = z.enum(['UPDATE', 'SKIP']);
export type DuplicateAction = z.infer<typeof duplicateAction>;

export interface StudentImportRow {
  sourceRowRef: string;
  originalRowNumber: number;
  studentNo: string | null;
  fullName: string | null;
  /** What the list says of the student's own class: a club finds by it whom it means. */
  className?: string | null;
  gender: Gender | null;
  academicGroup: string | null;
  residencyType: ResidencyType | null;
  dormitory: string | null;
  classPositions: string[];
  fieldMask: MaskedField[];
  /** Absent for a single student typed in. */
  duplicateAction?: DuplicateAction;
}

export interface ImportPrecheckRequest {
  templateVersion: string;
  sourceFingerprint: string;
  classId: string | null;
  rows: StudentImportRow[];
}

/** A row as the service takes it: a wrong value fails its own row, with its reason, and not the whole list. */
export interface ReceivedRow extends Omit<StudentImportRow, 'gender' | 'residencyType'> {
  gender: string | null;
  residencyType: string | null;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : null);
const textsOf = (value: unknown): string[] =>
  Array.isArray(value) && value.every((text) => typeof text === 'string') ? value : [];
const isMask = (fields: string[]): fields is MaskedField[] =>
  fields.every((field) => (MASKED_FIELDS as readonly string[]).includes(field));

/** By hand: a schema takes ten thousand rows apart for longer than the database takes to keep them. */
function readRow(row: Record<string, unknown>): ReceivedRow {
  const fieldMask = textsOf(row.fieldMask);
  return {
    sourceRowRef: textOf(row.sourceRowRef) ?? '',
    originalRowNumber: Number.isSafeInteger(row.originalRowNumber) ? (row.originalRowNumber as number) : 0,
    studentNo: textOf(row.studentNo),
    fullName: textOf(row.fullName),
    className: textOf(row.className),
    gender: textOf(row.gender),
    academicGroup: textOf(row.academicGroup),
    residencyType: textOf(row.residencyType),
    dormitory: textOf(row.dormitory),
    classPositions: textsOf(row.classPositions),
    fieldMask: isMask(fieldMask) ? fieldMask : [],
    duplicateAction: row.duplicateAction as DuplicateAction | undefined,
  };
}

const isRow = (value: unknown) =>
  isRecord(value) && (value.duplicateAction === undefined || duplicateAction.safeParse(value.duplicateAction).success);
const receivedRow = z.pipe(z.custom<Record<string, unknown>>(isRow), z.transform(readRow));

export const importPrecheck = z.object({
  templateVersion: z.string().check(z.maxLength(100)),
  sourceFingerprint: z.string().check(z.maxLength(200)),
  classId: z.nullable(z.uuid()),
  rows: z.array(receivedRow).check(z.minLength(1), z.maxLength(MOST_IMPORT_ROWS)),
});

/** KEEP updates students of another class where they are, TRANSFER moves them into this one. */
export const transferPolicy = z.enum(['KEEP', 'TRANSFER']);
export type TransferPolicy = z.infer<typeof transferPolicy>;
export const importCommit = z.object({ transferPolicy: z.optional(transferPolicy) });

export interface ImportRules {
  templateVersion: string;
}

export interface ImportPrecheckSummary {
  created: number;
  updated: number;
  skipped: number;
  failed: number;
  /** Students who are in another class now and would move into this one. */
  transferred?: number;
  /** Of the updated ones, those who enter the class with the file that they have. */
  joined?: number;
  /** Of these, those whose file keeps all that it says. */
  onlyJoined?: number;
  /** Values that the import would change. */
  overwrittenFields?: number;
}

export interface ImportPrecheckResult {
  taskId: string;
  templateVersion: string;
  commitAllowed: boolean;
  summary: ImportPrecheckSummary;
}

export type ImportRowAction = 'CREATED' | 'UPDATED' | 'SKIPPED' | 'FAILED';

export interface ImportTaskRow {
  sourceRowRef: string;
  originalRowNumber: number;
  action: ImportRowAction;
  errorCodes: string[];
  /** The row takes up an old file of the school, which was archived then. */
  fileArchivedAt?: string;
}

export interface SmartPreviewAiInfo {
  /** The header was not recognised: the columns have to be chosen by hand. */
  fallbackRequired: boolean;
  /** `program`: lists that stood side by side were put below each other. */
  layoutStatus: string;
  regionCount: number;
  reconstructedRowCount: number;
}

/** The table that the service read out of a file, a picture or a PDF. */
export interface SmartPreviewResult {
  headers: string[];
  records: Record<string, string>[];
  sourceFingerprint: string;
  fileName: string;
  originalRowNumbers: number[];
  sourceRowRefs?: string[];
  mapping: FieldMapping;
  ai: SmartPreviewAiInfo;
  /** Sheets of the file that list students, too. */
  otherLists?: string[];
  /** Cells that a person should look at. */
  anomalies: { rowNumber: number; field: ImportField }[];
}
