/*
 * Lists, for each route of this area, which group of staff it is for and a body to call it with,
 * and creates the rows those routes name. The duty and chore areas add their own routes and ids,
 * so the callers get one table and one set of ids.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { createDefaultCadreStore } from '../model/cadre/cadre-store.ts';
import { choreAccess, choreIds } from './chores/access-cases.ts';
import { dutyAccess, dutyIds } from './duty/access-cases.ts';
import { cadreGrants } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId`;
const granted = { role: 'GROUP_LEADER', subjectId: null, abilities: ['attendance.edit'], expiresAt: null };
const reason = '不应生效的操作';

/**
 * The first chart is sent with version 0, which stands for a class that has none yet.
 */
export const classOrgAccess: AccessCases = {
  [`GET ${OF_CLASS}/cadre-architecture`]: { for: 'TEACHERS' },
  [`PUT ${OF_CLASS}/cadre-architecture`]: {
    for: 'LEADERS',
    body: { expectedVersion: 0, store: createDefaultCadreStore('') },
  },
  [`GET ${OF_CLASS}/cadre-grants`]: { for: 'TEACHERS' },
  [`POST ${OF_CLASS}/cadre-grants`]: { for: 'LEADERS', body: { studentId: ':studentId', ...granted } },
  [`PATCH ${DAILY_WORK}/cadre-grants/:grantId`]: { for: 'LEADERS', body: { expectedVersion: 1, ...granted, reason } },
  [`POST ${DAILY_WORK}/cadre-grants/:grantId/revoke`]: { for: 'LEADERS', body: { expectedVersion: 1, reason } },
  [`GET ${OF_CLASS}/attendance-leave-plans`]: { for: 'TEACHERS' },
  ...dutyAccess,
  ...choreAccess,
};

/** What the cases name besides the class and its student. */
export async function classOrgIds(db: Db, made: MadeClass) {
  const { classId, studentId, homeroom } = made;
  // Role and abilities differ from those in granted, so the PATCH case asks for a real change.
  // Without as const the role would widen to string.
  const grant = { classId, studentId, role: 'MONITOR' as const, abilities: ['points.record'] };
  const grantId = await insertRow(db, cadreGrants, { ...grant, grantedBy: homeroom.userId });
  // The names returned match the placeholders in the paths: grantId fills :grantId.
  return { grantId, ...(await dutyIds(db, made)), ...(await choreIds(db, made)) };
}
