import { createDataClient } from '#core/request/data-client.ts';
import { apiFetch } from '#core/request/transport.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import { PICTURE_MAX_BYTES, PICTURE_TYPES } from '../contract/checkin.ts';

const request = createDataClient('图片上传失败，请稍后重试');

/** Answers what a submission then names as its picture. */
export async function uploadTaskPicture(taskId: string, file: Blob): Promise<{ assetRef: string }> {
  if (!PICTURE_TYPES.includes(file.type)) throw new Error('仅支持 PNG、JPG 或 WebP 图片。');
  if (file.size > PICTURE_MAX_BYTES) throw new Error('图片不能超过 10 MB。');
  const headers = { 'Content-Type': 'application/octet-stream', ...writeHeaders() };
  const path = `/api/checkin/tasks/${encodeURIComponent(taskId)}/pictures`;
  const body = await file.arrayBuffer();
  return (await request(path, { method: 'POST', headers, body })) as { assetRef: string };
}

/** The bytes of a picture, which a plain image address could not ask for with the right account. */
export async function fetchTaskPicture(assetRef: string, signal?: AbortSignal): Promise<Blob> {
  const response = await apiFetch(assetRef, { credentials: 'include', signal });
  if (!response.ok) throw new Error('图片暂时无法读取，可能已过期');
  return response.blob();
}
