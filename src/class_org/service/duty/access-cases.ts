/*
 * Pairs the duty routes with the group that each is for and with the query, headers or body to
 * send, and makes the rows that those routes act on. The requests share one name, layout and
 * draft, so a change to the contract is mostly made once. The function at the end inserts a roster
 * and a snapshot for a given class and returns their ids under the names used in the paths.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { defaultDutyLayout } from '../../model/duty/duty-layout.ts';
import { dutyRosters, dutySnapshots } from '../tables.ts';

const DUTY = '/api/kelvo/v1/duty-rosters';
const classId = ':classId';
const name = '不应生效的值日表';
const layout = defaultDutyLayout();
const grid = { name, layout, assignments: [] };
const draft = { classId, name, startDate: '2026-09-01' };
/**
 * No resource is made for these cases, so the class placeholder fills both id fields.
 */
const template = { resourceId: classId, revisionId: classId };
/**
 * Saving the grid and applying a snapshot both read the expected roster version from this header.
 */
const headers = { 'If-Match': '1' };

export const dutyAccess: AccessCases = {
  [`GET ${DUTY}/context`]: { for: 'TEACHERS', query: '?classId=:classId' },
  [`POST ${DUTY}/rosters`]: { for: 'LEADERS', body: { ...draft, cycleDays: 5 } },
  [`POST ${DUTY}/rosters/from-resource`]: { for: 'LEADERS', body: { ...draft, ...template } },
  [`PUT ${DUTY}/rosters/:rosterId/grid`]: { for: 'LEADERS', headers, body: grid },
  [`GET ${DUTY}/snapshots`]: { for: 'TEACHERS', query: '?classId=:classId' },
  [`POST ${DUTY}/snapshots`]: { for: 'LEADERS', body: { classId, ...grid } },
  [`PATCH ${DUTY}/snapshots/:snapshotId`]: { for: 'LEADERS', body: { name } },
  [`DELETE ${DUTY}/snapshots/:snapshotId`]: { for: 'LEADERS' },
  [`POST ${DUTY}/snapshots/:snapshotId/apply`]: { for: 'LEADERS', headers },
};

/**
 * The returned keys must stay equal to the path parameters :rosterId and :snapshotId in the table
 * above.
 */
export async function dutyIds(db: Db, { classId, homeroom }: MadeClass) {
  // The stored name differs from the one that the requests send, so a row that was overwritten can
  // be told from one that was not.
  const kept = { classId, name: '保密值日表', layout, assignments: [] };
  const roster = { ...kept, startDate: '2026-09-01', cycleDays: 5, updatedBy: homeroom.userId };
  const rosterId = await insertRow(db, dutyRosters, roster);
  const snapshot = { ...kept, createdBy: homeroom.userId };
  const snapshotId = await insertRow(db, dutySnapshots, snapshot);
  return { rosterId, snapshotId };
}
