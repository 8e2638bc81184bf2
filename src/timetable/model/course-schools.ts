import type { CourseSchool, DayPart, WeekStartDay } from '../contract.ts';
import { defaultPeriods, periodNameOf } from './periods.ts';
import { type PersonalOccurrence, personalOccurrencesOn } from './personal-day.ts';
import type { PersonalTimetableEntry } from './personal-entry.ts';
import { periodDuring, periodIndexForEntry, resolveEntryTimeRange } from './personal-entry-look.ts';
import { buildDateOverrideMap, effectiveWeekday, isoWeekdayOf, personalTermStart } from './weeks.ts';

// A teacher's own timetable holds the courses of all her schools. Each goes by the times, weeks and moved days of its own.

/** What holds as long as nothing is known of her schools. */
const UNKNOWN: CourseSchool = {
  accountId: '',
  isHome: true,
  classIds: [],
  term: null,
  periods: [...defaultPeriods],
  overrides: [],
};

type Schools = readonly CourseSchool[];
type Course = PersonalTimetableEntry | PersonalOccurrence;

export const homeSchool = (schools: Schools): CourseSchool => schools.find(({ isHome }) => isHome) ?? UNKNOWN;

export function schoolOf({ classGroupId }: Pick<Course, 'classGroupId'>, schools: Schools): CourseSchool {
  const ofClass = classGroupId ? schools.find(({ classIds }) => classIds.includes(classGroupId)) : undefined;
  return ofClass ?? homeSchool(schools);
}

/** The weekday whose lessons a school, or one of its classes, holds on the date; null when that is its own. */
export function followedWeekday(
  { overrides }: Pick<CourseSchool, 'overrides'>,
  date: string,
  classId: string | null = null,
): number | null {
  if (!overrides.some((override) => override.date === date)) return null;
  const own = isoWeekdayOf(date);
  const weekday = effectiveWeekday(date, own, buildDateOverrideMap(overrides, classId));
  return weekday === own ? null : weekday;
}

const followedBy = (course: Pick<Course, 'classGroupId'>, date: string, schools: Schools) =>
  followedWeekday(schoolOf(course, schools), date, course.classGroupId);

/** The timetable as it is on a date: where another weekday's lessons are held, they stand on that of the date. */
export function withMovedDays(
  entries: readonly PersonalTimetableEntry[],
  date: string,
  schools: Schools,
): PersonalTimetableEntry[] {
  return entries.flatMap((entry) => {
    const followed = entry.kind === 'WEEKLY' && followedBy(entry, date, schools);
    if (!followed) return [entry];
    return entry.dayOfWeek === followed ? [{ ...entry, dayOfWeek: isoWeekdayOf(date) }] : [];
  });
}

/** From where she counts the weeks of a school. */
export const termStartOf = ({ term }: CourseSchool, weekStart: WeekStartDay): string | null =>
  term && personalTermStart(term.semesterStartsOn, weekStart);

/** Asks about the courses of each school by its own term. What a day has in place of a weekly course goes with that one. */
export function askEachSchool<Answer>(
  entries: readonly PersonalTimetableEntry[],
  schools: Schools,
  weekStart: WeekStartDay,
  ask: (courses: PersonalTimetableEntry[], termStart: string | null) => Answer[],
): Answer[] {
  const byId = new Map(entries.map((entry) => [entry.id, entry]));
  const schoolOfEntry = (entry: PersonalTimetableEntry) =>
    schoolOf(byId.get(entry.baseEntryId ?? '') ?? entry, schools);
  return [...new Set(entries.map(schoolOfEntry))].flatMap((school) => {
    const courses = entries.filter((entry) => schoolOfEntry(entry) === school);
    return ask(courses, termStartOf(school, weekStart));
  });
}

/** A lesson with the times at which its school holds it. */
export interface HeldLesson extends PersonalOccurrence {
  /** As 早读; null for a course with times of its own. */
  periodName: string | null;
  dayPart: DayPart | undefined;
  /** The weekday whose lessons are held, when it isn't that of the date. */
  followed: number | null;
}

/** What a teacher teaches on a date, in the order of the day. */
export function lessonsHeldOn(
  date: string,
  entries: readonly PersonalTimetableEntry[],
  schools: Schools,
  weekStart: WeekStartDay,
  ignoreParity = false,
): HeldLesson[] {
  const moved = withMovedDays(entries, date, schools);
  const held = askEachSchool(moved, schools, weekStart, (courses, termStart) =>
    personalOccurrencesOn(courses, date, termStart, ignoreParity, weekStart),
  );
  return held
    .map((lesson): HeldLesson => {
      const { periods } = schoolOf(lesson, schools);
      const { start, end } = resolveEntryTimeRange(lesson, periods);
      return {
        ...lesson,
        startTime: start,
        endTime: end,
        periodName: lesson.periodNo ? periodNameOf(lesson.periodNo, periods) : null,
        dayPart: periods[periodIndexForEntry(lesson, periods)]?.dayPart,
        followed: lesson.source === 'DATE_ADD' ? null : followedBy(lesson, date, schools),
      };
    })
    .sort(inOrderOfStart);
}

/** The weekly courses that a teacher cancelled on a date, as they would be held. Each bears the id of its cancellation. */
export function lessonsCancelledOn(
  date: string,
  entries: readonly PersonalTimetableEntry[],
  schools: Schools,
  weekStart: WeekStartDay,
): HeldLesson[] {
  const ofDate = entries.filter((entry) => entry.date === date);
  const weekly = entries.filter(({ kind }) => kind === 'WEEKLY');
  return lessonsHeldOn(date, weekly, schools, weekStart).flatMap((lesson) => {
    const cancellation = ofDate.find(({ kind, baseEntryId }) => kind === 'DATE_CANCEL' && baseEntryId === lesson.id);
    return cancellation ? [{ ...lesson, id: cancellation.id }] : [];
  });
}

export const inOrderOfStart = (a: HeldLesson, b: HeldLesson) => compareStarts(a.startTime, b.startTime);

/** What has no time comes last. */
const compareStarts = (a: string | null | undefined, b: string | null | undefined) =>
  (a ?? '~') < (b ?? '~') ? -1 : Number((a ?? '~') > (b ?? '~'));

/** A course as the rows of one school show it: one of another school stands where most of it is held, or by its start. */
export function inRowsOf<Shown extends Course>(rows: CourseSchool, course: Shown, schools: Schools): Shown {
  const school = schoolOf(course, schools);
  if (school === rows || !course.periodNo) return course;
  const { start, end } = resolveEntryTimeRange(course, school.periods);
  if (!start || !end) return course;
  const times = { startTime: start, endTime: end };
  return { ...course, ...times, periodNo: periodDuring(times, rows.periods)?.periodNo ?? null };
}
