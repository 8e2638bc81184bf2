/*
 * Joins a class's lessons with its moved days, marked days and term, so that the views can ask
 * about one date, one place or one subject. `classDays` prepares the overrides and colours once,
 * and the functions it returns share them.
 */
import type { DateOverride, SchoolCalendarDay, TimetableLesson } from '../../contract.ts';
import { subjectColorSlots, subjectPreferredColorSlot } from '../../model/class-lessons.ts';
import { classParityOn } from '../../model/class-week.ts';
import { buildDateOverrideMap, effectiveWeekday, isoWeekdayOf } from '../../model/weeks.ts';
import type { LessonTone } from '../../parts/grid/lesson-tone.ts';
import { classSubjectPalette } from './class-subject-palette.ts';
import type { ClassTimetableData } from './use-class-timetable.ts';

/** What a date is for a class. */
export interface ClassDay {
  date: string;
  /** Its lessons are those of this weekday, */
  weekday: number;
  /** which is another than its own when this is set. */
  followed: number | null;
  /**
   * Can be set while `followed` is null, as `followed` just compares the two weekdays.
   */
  override: DateOverride | undefined;
  marked: SchoolCalendarDay | undefined;
  parity: 'ODD' | 'EVEN';
}

/** Answers what a class's timetable is asked of its days, periods and subjects. */
export function classDays(classId: string, { lessons, config, markedDays, overrides }: ClassTimetableData) {
  const overrideOf = buildDateOverrideMap(overrides, classId);
  const colors = subjectColorSlots(
    lessons.map(({ subject }) => subject),
    classSubjectPalette.length,
  );
  // A Saturday (6) that is moved to Monday's lessons gets `weekday` 1 and `followed` 1; an
  // ordinary Saturday gets 6 and null.
  return {
    dayOn(date: string): ClassDay {
      const own = isoWeekdayOf(date);
      const weekday = effectiveWeekday(date, own, overrideOf);
      return {
        date,
        weekday,
        followed: weekday === own ? null : weekday,
        override: overrideOf.get(date),
        marked: markedDays.find((day) => day.date === date),
        parity: classParityOn(date, config?.semesterStartsOn),
      };
    },
    // Lessons of odd and even weeks come back together; choosing by parity is left to the caller.
    lessonsIn: (weekday: number, periodNo: number): readonly TimetableLesson[] =>
      lessons.filter((lesson) => lesson.dayOfWeek === weekday && lesson.periodNo === periodNo),
    toneOf(subject: string): LessonTone {
      // A subject that has no slot among the class's lessons falls back to its preferred one.
      const slot = colors.get(subject.trim()) ?? subjectPreferredColorSlot(subject, classSubjectPalette.length);
      return classSubjectPalette[slot] as LessonTone;
    },
  };
}

export type ClassDays = ReturnType<typeof classDays>;
