/*
 * Wraps one `XMLHttpRequest` in a promise, with what describes the file in headers and the file
 * itself as the body. An answer that arrives goes through `readAnswer`, which returns either the
 * data or an error to reject with; a lost connection and an abort reject through handlers of their
 * own. The caller's signal is listened to only until the request has ended.
 */
import { isRecord } from '#core/is-record.ts';
import { assertSetOffByUser } from '#core/request/assistant-writes.ts';
import { KelvoApiError, parseErrorEnvelope } from '#core/request/errors.ts';
import { contextHeaders } from '#core/request/transport.ts';
import { circleResourcesPath } from './circle-resources.ts';

interface UploadOptions {
  /** The same for the same file sent again: it is attached once. */
  idempotencyKey: string;
  signal?: AbortSignal;
  /** Hears a fraction from 0 to 1. */
  onProgress?: (fraction: number) => void;
}

const FAILED = '资源文件上传失败';
const LOST = '网络中断，文件尚未确认上传成功；请在“我的投稿”中刷新状态后重试';

const cancelled = () => new DOMException('已取消上传', 'AbortError');

/** One file as plain bytes. Only this kind of request tells how far it has come. */
export function uploadCircleResourceFile(
  circleId: string,
  resourceId: string,
  file: File,
  { idempotencyKey, signal, onProgress }: UploadOptions,
): Promise<unknown> {
  // A signal that has already aborted fires no further event, so the listener below would never
  // hear of it.
  if (signal?.aborted) return Promise.reject(cancelled());
  return new Promise((resolve, reject) => {
    assertSetOffByUser();
    const request = new XMLHttpRequest();
    const cancel = () => request.abort();
    signal?.addEventListener('abort', cancel, { once: true });

    request.open('POST', `${circleResourcesPath(circleId)}/${encodeURIComponent(resourceId)}/files`);
    request.withCredentials = true;
    // Header values cannot hold characters such as those of `练习.pdf`, hence the encoded name.
    // `contextHeaders` comes last and wins where a name is the same.
    const headers = {
      Accept: 'application/json',
      'Content-Type': 'application/octet-stream',
      'X-File-Name': encodeURIComponent(file.name),
      'X-File-Size': String(file.size),
      'X-File-Mime': file.type || 'application/octet-stream',
      'Idempotency-Key': idempotencyKey,
      ...contextHeaders(),
    };
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);

    request.upload.onprogress = ({ loaded, total }) => {
      // An empty file has a total of 0, and 0 / 0 would report NaN.
      if (total > 0) onProgress?.(loaded / total);
    };
    request.onload = () => {
      const answer = readAnswer(request);
      if (answer instanceof KelvoApiError) return reject(answer);
      onProgress?.(1);
      resolve(answer);
    };
    request.onerror = () => reject(new Error(LOST));
    request.onabort = () => reject(cancelled());
    // This event follows load, error and abort alike, so a signal that outlives the upload keeps
    // no listener.
    request.onloadend = () => signal?.removeEventListener('abort', cancel);
    request.send(file);
  });
}

function readAnswer(request: XMLHttpRequest): unknown {
  const { status, responseText } = request;
  let body: unknown;
  try {
    body = JSON.parse(responseText);
  } catch {
    // Some proxy between here and the service has answered.
  }
  if (status >= 200 && status < 300 && isRecord(body) && body.ok === true) return body.data;
  const requestId = request.getResponseHeader('X-Request-Id');
  const response = new Response(null, { headers: requestId ? { 'X-Request-Id': requestId } : {} });
  // A status that is no error by itself, such as 200 with a body that is not JSON, is reported as
  // 503.
  return new KelvoApiError(parseErrorEnvelope(response, body, FAILED), status >= 400 && status < 600 ? status : 503);
}
