/*
 * Lists, creates, moves and deletes the tasks of a class. Creating and moving both end in
 * `getTask`, which goes through `listTasks`, so callers get the same shape with fresh counts each
 * time. Creating checks the user's access itself; moving and deleting take a row that the caller
 * has already opened, and compare its version with the one the user saw.
 */
import { and, desc, eq, type SQL, sql } from 'drizzle-orm';
import type * as z from 'zod/mini';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { updateVersioned, versionConflict } from '#service/versioned-update.ts';
import type {
  CheckinTask,
  LifecycleStatus,
  newCheckinTask,
  TaskStatus,
  TaskTransition,
} from '../../contract/checkin.ts';
import { isChainCheckinTask } from '../../model/chain-checkin.ts';
import { taskStats } from '../../model/task-stats.ts';
import { askedStudents, isDone } from './student-states.ts';
import { checkinTasks, type TaskRow } from './tables.ts';
import { demandTasks } from './task-access.ts';
import { tellTeachers } from './task-notices.ts';

/**
 * The start matters only once a task is published. The due time plays no part: an overdue task
 * stays in progress until it is ended, which lets `recordSubmission` still accept late work.
 */
export function statusOf({ lifecycleStatus, startsAt }: Pick<TaskRow, 'lifecycleStatus' | 'startsAt'>): TaskStatus {
  if (lifecycleStatus !== 'PUBLISHED') return lifecycleStatus;
  return startsAt > new Date() ? 'NOT_STARTED' : 'IN_PROGRESS';
}

/**
 * What is chosen here goes out to the caller, with the times rewritten as Shanghai time, so a new
 * column becomes visible to whoever may list tasks. `isChain` is selected apart because it is
 * needed for counting only.
 */
const toldOfTask = {
  id: checkinTasks.id,
  name: checkinTasks.name,
  description: checkinTasks.description,
  taskType: checkinTasks.taskType,
  assignmentType: checkinTasks.assignmentType,
  mode: checkinTasks.mode,
  lifecycleStatus: checkinTasks.lifecycleStatus,
  startsAt: checkinTasks.startsAt,
  dueAt: checkinTasks.dueAt,
  createdAt: checkinTasks.createdAt,
  category: checkinTasks.category,
  notifyStudents: checkinTasks.notifyStudents,
  allowLateSubmission: checkinTasks.allowLateSubmission,
  enableReview: checkinTasks.enableReview,
  version: checkinTasks.version,
};

/** The tasks of a class, newest first; with `which` those for which it holds, `most` at the most. */
export async function listTasks(db: Db, classId: string, which?: SQL, most?: number): Promise<CheckinTask[]> {
  // One list serves both the count of records and the total, so a student who left or is suspended
  // is missing from both.
  const asked = await askedStudents(db, classId);
  // Task by task, so that a class with a thousand of them reads its own rows and not those of the whole school.
  const counted = db
    .select({
      recorded: sql<number>`count(*)::integer`.as('recorded'),
      done: sql<number>`count(*) filter (where ${isDone})::integer`.as('done'),
    })
    .from(
      sql`(select * from assignment_states where task_id = ${checkinTasks.id}) assignment_states
        full join (select * from checkin_submissions where task_id = ${checkinTasks.id}) checkin_submissions
        using (student_id)`,
    )
    .where(sql`student_id = any(${sql.param(asked)}::uuid[])`)
    .as('counted');
  // The count runs once for each task and yields a row even when nothing is recorded, so such a
  // task stays in the list with zeros.
  const found = db
    .select({ ...toldOfTask, isChain: checkinTasks.isChain, recorded: counted.recorded, done: counted.done })
    .from(checkinTasks)
    .crossJoinLateral(counted)
    .where(and(eq(checkinTasks.classId, classId), which))
    .orderBy(desc(checkinTasks.createdAt), checkinTasks.id);
  const rows = await (most === undefined ? found : found.limit(most));
  return rows.map(({ isChain, recorded, done, startsAt, dueAt, createdAt, ...row }) => {
    // In an ordinary task, silence means done: with 50 asked, 3 recorded and 1 of those done, 47
    // more are added and 48 count as done. In homework and chain check-ins a student without a
    // record is not done.
    const withoutRecord = row.taskType === 'TASK' && !isChain ? asked.length - recorded : 0;
    return {
      ...row,
      status: statusOf({ ...row, startsAt }),
      startsAt: shanghaiTimeOf(startsAt),
      dueAt: shanghaiTimeOf(dueAt),
      createdAt: shanghaiTimeOf(createdAt),
      stats: taskStats(asked.length, done + withoutRecord),
    };
  });
}

