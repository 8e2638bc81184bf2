import { isRecord } from '#core/is-record.ts';
import { createDataClientWithResponse } from '#core/transport.ts';
import {
  type FoundationClass,
  normalizeFoundationCatalog,
  normalizeFoundationClasses,
  type SchoolCatalog,
} from '../contract.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const MOST_PAGES = 100;

const request = createDataClientWithResponse('教学服务暂时不可用');

/** `data` and, for lists, `meta`. */
export const schoolFoundationRequest = (path: string, init?: RequestInit) => request(`${FOUNDATION}${path}`, init);

/** The rows of all pages of a list. `path` has a query already. */
export async function fetchAllFoundationPages(path: string, signal?: AbortSignal): Promise<unknown[]> {
  const rows: unknown[] = [];
  let cursor = '';
  for (let page = 0; page < MOST_PAGES; page += 1) {
    const { data, meta } = await schoolFoundationRequest(path + cursor, { signal });
    if (!Array.isArray(data)) throw new Error('教学服务返回了无效列表');
    rows.push(...data);
    const next = isRecord(meta) ? meta.nextCursor : null;
    if (typeof next !== 'string' || !next) return rows;
    cursor = `&cursor=${encodeURIComponent(next)}`;
  }
  throw new Error('教学数据分页过多，请缩小组织范围后重试');
}

export async function fetchSchoolCatalog(signal?: AbortSignal): Promise<SchoolCatalog> {
  return normalizeFoundationCatalog((await schoolFoundationRequest('/catalog', { signal })).data);
}

/** The classes of the account, also those that the teacher has nothing to do with. */
export async function listFoundationClasses(signal?: AbortSignal): Promise<FoundationClass[]> {
  return normalizeFoundationClasses(await fetchAllFoundationPages('/classes?status=ACTIVE&limit=200', signal));
}
