import { and, eq, type SQL, sql } from 'drizzle-orm';
import { isInClass } from '#roster/service/in-class.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AssignmentState } from '../../contract/checkin.ts';
import { assignmentStates, checkinSubmissions, checkinTasks } from './tables.ts';

// How a student stands with a task, for queries that join the task with what is stored for the student.

/** Joins what is stored of a student for a task. */
export const ofTaskAndStudent = (stored: typeof checkinSubmissions | typeof assignmentStates) =>
  and(eq(stored.taskId, checkinTasks.id), eq(stored.studentId, students.id));

const isHandedIn = sql<boolean>`coalesce(${checkinSubmissions.status} in ('SUBMITTED', 'APPROVED'), false)`;

/** What the teacher marked; in a chain check-in only confirmations count. */
export const markedStatus: SQL<AssignmentState | null> = sql`case when not ${checkinTasks.isChain}
  then ${assignmentStates.status} end`;

/** The teacher has sent it back, or taken it back. */
const isReturned = sql`${checkinSubmissions.status} in ('REVISION_REQUIRED', 'VOID')`;

/**
 * What the teacher marked counts, else what was handed in. Of an ordinary task only what deviates is recorded: without
 * either the student has no state there, and counts as done.
 */
export const assignmentStatus: SQL<AssignmentState | null> = sql`coalesce(${markedStatus}, case
  when ${isHandedIn} and ${checkinSubmissions.isLate} and not ${checkinTasks.isChain} then 'INCOMPLETE'
  when ${isHandedIn} then 'COMPLETED'
  when ${checkinTasks.taskType} = 'ASSIGNMENT' or ${checkinTasks.isChain} or ${isReturned} then 'UNRECORDED' end)`;

export const isDone = sql<boolean>`coalesce(${assignmentStatus}, 'COMPLETED') = 'COMPLETED'`;

/** Nobody waits for homework of who is suspended. */
export const isAsked = (classId: string | typeof checkinTasks.classId) =>
  and(isInClass(classId), sql`${students.enrollmentStatus} is distinct from 'SUSPENDED'`);

export async function askedStudents(db: Db, classId: string): Promise<string[]> {
  const rows = await db
    .select({ id: students.id })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .where(isAsked(classId));
  return rows.map(({ id }) => id);
}
