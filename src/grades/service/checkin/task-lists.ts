/*
 * Picks which of a class's tasks a page gets, by turning the page's wishes into one SQL condition
 * for `listTasks`. Wishes that are absent add nothing, and those present must all hold. When a
 * term is asked for, it also finds out whether the class has tasks beyond those returned.
 */
import { and, eq, gte, inArray, lt, ne, or, type SQL } from 'drizzle-orm';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { classes } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { getTerm } from '#timetable/service/term.ts';
import type { ClassTaskList } from '../../contract/checkin.ts';
import type { TasksAsked } from '../../contract/task-lists.ts';
import { usualTermStart } from '../../model/academic-term.ts';
import { checkinTasks } from './tables.ts';
import { listTasks } from './tasks.ts';

// After three years a class has had a thousand tasks: each page asks for those that it shows.

const startOfDay = (day: string) => new Date(`${day}T00:00:00+08:00`);

export async function listTasksAsked(
  db: Db,
  classId: string,
  { newest, dueFrom, dueTo, term }: TasksAsked,
): Promise<ClassTaskList> {
  const isOfTerm = term && (await ofTerm(db, classId));
  const isGiven = and(eq(checkinTasks.taskType, 'ASSIGNMENT'), ne(checkinTasks.lifecycleStatus, 'DRAFT'));
  // `newest` is a number: it narrows the list to homework that is no draft, and below it caps the
  // rows. `dueTo` includes its whole day, as the limit is the start of the day after.
  const which = and(
    newest ? isGiven : undefined,
    dueFrom ? gte(checkinTasks.dueAt, startOfDay(dueFrom)) : undefined,
    dueTo ? lt(checkinTasks.dueAt, startOfDay(addCalendarDays(dueTo, 1))) : undefined,
    isOfTerm,
  );
  const items = await listTasks(db, classId, which, newest);
  // Counted only when a term limits the list: 1,200 tasks in the class and 80 in the list give
  // true.
  const hasEarlier =
    Boolean(isOfTerm) && (await db.$count(checkinTasks, eq(checkinTasks.classId, classId))) > items.length;
  return { items, hasEarlier };
}

/** Due in the present term of the class's school, or not over yet. */
async function ofTerm(db: Db, classId: string): Promise<SQL | undefined> {
  const [{ accountId } = { accountId: '' }] = await db
    .select({ accountId: classes.accountId })
    .from(classes)
    .where(eq(classes.id, classId));
  const today = shanghaiToday();
  const entered = (await getTerm(db, accountId))?.semesterStartsOn;
  // Days written year first compare rightly as text. A term entered ahead, starting next week,
  // doesn't count yet; the usual start holds until then.
  const start = entered && entered <= today ? entered : usualTermStart(today);
  // A task due before the term stays in the list while it is a draft or published; once ended or
  // archived it drops out.
  return or(gte(checkinTasks.dueAt, startOfDay(start)), inArray(checkinTasks.lifecycleStatus, ['DRAFT', 'PUBLISHED']));
}
