/*
 * Uploads a file to the courseware service and builds the addresses under which its content is
 * read or downloaded. An upload sends the bytes as the raw body and describes them in headers.
 * Downloads go through a temporary link that the browser follows itself, so the content doesn't
 * pass through this code.
 */
import { isGuestPreview, requestGuestLogin } from '#core/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { apiFetch, readJson } from '#core/transport.ts';

const COURSEWARE = '/api/kelvo/v1/courseware';

/** A file of the user's own space. */
export interface CoursewareFile {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  createdAt: string;
  expiresAt: string;
}

/**
 * Without a key from the caller, each call makes a new one; a caller that repeats an upload has to
 * pass the same key for it to be recognisable as the same. The name is percent-encoded because
 * headers can't carry Chinese characters.
 */
export async function uploadCoursewareFile(
  file: File,
  { idempotencyKey = `courseware-${randomUuidV4()}`, signal }: { idempotencyKey?: string; signal?: AbortSignal } = {},
): Promise<{ file: CoursewareFile }> {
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
      'Idempotency-Key': idempotencyKey,
    },
    body: file,
    signal,
  });
  // Read before the status is checked, since a refusal may carry its message in the body.
  const answer = await readJson(response);
  if (response.ok && isRecord(answer) && answer.ok === true) return answer.data as { file: CoursewareFile };
  const error = isRecord(answer) && isRecord(answer.error) ? answer.error.message : null;
  throw new Error(typeof error === 'string' && error ? error : '课件上传失败');
}

export function coursewareFileContentUrl(fileId: string, download = false): string {
  return `${COURSEWARE}/files/${encodeURIComponent(fileId)}/content${download ? '?download=1' : ''}`;
}

export function downloadCoursewareFile(fileId: string, fileName: string): void {
  // A guest is asked to log in, and no request is made.
  if (isGuestPreview()) {
    requestGuestLogin();
    return;
  }
  const link = document.createElement('a');
  link.href = coursewareFileContentUrl(fileId, true);
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
}
