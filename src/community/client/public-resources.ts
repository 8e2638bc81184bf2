import { saveFile } from '#core/files/save-file.ts';
import { isRecord } from '#core/is-record.ts';
import { createClient, createDataClient, createFileClient, type FailureWords } from '#core/request/data-client.ts';
import { hasStatus } from '#core/request/errors.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import type { OwnRecommendation } from '../contract/circle-resources.ts';
import { type MyPublicResources, myPublicResources } from '../contract/public-resources.ts';

const PUBLIC_RESOURCES = '/api/kelvo/v1/public-resources';

/** The pages show in their own place what failed. */
const ask = (path: string, fallback: string, init?: RequestInit, words?: FailureWords) =>
  createDataClient(fallback, () => {}, words)(PUBLIC_RESOURCES + path, init);

/** None while there is no resource centre, or for who is not signed in there. */
export async function fetchMyPublicResources(signal?: AbortSignal): Promise<MyPublicResources | null> {
  const unreadable = '我的资源返回格式无效，请稍后重试。';
  const wordsFor: FailureWords['wordsFor'] = ({ status }) => (status === 200 ? unreadable : undefined);
  try {
    const data = await ask('/mine', '我的资源暂不可用，请稍后重试。', { signal }, { wordsFor });
    return readAnswer(myPublicResources, data, unreadable);
  } catch (error) {
    if (hasStatus(error, 401, 503)) return null;
    throw error;
  }
}

/** None for who is signed in through her school alone. */
export async function fetchRecommended(signal?: AbortSignal): Promise<OwnRecommendation[]> {
  try {
    return (await ask('/recommended', '推荐记录暂不可用，请稍后重试。', { signal })) as OwnRecommendation[];
  } catch (error) {
    if (hasStatus(error, 401, 403, 503)) return [];
    throw error;
  }
}

export async function markPublicResourceSeen(resourceId: string): Promise<void> {
  await ask(`/${encodeURIComponent(resourceId)}/seen-version`, '标记新版本失败，请稍后重试。', { method: 'POST' });
}

const PROMPT_KEY = 'kelvoResourceAuthPrompt';
const UUID_V4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** Whether it has been told. Anything else may pass: the next download of the file tells again. */
const tellReturn = createClient(
  () => {},
  undefined,
  async ({ ok, status }) => ok || [400, 403, 404].includes(status),
);

/** A public page had asked to sign in for this file: tells that it worked, once. */
export async function confirmResourceAuthReturn(fileId: string): Promise<void> {
  const stored = sessionStorage.getItem(PROMPT_KEY);
  if (!stored) return;
  const promptEventId = promptFor(fileId, stored);
  if (promptEventId) {
    const body = JSON.stringify({ promptEventId, fileId });
    if (!(await tellReturn(`${PUBLIC_RESOURCES}/auth-return`, { method: 'POST', body }))) return;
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

const readFile = createFileClient('', () => {}, {
  wordsFor: ({ status }) =>
    status === 404 ? '该文件已下架，请返回资源详情查看新版本。' : '文件暂时无法下载，请点击继续下载重试。',
});

export async function downloadPublicResourceFile(fileId: string): Promise<void> {
  confirmResourceAuthReturn(fileId).catch(() => {}); // a figure of the platform's, nothing for the teacher
  const { file, response } = await readFile(`${PUBLIC_RESOURCES}/files/${fileId}/content`);
  saveFile(file, nameOf(response) ?? '班主任资源');
}

function nameOf(response: Response): string | null {
  const [, name] = /filename\*=UTF-8''([^;]*)/i.exec(response.headers.get('Content-Disposition') ?? '') ?? [];
  try {
    return name ? decodeURIComponent(name) : null;
  } catch {
    return null;
  }
}
