import { randomUUID } from 'node:crypto';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { fileObjects } from '#service/tables.ts';
import { checkinTasks } from './tables.ts';

const HOUR_MS = 3_600_000;

/** Homework that runs, without a class. */
export const homework = () => ({
  name: '练习册第 42–43 页',
  description: '',
  taskType: 'ASSIGNMENT' as const,
  isChain: false,
  assignmentType: 'ENTITY' as const,
  mode: 'ONE_CLICK' as const,
  startsAt: new Date(Date.now() - HOUR_MS),
  dueAt: new Date(Date.now() + HOUR_MS),
  allowLateSubmission: false,
  notifyStudents: false,
  enableReview: false,
  parentVisible: false,
  answerVisible: false,
});

export async function buildTask(
  db: Db,
  { classId, userId }: { classId: string; userId: number },
  fields: Partial<typeof checkinTasks.$inferInsert> = {},
): Promise<string> {
  return insertRow(db, checkinTasks, { ...homework(), classId, createdBy: userId, ...fields });
}

/** The row of a picture, without its bytes. */
export async function buildPicture(db: Db): Promise<string> {
  const id = randomUUID();
  await db
    .insert(fileObjects)
    .values({ id, kind: 'CHECKIN_PICTURE', name: '', mime: 'image/png', size: 0, sha256: '' });
  return id;
}
