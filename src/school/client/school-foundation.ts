/*
 * Reads and changes a school's foundation data: catalog, teacher profiles, classes, teaching
 * assignments and organization units. Lists go through fetchAllFoundationPages, which gathers raw
 * rows, and a normalizer from the contracts then turns them into typed ones. Changes go through
 * `write`, or through `end` for steps that need a reason, and both discard the answer. A caller
 * therefore has to read a record again to learn its new version before changing it once more.
 */
import { isRecord } from '#core/is-record.ts';
import { createDataClientWithResponse } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  type NewTeachingAssignment,
  normalizeTeacherProfiles,
  normalizeTeachingAssignments,
  type TeacherProfile,
  type TeachingAssignment,
} from '../contract/teaching.ts';
import {
  type NewUnitClass,
  normalizeOrganizationUnits,
  normalizeUnitAuthorizations,
  normalizeUnitClassLinks,
  type OrganizationUnit,
  type OrganizationUnitDraft,
  type UnitAuthorization,
  type UnitClassLink,
  type UnitGrant,
  type UnitGrantChange,
} from '../contract/units.ts';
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
  // Rows stay unchecked here. They are normalized by the caller once the pages are complete, so a
  // bad row does not stop the paging.
  const rows: unknown[] = [];
  let cursor = '';
  for (let page = 0; page < MOST_PAGES; page += 1) {
    const { data, meta } = await schoolFoundationRequest(path + cursor, { signal });
    // Anything but an array fails the whole read, so rows already collected are never passed off
    // as a full list.
    if (!Array.isArray(data)) throw new Error('教学服务返回了无效列表');
    rows.push(...data);
    const next = isRecord(meta) ? meta.nextCursor : null;
    // A cursor that is missing, empty or not text marks the last page.
    if (typeof next !== 'string' || !next) return rows;
    // Replaces the previous cursor instead of adding to it. It starts with `&`, which is why
    // `path` must already have a query: `/classes?limit=1` with cursor `a&b=1` becomes
    // `/classes?limit=1&cursor=a%26b%3D1`.
    cursor = `&cursor=${encodeURIComponent(next)}`;
  }
  // Reached when the hundredth page still names a next one. The collected rows are dropped, since
  // a cut list would look complete.
  throw new Error('教学数据分页过多，请缩小组织范围后重试');
}

export async function fetchSchoolCatalog(signal?: AbortSignal): Promise<SchoolCatalog> {
  return normalizeFoundationCatalog((await schoolFoundationRequest('/catalog', { signal })).data);
}

/** The classes of the account, also those that the teacher has nothing to do with. */
export async function listFoundationClasses(signal?: AbortSignal): Promise<FoundationClass[]> {
  return normalizeFoundationClasses(await fetchAllFoundationPages('/classes?status=ACTIVE&limit=200', signal));
}

/** What the pages of a school need at once. */
export interface SchoolFoundationBundle {
  catalog: SchoolCatalog;
  profiles: TeacherProfile[];
  classes: FoundationClass[];
  assignments: TeachingAssignment[];
  organizationUnits: OrganizationUnit[];
}

/**
 * Starts the five reads together and waits for them all. If one fails the bundle fails, and the
 * other requests run on unless the caller aborts the shared signal.
 */
export async function fetchSchoolFoundationBundle(signal?: AbortSignal): Promise<SchoolFoundationBundle> {
  const [catalog, profiles, classes, assignments, organizationUnits] = await Promise.all([
    fetchSchoolCatalog(signal),
    fetchAllFoundationPages('/teacher-profiles?status=ACTIVE&limit=200', signal).then(normalizeTeacherProfiles),
    listFoundationClasses(signal),
    fetchAllFoundationPages('/teaching-assignments?limit=200', signal).then(normalizeTeachingAssignments),
    fetchAllFoundationPages('/organization-units?status=ACTIVE&limit=200', signal).then(normalizeOrganizationUnits),
  ]);
  return { catalog, profiles, classes, assignments, organizationUnits };
}

