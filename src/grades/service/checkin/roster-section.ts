/*
 * Counts, in one query, what each student of a class owes, has to correct or has waiting for
 * review. The rows then serve twice: added up for the class summary and the teacher's to-do, and
 * kept by student id so that `ofStudent` can answer without going back to the database. A user who
 * may not read the class's tasks gets a section of the same shape marked FORBIDDEN, before
 * anything is counted.
 */
import { and, eq, ne, or, sql } from 'drizzle-orm';
import type { RosterSection } from '#roster/service/roster-overview.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { assignmentStatus, isAsked, ofTaskAndStudent } from './student-states.ts';
import { assignmentStates, checkinSubmissions, checkinTasks } from './tables.ts';
import { mayReadTasks } from './task-access.ts';

/** The rate tells how a student works these weeks, not how the year began. */
const RATED_DAYS = 30;

/**
 * The cast matters: Postgres counts in bigint, which drivers commonly return as text, and the sums
 * below would then join strings instead of adding.
 */
const countOf = (condition: ReturnType<typeof sql>) => sql<number>`count(*) filter (where ${condition})::integer`;

/** How the students stand with their homework: who owes something, and what waits for the teacher. */
export async function homeworkSection(
  db: Db,
  ctx: AccountContext,
  classId: string,
  _days: string[],
  ofOne?: string,
): Promise<RosterSection> {
  if (!(await mayReadTasks(db, ctx, classId))) {
    return {
      source: 'HOMEWORK',
      summary: { homework: { state: 'FORBIDDEN', value: null, total: null } },
      ofStudent: () => ({ row: { homeworkState: 'FORBIDDEN' } }),
    };
  }

  const isHomework = sql`${checkinTasks.taskType} = 'ASSIGNMENT'`;
  const isRunning = sql`${checkinTasks.lifecycleStatus} = 'PUBLISHED'`;
  // Paper is missing once the teacher says so; what is handed in online, once its time is over, from who was here by then.
  const firstJoinedAt = sql`(select min(joined_at) from class_memberships
    where class_id = ${checkinTasks.classId} and student_id = ${students.id})`;
  // An online task due on 3 May is not owed by a child whose first membership began on 10 May. The
  // status is null where nothing was handed in, so `is distinct from` is needed; `<>` would yield
  // null and drop just those rows. Work sent back for correction is kept out of this branch
  // because `toCorrect` counts it.
  const isOwed = sql`(${assignmentStatus} = 'MISSING' or (${assignmentStatus} = 'UNRECORDED'
    and ${checkinTasks.assignmentType} = 'ELECTRONIC' and ${checkinTasks.dueAt} < now()
    and ${checkinSubmissions.status} is distinct from 'REVISION_REQUIRED' and ${checkinTasks.dueAt} > ${firstJoinedAt}))`;
  // Unlike what is owed, this does not ask whether the task is still running: homework that has
  // ended goes on counting towards the rate until its start is 30 days past.
  const isRated = sql`${isHomework} and ${checkinTasks.startsAt} > now() - make_interval(days => ${RATED_DAYS})`;
  // Who is quick registers homework before the time that it was given for. A note is no registration.
  const isRegistered = sql`(exists (select from assignment_states registered
      where registered.task_id = ${checkinTasks.id} and registered.status <> 'UNRECORDED')
    or exists (select from checkin_submissions registered
      where registered.task_id = ${checkinTasks.id} and registered.status <> 'VOID'))`;
  // Each row is first a pair of task and student; the left joins keep pairs with no submission or
  // state. Ended tasks pass the filter while they are rated, so the counts of open work repeat
  // `isRunning`. `isRegistered` looks at the whole task: one student's entry brings it in for all
  // before its start. Corrections and reviews are counted for every task type, not just homework.
  const rows = await db
    .select({
      studentId: students.id,
      noted: countOf(sql`${isRated} and ${assignmentStatus} <> 'UNRECORDED'`),
      completed: countOf(sql`${isRated} and ${assignmentStatus} = 'COMPLETED'`),
      owed: countOf(sql`${isRunning} and ${isHomework} and ${isOwed}`),
      toCorrect: countOf(sql`${isRunning} and ${checkinSubmissions.status} = 'REVISION_REQUIRED'`),
      toReview: countOf(
        sql`${isRunning} and ${checkinTasks.enableReview} and ${checkinSubmissions.status} = 'SUBMITTED'`,
      ),
      updatedAt: sql<string | null>`greatest(max(${assignmentStates.updatedAt}), max(${checkinSubmissions.updatedAt}))`,
    })
    .from(checkinTasks)
    .innerJoin(classMemberships, eq(classMemberships.classId, checkinTasks.classId))
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .leftJoin(checkinSubmissions, ofTaskAndStudent(checkinSubmissions))
    .leftJoin(assignmentStates, ofTaskAndStudent(assignmentStates))
    .where(
      and(
        eq(checkinTasks.classId, classId),
        ofOne ? eq(students.id, ofOne) : undefined,
        isAsked(classId),
        ne(checkinTasks.lifecycleStatus, 'DRAFT'),
        or(sql`${checkinTasks.startsAt} <= now()`, isRegistered),
        or(isRunning, isRated),
      ),
    )
    .groupBy(students.id);

  const byId = new Map(rows.map((row) => [row.studentId, row]));
  // This counts students, while `toReview` counts submissions: a child with two tasks owed and one
  // to correct adds 1 here.
  const owing = rows.filter(({ owed, toCorrect }) => owed + toCorrect > 0).length;
  const toReview = rows.reduce((sum, row) => sum + row.toReview, 0);
  return {
    source: 'HOMEWORK',
    summary: rows.length > 0 ? { homework: { state: 'READY', value: owing, total: rows.length } } : undefined,
    todo:
      toReview > 0
        ? {
            id: 'homework-review',
            kind: 'HOMEWORK_REVIEW',
            title: '有作业等待批改',
            count: toReview,
            deepLink: `/tasks/assignments?classId=${classId}`,
          }
        : undefined,
    ofStudent(studentId) {
      const row = byId.get(studentId);
      // A student for whom no task passed the filter has no row, and gets an empty one rather than
      // zeros.
      if (!row) return { row: {} };
      // The rate is taken over noted homework only: 7 completed of 9 noted gives 78, and none
      // noted gives null instead of a division by zero. `updatedAt` comes as text, or null where
      // neither a state nor a submission exists, and is therefore turned into a Date only when
      // present.
      const { noted, completed, owed, toCorrect, updatedAt } = row;
      return {
        row: {
          homeworkState: 'READY',
          homeworkCompletionRate: noted > 0 ? Math.round((completed / noted) * 100) : null,
          pendingSubmitCount: owed,
          revisionRequiredCount: toCorrect,
          awaitingReviewCount: row.toReview,
        },
        attention:
          owed + toCorrect > 0
            ? {
                kind: 'HOMEWORK_ACTIONABLE',
                title: '作业需要处理',
                reason: [owed > 0 && `${owed} 项未交`, toCorrect > 0 && `${toCorrect} 项待订正`]
                  .filter(Boolean)
                  .join('，'),
                occurredAt: updatedAt ? new Date(updatedAt) : undefined,
                deepLink: `/tasks/assignments?classId=${classId}`,
              }
            : undefined,
        updatedAt: updatedAt ? new Date(updatedAt) : undefined,
      };
    },
  };
}