export async function getTask(db: Db, { id, classId }: Pick<TaskRow, 'id' | 'classId'>): Promise<CheckinTask> {
  const [task] = await listTasks(db, classId, eq(checkinTasks.id, id));
  return task ?? notFound('任务');
}

/** One task for each class: in a shared one the classes would see each other's children, and end it for each other. */
export async function createTasks(
  db: Db,
  ctx: AccountContext,
  { classId, scopeClassIds, ...input }: z.output<typeof newCheckinTask>,
): Promise<CheckinTask> {
  // The class itself may also be among the others chosen; the set keeps it from getting the task
  // twice.
  const classIds = [...new Set([classId, ...scopeClassIds])];
  // Each class is checked before anything is written, so one refusal means no class gets the task.
  for (const id of classIds) await demandTasks(db, ctx, 'MANAGE', id);
  const isChain = input.taskType === 'TASK' && isChainCheckinTask(input);
  // A chain check-in begins at once, also when the teacher's clock is ahead.
  const startsAt = isChain ? new Date() : new Date(input.startsAt);
  const dueAt = new Date(input.dueAt);
  // Compared with the start settled above, so a chain check-in whose due time has already passed
  // is refused. Equal times are refused as well.
  if (dueAt <= startsAt) fail(400, 'INVALID_INPUT', '截止时间必须晚于开始时间。');
  const fields = { ...input, isChain, startsAt, dueAt, createdBy: ctx.user.id };
  // A single insert for all classes, so they get their tasks together or not at all.
  const made = await db
    .insert(checkinTasks)
    .values(classIds.map((id) => ({ ...fields, classId: id })))
    .returning();
  // Only the task of the class the user started from is returned; `classIds` contains that class,
  // so the search finds it.
  return getTask(db, made.find((task) => task.classId === classId) as TaskRow);
}

/**
 * Each move has exactly one state to start from. An ended task can't be published again, and
 * nothing leads out of the archive.
 */
const MOVES: Record<TaskTransition, [from: LifecycleStatus, to: LifecycleStatus]> = {
  publish: ['DRAFT', 'PUBLISHED'],
  withdraw: ['PUBLISHED', 'DRAFT'],
  end: ['PUBLISHED', 'ENDED'],
  archive: ['ENDED', 'ARCHIVED'],
};

/** The page looks for these words, to read the task's state again. */
export const refuseState = () => conflict('当前任务状态不支持此操作，请刷新后重试');

export async function moveTask(
  db: Db,
  ctx: AccountContext,
  task: TaskRow,
  transition: TaskTransition,
  expectedVersion: number,
): Promise<CheckinTask> {
  const [from, to] = MOVES[transition];
  // The version comes first, so a page that is out of date hears of that before its move is judged
  // by the state.
  if (task.version !== expectedVersion) versionConflict();
  if (task.lifecycleStatus !== from) refuseState();
  const moved = await updateVersioned(db, checkinTasks, task.id, expectedVersion, { lifecycleStatus: to });
  // For homework and check-ins the switch speaks of students and parents.
  const isForTeachers = task.taskType === 'TASK' && !task.isChain;
  // Comes after the change, so a move that was refused sends no notice.
  if (transition === 'end' && isForTeachers && task.notifyStudents) await tellTeachers(db, ctx, task);
  return getTask(db, moved);
}

export async function deleteTask(db: Db, ctx: AccountContext, task: TaskRow, expectedVersion: number) {
  // This compares the row as the caller read it, while the delete goes by id alone; the caller
  // should hold the row locked, as `openTask` can do. Any lifecycle state may be deleted.
  if (task.version !== expectedVersion) versionConflict();
  await db.delete(checkinTasks).where(eq(checkinTasks.id, task.id));
  // The class goes into the details because the task's row can no longer tell it.
  await audit(db, ctx, { action: 'CHECKIN_TASK_DELETED', target: task.id, details: { classId: task.classId } });
}
