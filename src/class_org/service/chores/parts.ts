/*
 * Moves chores and their parts from state to state: an officer claims a chore and hands out parts,
 * the owners hand them in, and the teacher approves or rejects them. Each action locks the row of
 * the chore, checks who acts and what state things are in, then changes the status and notes an
 * event. The lock puts the actions on one chore in a row, and the checks stay true until the write
 * only if the whole action runs in one transaction.
 */
import { and, eq, sql } from 'drizzle-orm';
import { bookEntries } from '#growth/service/ledger/book-entries.ts';
import { holdInClass, isInClass } from '#roster/service/in-class.ts';
import { classMemberships } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { versionConflict } from '#service/versioned-update.ts';
import type { SubtaskSettlement, SubtaskVerdict } from '../../contract/service-tasks.ts';
import { serviceSubtasks, serviceTasks } from '../tables.ts';
import { isDone, isListed, isToClaim, noteEvent, partStatus } from './chores.ts';

type Part = typeof serviceSubtasks.$inferSelect;

/**
 * The teacher's word on a part that was handed in. An approved one gives its student a point, in the same transaction;
 * whoever has left the class meanwhile gets none.
 */
export async function verifyPart(
  db: Db,
  ctx: AccountContext,
  partId: string,
  verdict: SubtaskVerdict,
): Promise<SubtaskSettlement> {
  const { status, expectedVersion } = verdict;
  const { part, task } = await holdPart(db, partId);
  // The right is asked in the class of the chore, which is known only now that the part has been
  // looked up.
  await demand(db, ctx, 'CLASS_WORK_MANAGE', task);
  // Of four approvals sent with version 2 the first raises it to 3; the others wait for the lock,
  // read 3 and end here, so no second point is booked.
  if (part.version !== expectedVersion) versionConflict('这个分包的状态已经变化，请刷新后再核验');
  if (part.status !== 'SUBMITTED') conflict('只有提交后的分包可以核验');
  await changePart(db, part, status);
  const event = { taskId: task.id, subtaskId: partId, eventType: status };
  if (status === 'REJECTED') {
    await noteEvent(db, event);
    return { isSettled: false };
  }

  const booked = await bookEntries(db, ctx, {
    classId: task.classId,
    studentIds: part.ownerStudentId ? [part.ownerStudentId] : [],
    ruleName: `我为人人 · ${part.title}`,
    dimensionKey: 'LABOR',
    growthValueDelta: 1,
    beanDelta: 0,
    reason: task.title,
  });
  const isSettled = booked > 0;
  // An approval without a point is noted as well, and only then does the event carry isSettled.
  await noteEvent(db, { ...event, metadata: isSettled ? {} : { isSettled } });
  // Read after changePart, so that this approval counts. partStatus turns open parts of students
  // who left into CANCELLED, which keeps them from holding up the chore: APPROVED and CANCELLED
  // finish it, APPROVED and SUBMITTED do not.
  const parts = await db
    .select({ status: partStatus })
    .from(serviceSubtasks)
    .where(eq(serviceSubtasks.taskId, task.id));
  if (isDone(parts)) await changeTask(db, task.id, { status: 'COMPLETED', completedAt: new Date() });
  return { isSettled };
}

// What students do, in their own program.

/** An officer of the class takes a chore on. */
export async function claimTask(db: Db, taskId: string, studentId: string) {
  const task = await holdTask(db, taskId);
  await demandOffice(db, task.classId, studentId);
  // The locked row does not tell whether its claimer still has an office, so the database is asked
  // again with isToClaim. While the claimer has one, the count is 0.
  const canClaim = and(eq(serviceTasks.id, taskId), isToClaim);
  if ((await db.$count(serviceTasks, canClaim)) === 0) conflict('这件小事已经有人认领');
  await changeTask(db, taskId, { status: 'CLAIMED', claimedByStudentId: studentId });
  await noteEvent(db, { taskId, actorStudentId: studentId, eventType: 'CLAIMED' });
}

