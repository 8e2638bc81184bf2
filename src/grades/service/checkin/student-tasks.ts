import { and, desc, eq, sql } from 'drizzle-orm';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, notFound } from '#service/fail.ts';
import type { SubmissionPayload, TaskSubmission } from '../../contract/checkin.ts';
import { isAsked, markedStatus, ofTaskAndStudent } from './student-states.ts';
import { readSubmission, recordSubmission } from './submissions.ts';
import { assignmentStates, checkinSubmissions, checkinTasks, type TaskRow } from './tables.ts';

// The student's and the parent's side: what their programs show, and what comes back from them.

/** Homework and check-ins that were sent to parents, or that they may see. */
const isForParents = sql`(${checkinTasks.taskType} = 'ASSIGNMENT' or ${checkinTasks.isChain})
  and (${checkinTasks.parentVisible} or ${checkinTasks.notifyStudents})`;

/** The published tasks of a student's classes, newest first, each with what the student has handed in and the teacher noted. */
export async function tasksOfStudent(db: Db, studentId: string, viewer: 'STUDENT' | 'GUARDIAN') {
  const rows = await db
    .select({
      task: checkinTasks,
      className: classes.name,
      submission: checkinSubmissions,
      noted: markedStatus,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .innerJoin(classes, eq(classes.id, classMemberships.classId))
    .innerJoin(checkinTasks, eq(checkinTasks.classId, classMemberships.classId))
    .leftJoin(checkinSubmissions, ofTaskAndStudent(checkinSubmissions))
    .leftJoin(assignmentStates, ofTaskAndStudent(assignmentStates))
    .where(
      and(
        eq(students.id, studentId),
        isAsked(checkinTasks.classId),
        eq(classes.status, 'ACTIVE'),
        eq(checkinTasks.lifecycleStatus, 'PUBLISHED'),
        viewer === 'GUARDIAN' ? isForParents : undefined,
      ),
    )
    .orderBy(desc(checkinTasks.createdAt), checkinTasks.id);
  return rows.map(({ task, ...row }) => ({
    ...row,
    task,
    canHandIn: refusalOf(task, row.submission?.status) === null,
  }));
}

/** Why a student can't hand in now; null when nothing is in the way. */
function refusalOf(task: TaskRow, submitted?: string) {
  const { startsAt, dueAt, allowLateSubmission, lifecycleStatus } = task;
  const now = new Date();
  if (task.assignmentType === 'ENTITY') return '实体作业请交给老师检查';
  if (lifecycleStatus !== 'PUBLISHED') return '任务已结束，不能再提交';
  if (startsAt > now) return '任务还没有开始';
  if (submitted === 'APPROVED') return '老师已通过，不用再提交';
  // Who was asked to correct something may do so, also when the time is over.
  if (dueAt < now && !allowLateSubmission && submitted !== 'REVISION_REQUIRED') return '已过截止时间，不能再提交';
  return null;
}

export async function handIn(
  db: Db,
  taskId: string,
  studentId: string,
  payload: SubmissionPayload,
): Promise<TaskSubmission> {
  const [task] = await db.select().from(checkinTasks).where(eq(checkinTasks.id, taskId)).for('share');
  if (!task) return notFound('任务');
  const { status, version } = await readSubmission(db, taskId, studentId);
  const refusal = refusalOf(task, status);
  if (refusal) conflict(refusal);
  const row = { taskId, studentId, expectedVersion: version };
  return recordSubmission(db, task, row, payload, task.dueAt < new Date());
}
