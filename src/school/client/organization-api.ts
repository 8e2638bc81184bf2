/*
 * Calls the organization service to found schools, to look up regions and schools, and to manage
 * members. Only the answer to founding is checked against a schema; the lists are cast to the
 * types of the contract. Changes to members give no answer back, so a caller who wants the new
 * state has to read the list again.
 */
import * as z from 'zod/mini';
import { createDataClient } from '#core/request/data-client.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import type { MemberRole, OrganizationMembers } from '../contract/members.ts';
import type { NewOrganization, Region, RegionLevel, SchoolLookupRow } from '../contract.ts';

const ORGANIZATIONS = '/api/kelvo/v2/org';
const request = createDataClient('组织管理服务暂不可用');

/**
 * Only the id is required, and zod drops other fields, so the caller gets nothing else from the
 * answer.
 */
const created = z.object({ organization: z.object({ id: z.string() }) });

/** Founds a school; who founds it administers it. */
export async function createOrganization(organization: NewOrganization): Promise<z.output<typeof created>> {
  const answer = await request(`${ORGANIZATIONS}/organizations`, {
    method: 'POST',
    body: JSON.stringify(organization),
  });
  // By now the request has gone through, so the message says that the organization was created and
  // only its answer could not be read. Reported as a plain failure, it would invite founding the
  // school a second time.
  return readAnswer(created, answer, '组织已创建，但服务端返回的数据格式无效');
}

/** All provinces, or the cities or districts of `parent`. */
export async function listRegions(level: RegionLevel, parent?: string, signal?: AbortSignal): Promise<Region[]> {
  // An empty or missing parent is left out of the query instead of being sent as an empty value.
  const query = new URLSearchParams({ level, ...(parent && { parent }) });
  return (await request(`${ORGANIZATIONS}/regions?${query}`, { signal })) as Region[];
}

/** Schools of a province whose name holds `keyword`. Places are named here, and not given by their codes. */
export async function searchSchools(
  { province, keyword, city, limit = 20 }: { province: string; keyword: string; city?: string; limit?: number },
  signal?: AbortSignal,
): Promise<SchoolLookupRow[]> {
  // A limit is sent in every case, 20 unless the caller gives one; this is one request, with no
  // further pages.
  const query = new URLSearchParams({ province, keyword, limit: String(limit), ...(city && { city }) });
  return (await request(`${ORGANIZATIONS}/schools?${query}`, { signal })) as SchoolLookupRow[];
}

/**
 * The base for listing, removing and changing roles. The id is encoded here, so callers pass it
 * raw; encoding it before would do so twice.
 */
const membersPath = (organizationId: string) =>
  `${ORGANIZATIONS}/organizations/${encodeURIComponent(organizationId)}/members`;

export async function listOrganizationMembers(organizationId: string): Promise<OrganizationMembers> {
  return (await request(membersPath(organizationId))) as OrganizationMembers;
}

export async function removeOrganizationMember(organizationId: string, userId: string): Promise<void> {
  await request(`${membersPath(organizationId)}/${encodeURIComponent(userId)}`, { method: 'DELETE' });
}

/**
 * Sends the new role alone, without a version, so nothing in the request tells which role the
 * caller saw before.
 */
export async function setOrganizationMemberRole(
  organizationId: string,
  userId: string,
  roleCode: MemberRole,
): Promise<void> {
  await request(`${membersPath(organizationId)}/${encodeURIComponent(userId)}/role`, {
    method: 'PATCH',
    body: JSON.stringify({ roleCode }),
  });
}
