/*
 * Describes, for checks of access, who may call the teachers' chore routes and which body to send,
 * and prepares the row whose id the verify route needs in its path.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { serviceSubtasks, serviceTasks } from '../tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const OF_CLASS = `${DAILY_WORK}/classes/:classId`;
const title = '不应生效的小事';

export const choreAccess: AccessCases = {
  [`GET ${OF_CLASS}/service-tasks`]: { for: 'TEACHERS' },
  [`GET ${OF_CLASS}/service-task-stats`]: { for: 'TEACHERS' },
  [`POST ${OF_CLASS}/service-tasks`]: { for: 'LEADERS', body: { title, description: null, dueAt: null } },
  [`POST ${DAILY_WORK}/service-subtasks/:subtaskId/verify`]: {
    for: 'LEADERS',
    body: { status: 'APPROVED', expectedVersion: 1 },
  },
};

/**
 * The part is inserted straight as SUBMITTED, the one status that can be verified, without a claim
 * or an owner. Its id stands for :subtaskId.
 */
export async function choreIds(db: Db, { classId, homeroom }: MadeClass) {
  const task = { classId, title: '保密小事', createdBy: homeroom.userId };
  const taskId = await insertRow(db, serviceTasks, task);
  const part = { taskId, title: '保密分包', status: 'SUBMITTED' as const };
  const subtaskId = await insertRow(db, serviceSubtasks, part);
  return { subtaskId };
}
