/*
 * Reads the tag coverage and the users behind a tag scope, one page at a time. Optional parameters
 * are added only when they say something, and the answers are cast without a check.
 */
import { createDataClient } from '#core/request/data-client.ts';
import type { TagCoverageOverview, TagScope, TagUserList } from '../contract/people.ts';

const TAGS = '/api/kelvo/v1/platform/user-tags';
const request = createDataClient('标签分析暂不可用');

export const TAG_PAGE = 20;

export async function fetchTagCoverageOverview(query: string, limit: number, offset: number, signal?: AbortSignal) {
  const parameters = new URLSearchParams({ limit: String(limit), offset: String(offset) });
  // Blanks alone count as no query, and ' vip ' is sent as vip.
  if (query.trim()) parameters.set('query', query.trim());
  return (await request(`${TAGS}/overview?${parameters}`, { signal })) as TagCoverageOverview;
}

export async function listTagUsers(
  scope: TagScope,
  tag: string | undefined,
  limit: number,
  offset: number,
  signal?: AbortSignal,
) {
  const parameters = new URLSearchParams({ limit: String(limit), offset: String(offset), scope });
  // A tag given with another scope is dropped.
  if (scope === 'tag' && tag) parameters.set('tag', tag);
  return (await request(`${TAGS}/users?${parameters}`, { signal })) as TagUserList;
}
