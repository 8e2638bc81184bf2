/*
 * Lists, creates, changes and revokes the grants of student officers, and reads the subject
 * catalogue from another service path. Grant calls go through cadreRequest and cadreWrite, with
 * listing and creating addressed by class, changing and revoking by grant id. Grants are cast to
 * their type as they arrive, whereas catalogue rows are rebuilt field by field.
 */
import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import type { CadreGrant, CadreGrantChange, NewCadreGrant } from '../contract/cadre-grants.ts';
import { cadreRequest, cadreWrite } from './cadre-request.ts';

const grantsOf = (classId: string) => `classes/${encodeURIComponent(classId)}/cadre-grants`;
const grantPath = (grantId: string) => `cadre-grants/${encodeURIComponent(grantId)}`;

/** Those that count now, the oldest first; `includeRevoked` adds all that have ended. */
export async function listCadreGrants(
  classId: string,
  includeRevoked = false,
  signal?: AbortSignal,
): Promise<CadreGrant[]> {
  return (await cadreRequest(`${grantsOf(classId)}?includeRevoked=${includeRevoked}`, { signal })) as CadreGrant[];
}

export async function createCadreGrant({
  classId,
  studentId,
  role,
  subjectId,
  abilities,
  expiresAt,
}: NewCadreGrant & { classId: string }): Promise<CadreGrant> {
  // classId is left out here because it already stands in the path.
  const body = { studentId, role, subjectId, abilities, expiresAt };
  return (await cadreWrite('POST', grantsOf(classId), body)) as CadreGrant;
}

/** Refused with 409 when somebody else has changed the grant since `expectedVersion`. */
export async function updateCadreGrant(
  grantId: string,
  { expectedVersion, role, subjectId, abilities, expiresAt, reason }: CadreGrantChange,
): Promise<CadreGrant> {
  // JSON.stringify drops undefined fields but keeps null, so a null expiresAt or subjectId does
  // reach the server.
  const body = { expectedVersion, role, subjectId, abilities, expiresAt, reason };
  return (await cadreWrite('PATCH', grantPath(grantId), body)) as CadreGrant;
}

export async function revokeCadreGrant(grantId: string, expectedVersion: number, reason: string): Promise<void> {
  await cadreWrite('POST', `${grantPath(grantId)}/revoke`, { expectedVersion, reason });
}

export interface CatalogSubject {
  id: string;
  name: string;
  code: string;
}

const requestCatalog = createDataClient('学科目录暂时无法读取', () => {});

/** The subjects of the class's school, for the grant of a 科代表. */
export async function fetchSchoolSubjectCatalog(classId: string, signal?: AbortSignal): Promise<CatalogSubject[]> {
  const path = `/api/kelvo/v2/school-foundation/catalog?classId=${encodeURIComponent(classId)}`;
  const catalog = await requestCatalog(path, { signal });
  // An answer without a subjects array yields an empty list, not an error.
  const subjects: unknown[] = isRecord(catalog) && Array.isArray(catalog.subjects) ? catalog.subjects : [];
  // Missing values become empty text, and rows lacking an id or a name then fall out: { id: 'a',
  // name: 'x' } stays with code '', { id: 'a' } goes.
  return subjects
    .map((subject) => (isRecord(subject) ? subject : {}))
    .map(({ id, name, code }) => ({ id: String(id || ''), name: String(name || ''), code: String(code || '') }))
    .filter(({ id, name }) => id && name);
}
