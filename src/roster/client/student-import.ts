import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { saveFile } from '#core/files/save-file.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { createDataClient, createFileClient } from '#core/request/data-client.ts';
import type {
  ImportPrecheckRequest,
  ImportPrecheckResult,
  ImportRules,
  ImportTaskRow,
  SmartPreviewResult,
  TransferPolicy,
} from '../contract/student-import.ts';
import { mapInSlices } from '../model/import/in-slices.ts';

const IMPORT = '/api/kelvo/v1/student-import';

const words = { name: 'StudentImportRequestError', unreachable: '网络异常，请检查连接' };
const request = createDataClient('学生导入服务暂不可用', undefined, words);
const studentImportRequest = (path: string, init?: RequestInit) => request(IMPORT + path, init);
const readFile = createFileClient('文件下载失败，请稍后重试', undefined, {
  ...words,
  wordsFor: () => '文件下载失败，请稍后重试',
});

const post = (path: string, json: string | Blob, idempotencyKey: string) =>
  studentImportRequest(path, {
    method: 'POST',
    headers: { 'Idempotency-Key': idempotencyKey, 'Content-Type': 'application/json' }, // a Blob has none
    body: json,
  });

const taskPath = (taskId: string) => `/tasks/${encodeURIComponent(taskId)}`;

export async function getStudentImportRules(): Promise<ImportRules> {
  return (await studentImportRequest('/rules')) as ImportRules;
}

async function smartPreview(file: File, profile: 'student' | 'dormitory'): Promise<SmartPreviewResult> {
  const body = new FormData();
  body.append('file', file);
  body.append('profile', profile);
  return (await studentImportRequest('/smart-preview', { method: 'POST', body })) as SmartPreviewResult;
}

/** Lets the service read a spreadsheet, a PDF or a picture. */
export const smartPreviewStudentFile = (file: File) => smartPreview(file, 'student');
export const smartPreviewDormitoryFile = (file: File) => smartPreview(file, 'dormitory');

/** Says what would become of each row. Every call makes a new task. */
export async function precheckStudentImport(precheck: ImportPrecheckRequest): Promise<ImportPrecheckResult> {
  return (await post('/precheck', await toJson(precheck), `student-import:${randomUuidV4()}`)) as ImportPrecheckResult;
}

const ROWS_IN_A_PART = 200;

/** A school's list is some megabytes: written in one go, it would hold the page up. */
async function toJson({ rows, ...rest }: ImportPrecheckRequest): Promise<Blob> {
  const starts = Array.from({ length: Math.ceil(rows.length / ROWS_IN_A_PART) }, (_, part) => part * ROWS_IN_A_PART);
  const parts = await mapInSlices(starts, (start) => {
    const json = JSON.stringify(rows.slice(start, start + ROWS_IN_A_PART)).slice(1, -1);
    return new Blob([start > 0 ? ',' : '', json]);
  });
  return new Blob([JSON.stringify(rest).slice(0, -1), ',"rows":[', ...parts, ']}']);
}

export async function getStudentImportTaskRows(taskId: string): Promise<{ rows: ImportTaskRow[] }> {
  return (await studentImportRequest(`${taskPath(taskId)}/rows`)) as { rows: ImportTaskRow[] };
}

const MOST_OF_TASK_ID = 100;

/** Imports a checked list, once however often it is tried. */
export async function commitStudentImport(taskId: string, transferPolicy?: TransferPolicy): Promise<void> {
  const task = taskId.replace(/[^A-Za-z0-9._:-]/g, '').slice(0, MOST_OF_TASK_ID) || randomUuidV4();
  try {
    await post(`${taskPath(taskId)}/commit`, JSON.stringify({ transferPolicy }), `student-import-commit:${task}`);
  } finally {
    clearClassListCache(); // it counts the students; and a commit without an answer may have arrived
  }
}

/** Saves a file of the service under `fileName`: the template, or the rows that failed. */
export async function downloadStudentImportFile(path: string, fileName: string): Promise<void> {
  saveFile((await readFile(IMPORT + path)).file, fileName);
}
