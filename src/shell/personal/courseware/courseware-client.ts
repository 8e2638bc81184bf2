import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { askSilently, createDataClient } from '#core/request/data-client.ts';
import { apiFetch, contextHeaders } from '#core/request/transport.ts';
import type { CoursewareQuota, CoursewareSpace, CoursewareUploadResult, CoursewareUse } from './courseware.ts';

const COURSEWARE = '/api/kelvo/v1/courseware';

const request = createDataClient('课件传递服务暂不可用');

const filePath = (id: string) => `${COURSEWARE}/files/${encodeURIComponent(id)}`;
const post = (path: string, body: object) => request(path, { method: 'POST', body: JSON.stringify(body) });

export async function listCourseware(signal?: AbortSignal): Promise<CoursewareSpace> {
  return (await request(COURSEWARE, { signal })) as CoursewareSpace;
}

export async function deleteCoursewareFile(id: string): Promise<void> {
  await request(filePath(id), { method: 'DELETE' });
}

/** The file's time begins anew. */
export async function renewCoursewareFile(id: string): Promise<void> {
  await post(`${filePath(id)}/renew`, {});
}

/** What kept the file is gone: from now on it has its time, as any other. */
export async function releaseCoursewareFile(id: string, signal?: AbortSignal): Promise<void> {
  await request(`${filePath(id)}/release`, { method: 'POST', body: '{}', signal });
}

/** The same for who doesn't wait. Without a connection the file stays in her space, where she can delete it. */
export function letGoOfCoursewareFile(id: string): void {
  releaseCoursewareFile(id, askSilently(new AbortController().signal)).catch(() => {});
}

export async function postCoursewareMessage(content: string): Promise<void> {
  await post(`${COURSEWARE}/messages`, { content });
}

export async function deleteCoursewareMessage(id: string): Promise<void> {
  await request(`${COURSEWARE}/messages/${encodeURIComponent(id)}`, { method: 'DELETE' });
}

/** Asks before a file is sent whether there is room for it. */
export async function preflightCoursewareUpload(size: number) {
  return (await post(`${COURSEWARE}/uploads/preflight`, { size })) as { allowed: boolean; quota: CoursewareQuota };
}

export const coursewareIdempotencyKey = () => `courseware-${randomUuidV4()}`;

interface UploadOptions {
  /** The same key for the same file sent again: the service keeps it once. */
  idempotencyKey?: string;
  signal?: AbortSignal;
  /** It stays until it is released or deleted. Files of submitted todos stay without this. */
  keepFor?: CoursewareUse;
}

const UPLOAD_FAILED = '课件上传失败';

/** What `fetch` says of a lost connection is no text for a teacher. */
function refuseUpload(error: unknown): never {
  throw error instanceof TypeError ? new Error(UPLOAD_FAILED, { cause: error }) : error;
}

export async function uploadCoursewareFile(file: File, options: UploadOptions = {}): Promise<CoursewareUploadResult> {
  const response = await apiFetch(`${COURSEWARE}/uploads`, {
    method: 'POST',
    credentials: 'include',
    headers: {
      Accept: 'application/json',
      'Content-Type': 'application/octet-stream',
      'X-File-Name': encodeURIComponent(file.name),
      'X-File-Size': String(file.size),
      'X-File-Mime': file.type || 'application/octet-stream',
      'X-Source': 'WEB',
      'Idempotency-Key': options.idempotencyKey ?? coursewareIdempotencyKey(),
      ...(options.keepFor && { 'X-File-Keep': options.keepFor }),
      ...contextHeaders(),
    },
    body: file,
    signal: options.signal,
  }).catch(refuseUpload);
  const body: unknown = await response.json().catch(() => null);
  if (response.ok && isRecord(body) && body.ok === true) return body.data as CoursewareUploadResult;
  const error = isRecord(body) && isRecord(body.error) ? body.error : {};
  throw new Error(typeof error.message === 'string' && error.message ? error.message : UPLOAD_FAILED);
}

/** Where the file itself is read: to show it in the page, or with `download` to save it. */
export const coursewareFileContentUrl = (id: string, download = false) =>
  `${filePath(id)}/content${download ? '?download=1' : ''}`;

export function downloadCoursewareFile(id: string, name: string): void {
  if (isGuestPreview()) {
    requestGuestLogin();
    return;
  }
  const link = document.createElement('a');
  link.href = coursewareFileContentUrl(id, true);
  link.download = name;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
}

export function coursewareErrorMessage(error: unknown, fallback = '课件上传失败，请稍后重试'): string {
  const message = isRecord(error) ? error.message : undefined;
  return typeof message === 'string' && message.trim() ? message : fallback;
}