const UNITS = '/organization-units';
const unitPath = (unitId: string) => `${UNITS}/${encodeURIComponent(unitId)}`;

/**
 * The query is part of the path because the paging appends its cursor to it.
 */
export async function listUnitAuthorizations(unitId: string, signal?: AbortSignal): Promise<UnitAuthorization[]> {
  const path = `${unitPath(unitId)}/authorizations?status=ACTIVE&limit=200`;
  return normalizeUnitAuthorizations(await fetchAllFoundationPages(path, signal));
}

export async function listUnitClassLinks(unitId: string, signal?: AbortSignal): Promise<UnitClassLink[]> {
  const path = `${unitPath(unitId)}/classes?status=ACTIVE&limit=200`;
  return normalizeUnitClassLinks(await fetchAllFoundationPages(path, signal));
}

/**
 * Resolves to nothing; a failed request rejects and reaches the caller.
 */
async function write(method: 'POST' | 'PATCH', path: string, headers: Record<string, string>, body: object) {
  await schoolFoundationRequest(path, { method, headers, body: JSON.stringify(body) });
}

/**
 * The least a record must bring along to be changed: which one it is, and the state the caller has
 * seen.
 */
interface Versioned {
  id: string;
  version: number;
}

/**
 * Sends the version twice, to writeHeaders and as `expectedVersion` in the body, whereas the PATCH
 * calls give it to the headers only. Archiving unit `u1` at version 3 posts `{ expectedVersion: 3,
 * reason }` to `/organization-units/u1/archive`.
 */
const end = (path: string, purpose: string, { version }: Pick<Versioned, 'version'>, reason: string) =>
  write('POST', path, writeHeaders(purpose, version), { expectedVersion: version, reason });

export const createOrganizationUnit = (draft: OrganizationUnitDraft) =>
  write('POST', UNITS, writeHeaders('organization-unit'), draft);

export const updateOrganizationUnit = ({ id, version }: Versioned, draft: OrganizationUnitDraft) =>
  write('PATCH', unitPath(id), writeHeaders('organization-unit', version), draft);

export const archiveOrganizationUnit = (unit: Versioned, reason: string) =>
  end(`${unitPath(unit.id)}/archive`, 'organization-unit', unit, reason);

const AUTHORIZATION = 'organization-unit-authorization';
/**
 * Once granted, an authorization is addressed by its own id and no longer below its unit.
 */
const authorizationPath = (id: string) => `/organization-unit-authorizations/${encodeURIComponent(id)}`;

export const grantUnitAuthorization = (unitId: string, grant: UnitGrant) =>
  write('POST', `${unitPath(unitId)}/authorizations`, writeHeaders(AUTHORIZATION), grant);

export const updateUnitAuthorization = ({ id, version }: Versioned, change: UnitGrantChange) =>
  write('PATCH', authorizationPath(id), writeHeaders(AUTHORIZATION, version), change);

export const revokeUnitAuthorization = (grant: Versioned, reason: string) =>
  end(`${authorizationPath(grant.id)}/revoke`, AUTHORIZATION, grant, reason);

export const linkClassToUnit = (unitId: string, link: NewUnitClass) =>
  write('POST', `${unitPath(unitId)}/classes`, writeHeaders('organization-unit-class'), link);

/**
 * Takes the link's own id and version, as listUnitClassLinks returns links, and not those of the
 * class or the unit.
 */
export const detachUnitClassLink = (link: Versioned, reason: string) =>
  end(`/organization-unit-class-links/${encodeURIComponent(link.id)}/detach`, 'organization-unit-class', link, reason);

export const createTeachingAssignment = (assignment: NewTeachingAssignment) =>
  write('POST', '/teaching-assignments', writeHeaders('teaching'), assignment);

/**
 * `action` becomes the last segment of the path, so one function serves each transition. Id and
 * version come separately here, hence the small object that `end` expects.
 */
export const transitionTeachingAssignment = (id: string, version: number, action: string, reason: string) =>
  end(`/teaching-assignments/${encodeURIComponent(id)}/${action}`, 'teaching', { version }, reason);
