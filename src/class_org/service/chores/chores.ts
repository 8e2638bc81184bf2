/*
 * Lists, counts and publishes the chores of a class, and holds the rules about their state that
 * the actions on chores share. A stored status can lag behind the facts, since a student may leave
 * or lose an office without the chore being touched; isToClaim, partStatus and isDone work out the
 * present one on reading. The list fetches chores, parts and events in three queries and puts them
 * together in memory.
 */
import { and, asc, desc, eq, inArray, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import type {
  NewServiceTask,
  ServiceSubtask,
  ServiceTaskList,
  ServiceTaskStats,
} from '../../contract/service-tasks.ts';
import { serviceSubtasks, serviceTaskEvents, serviceTasks } from '../tables.ts';

/** Thirty days after it was done or due a chore leaves the list, unless a part of it waits for the teacher. */
export const isListed = sql<boolean>`(
  coalesce(${serviceTasks.completedAt}, ${serviceTasks.dueAt}) < now() - interval '30 days'
  and not exists (
    select from ${serviceSubtasks}
    where ${serviceSubtasks.taskId} = ${serviceTasks.id} and ${serviceSubtasks.status} = 'SUBMITTED'
  )
) is not true`;

/** A part whose child has left the class before it was done is nobody's any more. */
export const partStatus = sql<ServiceSubtask['status']>`case
  when ${serviceSubtasks.status} in ('ASSIGNED', 'REJECTED') and not exists (
    select from ${classMemberships} member join ${serviceTasks} task on task.class_id = member.class_id
    where task.id = ${serviceSubtasks.taskId} and member.student_id = ${serviceSubtasks.ownerStudentId}
      and member.status = 'ACTIVE'
  ) then 'CANCELLED' else ${serviceSubtasks.status} end`;

/** Whether a chore can be claimed: also when its claimer has lost the office, or left the class. */
export const isToClaim = sql<boolean>`(${serviceTasks.status} = 'PUBLISHED' or ${serviceTasks.status} = 'CLAIMED' and not exists (
  select from ${classMemberships} officer
  where officer.class_id = ${serviceTasks.classId} and officer.student_id = ${serviceTasks.claimedByStudentId}
    and officer.status = 'ACTIVE' and cardinality(officer.class_positions) > 0
))`;

export async function listServiceTasks(db: Db, classId: string): Promise<ServiceTaskList> {
  // Without a completion or due date the age test in isListed gives null, and "is not true" keeps
  // such a chore in the list. completedAt goes before dueAt, so a chore done late still stays for
  // 30 days after it was done.
  const stored = await db
    .select({ task: serviceTasks, isToClaim })
    .from(serviceTasks)
    .where(and(eq(serviceTasks.classId, classId), isListed))
    .orderBy(desc(serviceTasks.createdAt), desc(serviceTasks.id));
  const ids = stored.map(({ task }) => task.id);
  // The left join keeps a part whose student row is not found, with an empty name.
  const subtasks = await db
    .select({
      id: serviceSubtasks.id,
      taskId: serviceSubtasks.taskId,
      title: serviceSubtasks.title,
      status: partStatus,
      version: serviceSubtasks.version,
      ownerStudentId: serviceSubtasks.ownerStudentId,
      ownerName: sql<string>`coalesce(${students.fullName}, '')`,
    })
    .from(serviceSubtasks)
    .leftJoin(students, eq(students.id, serviceSubtasks.ownerStudentId))
    .where(inArray(serviceSubtasks.taskId, ids))
    .orderBy(asc(serviceSubtasks.createdAt), asc(serviceSubtasks.id));
  const events = await db
    .select()
    .from(serviceTaskEvents)
    .where(inArray(serviceTaskEvents.taskId, ids))
    .orderBy(asc(serviceTaskEvents.id));
  const rows = stored.map(({ task, isToClaim }) => {
    const parts = subtasks.filter(({ taskId }) => taskId === task.id);
    // Tested before isToClaim: if the claimer has left but the parts are APPROVED and CANCELLED,
    // the chore is done and must not be offered again. With APPROVED and ASSIGNED it goes on to
    // the next line.
    if (task.status === 'CLAIMED' && isDone(parts)) return { ...task, status: 'COMPLETED' as const };
    // The former claimer is hidden only in the answer; the row keeps the name and the status until
    // somebody claims the chore anew.
    return isToClaim ? { ...task, status: 'PUBLISHED' as const, claimedByStudentId: null } : task;
  });
  // Goes by the statuses as shown, so a chore whose claimer lost the office counts as published,
  // not as claimed.
  const count = (wanted: string) => rows.filter(({ status }) => status === wanted).length;

  return {
    tasks: rows.map(({ id, title, description, dueAt, status, claimedByStudentId }) => ({
      id,
      title,
      description,
      dueAt: dueAt && shanghaiTimeOf(dueAt),
      status,
      claimedByStudentId,
      subtasks: subtasks.filter(({ taskId }) => taskId === id).map(({ taskId: _, ...part }) => part),
      events: events
        .filter(({ taskId }) => taskId === id)
        .map(({ taskId: _, ...event }) => ({
          ...event,
          id: String(event.id),
          createdAt: shanghaiTimeOf(event.createdAt),
        })),
    })),
    summary: {
      total: rows.length,
      published: count('PUBLISHED'),
      claimed: count('CLAIMED'),
      completed: count('COMPLETED'),
      submittedSubtasks: subtasks.filter(({ status }) => status === 'SUBMITTED').length,
    },
  };
}

/** Something was done, and nobody has anything left to do. */
export const isDone = (parts: readonly Pick<ServiceSubtask, 'status'>[]) =>
  parts.some(({ status }) => status === 'APPROVED') &&
  parts.every(({ status }) => status === 'APPROVED' || status === 'CANCELLED');

/** Counts old chores, too: they tell what the class has done. */
export async function countServiceTasks(db: Db, classId: string): Promise<ServiceTaskStats> {
  const ofClass = eq(serviceTasks.classId, classId);
  // The stored status is enough here, because partStatus replaces only ASSIGNED and REJECTED.
  const partsWith = (status: 'SUBMITTED' | 'APPROVED') =>
    db.$count(
      db
        .select({ id: serviceSubtasks.id })
        .from(serviceSubtasks)
        .innerJoin(serviceTasks, eq(serviceTasks.id, serviceSubtasks.taskId))
        .where(and(ofClass, eq(serviceSubtasks.status, status)))
        .as('parts'),
    );
  // claimedTasks goes by the stored status, so it includes a chore that the list offers again
  // after its claimer left.
  return {
    publishedTasks: await db.$count(serviceTasks, ofClass),
    claimedTasks: await db.$count(serviceTasks, and(ofClass, inArray(serviceTasks.status, ['CLAIMED', 'COMPLETED']))),
    submittedSubtasks: await partsWith('SUBMITTED'),
    approvedSubtasks: await partsWith('APPROVED'),
  };
}

export async function publishServiceTask(
  db: Db,
  { user }: AccountContext,
  classId: string,
  { title, description, dueAt }: NewServiceTask,
) {
  const draft = { classId, title, description, dueAt: dueAt ? new Date(dueAt) : null, createdBy: user.id };
  // The database judges the new row by the same rule as the list: due 29 days ago passes, 31 days
  // ago is refused, no due date passes. The row exists before the check, so it takes a surrounding
  // transaction to undo it on a refusal.
  const [task] = await db.insert(serviceTasks).values(draft).returning({ id: serviceTasks.id, isListed });
  if (!task?.isListed) return fail(400, 'INVALID_INPUT', '截止时间已经过去一个多月，请检查日期');
  await noteEvent(db, { taskId: task.id, eventType: 'PUBLISHED' });
  return { id: task.id };
}

/**
 * Callers pass the db of their own change, so that within a transaction the event is kept or lost
 * together with it.
 */
export async function noteEvent(db: Db, event: typeof serviceTaskEvents.$inferInsert) {
  await db.insert(serviceTaskEvents).values(event);
}
