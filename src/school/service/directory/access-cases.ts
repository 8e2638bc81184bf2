/*
 * States for each directory endpoint who may call it and with what request, and makes the rows
 * those requests point at. The placeholders in the paths and bodies, such as :directoryEntryId,
 * bear the same names as the keys directoryIds returns, so the two must be renamed together.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { directoryEntries, directoryMemberships, organizationUnits } from '../tables.ts';

const FOUNDATION = '/api/kelvo/v2/school-foundation';
const ENTRIES = `${FOUNDATION}/directory/entries`;
const ENTRY = `${ENTRIES}/:directoryEntryId`;

const reason = '不应生效的操作';
const nothing = { title: null, staffNo: null, email: null, phone: null, avatarUrl: null };
const fields = { displayName: '新成员', ...nothing, reason };
/**
 * The rows are newly made and still at version 1, so a request is not turned away for its version.
 */
const atFirst = { 'if-match': '"1"' };
/**
 * Shared by detach and archive. The handlers take the version from the header.
 */
const end = { for: 'SCHOOL', body: { expectedVersion: 1, reason }, headers: atFirst } as const;

export const directoryAccess: AccessCases = {
  [`GET ${FOUNDATION}/directory/context`]: { for: 'ANYONE', inEveryRole: true },
  [`GET ${FOUNDATION}/directory/units`]: { for: 'ANYONE', inEveryRole: true },
  [`GET ${ENTRIES}`]: { for: 'ANYONE', inEveryRole: true },
  [`POST ${ENTRIES}`]: { for: 'SCHOOL', body: fields },
  [`PATCH ${ENTRY}`]: { for: 'SCHOOL', body: fields, headers: atFirst },
  [`POST ${ENTRY}/units`]: {
    for: 'SCHOOL',
    body: { organizationUnitId: ':directoryUnitId', isPrimary: true, sortOrder: 0, reason },
  },
  [`POST ${FOUNDATION}/directory-memberships/:directoryMembershipId/detach`]: end,
  [`POST ${ENTRY}/archive`]: end,
};

/** Somebody in a department. */
export async function directoryIds(db: Db, { accountId }: MadeClass) {
  const department = { accountId, kind: 'DEPARTMENT' as const, code: 'JWC', name: '教务处' };
  // The unit and the entry come first, because the membership refers to both.
  const unitId = await insertRow(db, organizationUnits, department);
  const entryId = await insertRow(db, directoryEntries, { accountId, displayName: '方砚秋' });
  const directoryMembershipId = await insertRow(db, directoryMemberships, { entryId, unitId });
  return { directoryUnitId: unitId, directoryEntryId: entryId, directoryMembershipId };
}
