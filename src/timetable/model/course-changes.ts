import type { CourseSchool, PeriodDefinition, WeekStartDay } from '../contract.ts';
import { askEachSchool, schoolOf, withMovedDays } from './course-schools.ts';
import { defaultPeriodLabel, periodNoCalled } from './periods.ts';
import { weeklyCoursesOn } from './personal-course-draft.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';
import { periodDuring } from './personal-entry-look.ts';
import type { PersonalImport } from './personal-import.ts';

// Where courses go that are added to a teacher's own timetable, and which can be changed on a day: by their own schools.

type Schools = readonly CourseSchool[];

/** The weekly courses that a date has and that can be replaced or cancelled on it. */
export function weeklyCoursesHeldOn(
  date: string,
  entries: readonly PersonalTimetableEntry[],
  schools: Schools,
  weekStart: WeekStartDay,
): PersonalTimetableEntry[] {
  const held = askEachSchool(withMovedDays(entries, date, schools), schools, weekStart, (courses, termStart) =>
    weeklyCoursesOn(date, courses, termStart, weekStart),
  );
  return held.flatMap(({ id }) => entries.find((entry) => entry.id === id) ?? []);
}

/**
 * When a course is held that is added in a row of one school and belongs to another: in the period there that this row
 * would show, and without one at the row's own time.
 */
export function timeInRow(
  row: PeriodDefinition,
  rows: CourseSchool,
  school: CourseSchool,
): Pick<PersonalTimetableEntry, 'periodNo' | 'startTime' | 'endTime'> {
  if (school === rows || !row.startTime) return { periodNo: row.periodNo };
  const period = periodDuring(row, school.periods);
  return period && periodDuring(period, rows.periods)?.periodNo === row.periodNo
    ? { periodNo: period.periodNo }
    : { periodNo: null, startTime: `${row.startTime}:00`, endTime: `${row.endTime}:00` };
}

/** Courses from outside name their period as people do: each goes to the row that its school calls 第N节. */
export function inPeriodsCalledSo(entries: readonly PersonalTimetableEntry[], schools: Schools): PersonalImport {
  const placed = entries.map((entry) =>
    entry.periodNo ? { ...entry, periodNo: periodNoCalled(entry.periodNo, schoolOf(entry, schools).periods) } : entry,
  );
  const lost = entries.find(({ periodNo }, index) => periodNo && !placed[index]?.periodNo);
  if (!lost) return { kind: 'ready', entries: placed };
  const name = defaultPeriodLabel(lost.periodNo ?? 0);
  return { kind: 'invalid', message: `「${lost.title ?? ''}」：学校的节次中没有${name}。` };
}
