import { clearClassListCache } from '#core/classes/workspace-classes.ts';
import { saveFile } from '#core/files/save-file.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { isAbortError, parseErrorEnvelope } from '#core/request/errors.ts';
import { reportApiError } from '#core/request/report-api-error.ts';
import { apiFetch, readJson } from '#core/request/transport.ts';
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
const NO_ANSWER = '网络异常，请检查连接';

/** The message is meant for the person at the screen. */
export class StudentImportRequestError extends Error {
  override readonly name = 'StudentImportRequestError';
  /** 0 when no answer came. */
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

/** Sends and reads; a failure has been shown once when it reaches the caller. */
async function request<Answer>(
  path: string,
  init: RequestInit,
  read: (response: Response) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await read(await apiFetch(IMPORT + path, { credentials: 'include', cache: 'no-store', ...init }));
  } catch (error) {
    if (isAbortError(error)) throw error;
    const failure = error instanceof StudentImportRequestError ? error : new StudentImportRequestError(NO_ANSWER, 0);
    reportApiError(failure);
    throw failure;
  }
}

function studentImportRequest(path: string, init: RequestInit = {}): Promise<unknown> {
  const headers = new Headers({ Accept: 'application/json', ...(init.headers as Record<string, string>) });
  return request(path, { ...init, headers }, async (response) => {
    const body = await readJson(response);
    if (response.ok && isRecord(body) && body.ok === true) return body.data;
    const { message } = parseErrorEnvelope(response, body, '学生导入服务暂不可用');
    throw new StudentImportRequestError(message, response.status);
  });
}

const post = (path: string, json: string | Blob, idempotencyKey: string) =>
  studentImportRequest(path, {
    method: 'POST',
    headers: { 'Idempotency-Key': idempotencyKey, 'Content-Type': 'application/json' },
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
  const file = await request(path, {}, async (response) => {
    if (!response.ok) throw new StudentImportRequestError('文件下载失败，请稍后重试', response.status);
    return response.blob();
  });
  saveFile(file, fileName);
}
