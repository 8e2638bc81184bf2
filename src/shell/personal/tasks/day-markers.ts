import { type CalendarSourceResult, groupEventsByDay } from '../../calendar/calendar-events.ts';
import { type CalendarSourceKind, isSchoolCalendarSource } from '../../calendar/calendar-sources.ts';
import type { PersonalTask } from './personal-task.ts';

/** For each day with anything on it, of which kinds that is. */
export type DayMarkers = Readonly<Record<string, readonly CalendarSourceKind[]>>;

export function calendarDayMarkers(
  sources: readonly CalendarSourceResult[],
  tasks: readonly PersonalTask[],
  enabled: readonly CalendarSourceKind[],
): DayMarkers {
  const events = sources.filter(({ source }) => enabled.includes(source)).flatMap((result) => result.events);
  const markers: Record<string, CalendarSourceKind[]> = {};
  const mark = (day: string, kind: CalendarSourceKind) => {
    const kinds = markers[day] ?? [];
    if (!kinds.includes(kind)) markers[day] = [...kinds, kind];
  };
  for (const [day, ofDay] of Object.entries(groupEventsByDay(events))) {
    // The teacher's own todos come from her list, newer than what the service says of them.
    for (const { source } of ofDay) if (isSchoolCalendarSource(source)) mark(day, source);
  }
  if (enabled.includes('PERSONAL_TASKS')) {
    for (const task of tasks) if (!task.completed) mark(task.dueOn, 'PERSONAL_TASKS');
  }
  return markers;
}