/** The officer who has claimed a chore hands out a part of it. */
export async function handOutPart(
  db: Db,
  taskId: string,
  studentId: string,
  { title, ownerStudentId }: { title: string; ownerStudentId: string },
) {
  const task = await holdTask(db, taskId);
  await demandOffice(db, task.classId, studentId);
  if (task.status !== 'CLAIMED' || task.claimedByStudentId !== studentId) conflict('只有认领人可以拆分这件小事');
  // The owner is held against the class of the chore, because a part of somebody who is not active
  // there would read as CANCELLED at once.
  await holdInClass(db, { classId: task.classId, studentId: ownerStudentId });
  const subtaskId = await insertRow(db, serviceSubtasks, { taskId, title, ownerStudentId });
  const event = { taskId, subtaskId, actorStudentId: studentId, metadata: { ownerStudentId } };
  await noteEvent(db, { ...event, eventType: 'SUBTASK_ASSIGNED' });
}

/** Done by its student, for the first time or again after it was returned. */
export async function handInPart(db: Db, partId: string, studentId: string) {
  const { part, task } = await holdPart(db, partId);
  await holdInClass(db, { classId: task.classId, studentId });
  if (part.ownerStudentId !== studentId) fail(403, 'FORBIDDEN', '只能提交自己负责的分包');
  // A part that is already SUBMITTED or APPROVED ends here, so pressing twice notes one event.
  if (part.status !== 'ASSIGNED' && part.status !== 'REJECTED') conflict('这个分包已经提交');
  await changePart(db, part, 'SUBMITTED');
  await noteEvent(db, { taskId: task.id, subtaskId: partId, actorStudentId: studentId, eventType: 'SUBMITTED' });
}

/** Whoever does something for the same chore waits here until the transaction ends. */
async function holdTask(db: Db, taskId: string) {
  // With isListed in the condition, a chore that has left the list is not found for any action on
  // it or its parts.
  const [task] = await db
    .select()
    .from(serviceTasks)
    .where(and(eq(serviceTasks.id, taskId), isListed))
    .for('update');
  return task ?? fail(404, 'NOT_FOUND', '没有找到这件班级小事，可能已经归档');
}

async function holdPart(db: Db, partId: string) {
  const isPart = eq(serviceSubtasks.id, partId);
  // This first read only finds the chore, as the lock is on the chore and not on the part. The
  // part is read in full after the lock, since its version and status may change during the wait.
  const [found] = await db.select({ taskId: serviceSubtasks.taskId }).from(serviceSubtasks).where(isPart);
  if (!found) return fail(404, 'NOT_FOUND', '没有找到这个分包');
  const task = await holdTask(db, found.taskId);
  const [part] = await db.select().from(serviceSubtasks).where(isPart);
  return { task, part: part as Part };
}

/**
 * Raising the version with each change is what lets verifyPart notice a verdict based on an
 * earlier state.
 */
const changePart = (db: Db, { id }: Part, status: Part['status']) =>
  db
    .update(serviceSubtasks)
    .set({ status, version: sql`${serviceSubtasks.version} + 1` })
    .where(eq(serviceSubtasks.id, id));

const changeTask = (db: Db, taskId: string, change: Partial<typeof serviceTasks.$inferInsert>) =>
  db
    .update(serviceTasks)
    .set({ ...change, version: sql`${serviceTasks.version} + 1` })
    .where(eq(serviceTasks.id, taskId));

/**
 * Any position will do: ['班长'] has cardinality 1 and passes, an empty array has 0 and is refused.
 * isToClaim measures the office in the same way, and the two have to agree.
 */
async function demandOffice(db: Db, classId: string, studentId: string) {
  const holdsOne = and(
    isInClass(classId),
    eq(classMemberships.studentId, studentId),
    sql`cardinality(${classMemberships.classPositions}) > 0`,
  );
  if ((await db.$count(classMemberships, holdsOne)) === 0) fail(403, 'FORBIDDEN', '只有班干部可以认领和拆分班级小事');
}
