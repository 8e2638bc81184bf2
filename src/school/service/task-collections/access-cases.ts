/*
 * Pairs each route of the task collections with those who may call it and a body to send, and
 * inserts the collection to call it on. `taskCollectionIds` returns its id under the name that the
 * paths use as `:collectionId`. The row starts out ACTIVE, the one state in which the appends, a
 * new participant and the move to CLOSING are all open.
 */
import { buildTeacher } from '#core/service/testing.ts';
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { taskCollectionParticipants, taskCollections } from '../tables.ts';

const COLLECTIONS = '/api/kelvo/v1/task-collections';
const COLLECTION = `${COLLECTIONS}/:collectionId`;
const expectedVersion = 1;

export const taskCollectionAccess: AccessCases = {
  [`GET ${COLLECTIONS}`]: { for: 'ANYONE' },
  [`POST ${COLLECTIONS}`]: {
    for: 'ANYONE',
    body: { kind: 'PROJECT', title: '校园植物图鉴', category: null, description: null },
  },
  [`GET ${COLLECTION}`]: { for: 'TEACHERS' },
  [`POST ${COLLECTION}/transition`]: {
    for: 'LEADERS',
    body: { expectedVersion, targetStatus: 'CLOSING', targetPhase: 'SUMMARY', reason: '测试权限' },
  },
  [`POST ${COLLECTION}/participants`]: {
    for: 'LEADERS',
    body: { expectedVersion, studentId: ':studentId', role: 'MEMBER' },
  },
  [`POST ${COLLECTION}/records`]: { for: 'TEACHERS', body: { expectedVersion, phase: 'NOTICE', content: '测试' } },
  [`POST ${COLLECTION}/documents`]: { for: 'TEACHERS', body: { expectedVersion, title: '测试', kind: 'DOCUMENT' } },
  [`POST ${COLLECTION}/outcomes`]: { for: 'TEACHERS', body: { expectedVersion, title: '测试', kind: 'OUTCOME' } },
};

/** Of a teacher who does not teach the class. */
export async function taskCollectionIds(db: Db, { accountId, studentId }: MadeClass) {
  const { userId: createdBy } = await buildTeacher(db);
  const collectionId = await insertRow(db, taskCollections, {
    accountId,
    createdBy,
    kind: 'COMPETITION',
    title: '数学建模',
    status: 'ACTIVE',
  });
  // Without this row `isSeen` would give the class's teacher nothing: being neither maker nor
  // administrator, she reaches the collection only through the student.
  await db.insert(taskCollectionParticipants).values({ collectionId, studentId });
  return { collectionId };
}
