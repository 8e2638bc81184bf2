import { saveFile } from '#core/files/save-file.ts';
import { isRecord } from '#core/is-record.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { apiFetch, readJson } from '#core/request/transport.ts';
import type { OwnRecommendation } from '../contract/circle-resources.ts';
import { type MyPublicResources, myPublicResources } from '../contract/public-resources.ts';

const PUBLIC_RESOURCES = '/api/kelvo/v1/public-resources';

const ask = (path: string, init: RequestInit = {}) =>
  apiFetch(`${PUBLIC_RESOURCES}${path}`, { credentials: 'include', cache: 'no-store', ...init });

/** The service's own words, if it has any. */
async function refusalOf(response: Response, fallback: string) {
  const body = await readJson(response);
  const error = isRecord(body) && isRecord(body.error) ? body.error : {};
  return new Error(typeof error.message === 'string' && error.message ? error.message : fallback);
}

/** None while there is no resource centre, or for who is not signed in there. */
export async function fetchMyPublicResources(signal?: AbortSignal): Promise<MyPublicResources | null> {
  const response = await ask('/mine', { signal });
  if (response.status === 503 || response.status === 401) return null;
  if (!response.ok) throw await refusalOf(response, '我的资源暂不可用，请稍后重试。');
  const body = await readJson(response);
  const data = isRecord(body) && body.ok === true ? body.data : undefined;
  return readAnswer(myPublicResources, data, '我的资源返回格式无效，请稍后重试。');
}

/** None for who is signed in through her school alone. */
export async function fetchRecommended(signal?: AbortSignal): Promise<OwnRecommendation[]> {
  const response = await ask('/recommended', { signal });
  if ([401, 403, 503].includes(response.status)) return [];
  if (!response.ok) throw await refusalOf(response, '推荐记录暂不可用，请稍后重试。');
  return ((await readJson(response)) as { data: OwnRecommendation[] }).data;
}

export async function markPublicResourceSeen(resourceId: string): Promise<void> {
  const response = await ask(`/${encodeURIComponent(resourceId)}/seen-version`, { method: 'POST' });
  if (!response.ok) throw await refusalOf(response, '标记新版本失败，请稍后重试。');
}

const PROMPT_KEY = 'kelvoResourceAuthPrompt';
const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** A public page had asked to sign in for this file: tells that it worked, once. */
export async function confirmResourceAuthReturn(fileId: string): Promise<void> {
  const stored = sessionStorage.getItem(PROMPT_KEY);
  if (!stored) return;
  const promptEventId = promptFor(fileId, stored);
  if (promptEventId) {
    const response = await ask('/auth-return', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ promptEventId, fileId }),
    });
    // Anything else may pass: the next download of the file tells again.
    if (!response.ok && ![400, 403, 404].includes(response.status)) return;
  }
  sessionStorage.removeItem(PROMPT_KEY);
}

function promptFor(fileId: string, stored: string): string | null {
  try {
    const prompt: unknown = JSON.parse(stored);
    if (!isRecord(prompt) || prompt.fileId !== fileId || typeof prompt.promptEventId !== 'string') return null;
    return UUID_V4.test(prompt.promptEventId) ? prompt.promptEventId : null;
  } catch {
    return null;
  }
}

export async function downloadPublicResourceFile(fileId: string): Promise<void> {
  confirmResourceAuthReturn(fileId).catch(() => {}); // a figure of the platform's, nothing for the teacher
  const response = await ask(`/files/${fileId}/content`);
  if (response.status === 404) throw new Error('该文件已下架，请返回资源详情查看新版本。');
  if (!response.ok) throw new Error('文件暂时无法下载，请点击继续下载重试。');
  saveFile(await response.blob(), nameOf(response) ?? '班主任资源');
}

function nameOf(response: Response): string | null {
  const [, name] = /filename\*=UTF-8''([^;]*)/i.exec(response.headers.get('Content-Disposition') ?? '') ?? [];
  try {
    return name ? decodeURIComponent(name) : null;
  } catch {
    return null;
  }
}
