import { addCalendarDays, calendarMonthRange, mondayOf, monthOfDate } from '#core/time/school-dates.ts';
import type { CalendarViewMode } from '../../calendar/calendar-events.ts';
import { madeAt, type PersonalTask } from './personal-task.ts';

/** The days whose todos a screen lists. */
export interface TaskScope {
  start: string;
  end: string;
  /** Of the view, not of the day: another day alone is 今天 too. */
  label: string;
  pendingTitle: string;
}

export function taskScopeRange(mode: CalendarViewMode, day: string): TaskScope {
  if (mode === 'day') return { start: day, end: day, label: '今天', pendingTitle: '今日待办' };
  if (mode === 'week') {
    const monday = mondayOf(day);
    return { start: monday, end: addCalendarDays(monday, 6), label: '本周', pendingTitle: '本周待办' };
  }
  const { from, to } = calendarMonthRange(monthOfDate(day));
  return { start: from, end: to, label: '本月', pendingTitle: '本月待办' };
}

const DAYS_OVERDUE = 28;

type DueTask = Pick<PersonalTask, 'dueOn'> & { completed?: boolean };

/** Whether a scope lists a todo. One that holds today also lists what was left open in the weeks before. */
export function isListed({ start, end }: TaskScope, { dueOn, completed }: DueTask, today: string): boolean {
  const holdsToday = start <= today && today <= end;
  const from = holdsToday && !completed ? addCalendarDays(start, -DAYS_OVERDUE) : start;
  return from <= dueOn && dueOn <= end;
}

export function sortTasksByDue(tasks: readonly PersonalTask[]): PersonalTask[] {
  const time = (task: PersonalTask) => Date.parse(madeAt(task)) || 0;
  return [...tasks].sort((a, b) => (a.dueOn === b.dueOn ? time(a) - time(b) : a.dueOn < b.dueOn ? -1 : 1));
}

/** What the section of todos shows of the list. A completion that can still be undone shows whatever its day. */
export function tasksOfScope(
  tasks: readonly PersonalTask[],
  pending: ReadonlySet<string>,
  scope: TaskScope,
  today: string,
) {
  const sorted = sortTasksByDue(tasks);
  const due = sorted.filter((task) => isListed(scope, task, today) && !pending.has(task.id));
  return {
    tasks: due.filter((task) => !task.completed),
    completedTasks: due.filter((task) => task.completed),
    pendingTasks: sorted.filter((task) => pending.has(task.id)),
  };
}
