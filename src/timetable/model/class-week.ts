import { padTwoDigits } from '#core/time/school-dates.ts';
import type { PeriodDefinition, TimetableLesson, WeekParity } from '../contract.ts';
import { comparePeriodsByNumber, defaultPeriodLabel } from './periods.ts';
import { lessonInPicture, type TimetablePicture } from './timetable-picture.ts';
import { type WeekDay, withRowsInUse } from './timetable-rows.ts';
import { lessonMatchesParity, termWeekNumber, weekdayLabel, weekParityOf } from './weeks.ts';

// Which lessons of a class stand in one place of its timetable. `slot` are those of the weekday and period.

type Parity = Exclude<WeekParity, 'ALL'>;

/**
 * Whether a day lies in an odd or an even week. Weeks are counted from Sunday for everybody: colleagues must see the same
 * lessons, however each orders her columns. Days before the term count as its first week.
 */
export const classParityOn = (date: string, termStart: string | null | undefined): Parity =>
  weekParityOf(Math.max(termWeekNumber(date, termStart), 1));

/** A place of the timetable: a lesson, or where one of this parity can be added. */
export interface ClassPlace {
  parity: WeekParity;
  lesson?: TimetableLesson;
  /** One of two halves, the left one for odd weeks. */
  isHalf?: boolean;
}

export function classWeekCell(slot: readonly TimetableLesson[], parity: Parity, showOtherWeek: boolean): ClassPlace[] {
  const of = (wanted: WeekParity) => slot.find(({ weekParity }) => weekParity === wanted);
  const weekly = of('ALL');
  if (weekly) return [{ parity: 'ALL', lesson: weekly }];
  if (!showOtherWeek) return [{ parity, lesson: of(parity) }];
  const [odd, even] = [of('ODD'), of('EVEN')];
  if (!odd && !even) return [{ parity: 'ALL' }];
  return [
    { parity: 'ODD', lesson: odd, isHalf: true },
    { parity: 'EVEN', lesson: even, isHalf: true },
  ];
}

/** The lesson that a day has; that of another week only where it has none. */
export function classDayPlace(slot: readonly TimetableLesson[], parity: Parity, showOtherWeek: boolean): ClassPlace {
  const own = slot.find((lesson) => lessonMatchesParity(lesson, parity));
  const lesson = own ?? (showOtherWeek ? slot[0] : undefined);
  // Where the other weeks have a lesson that is hidden, one can be added for these weeks alone.
  return { parity: lesson?.weekParity ?? (slot.length > 0 ? parity : 'ALL'), lesson };
}

const isInPlaceOf = (a: TimetableLesson) => (b: TimetableLesson) =>
  a.dayOfWeek === b.dayOfWeek && a.periodNo === b.periodNo && a.weekParity === b.weekParity;

/** The timetable with `lesson` in the place of the one that was opened, or without that one. */
export function withLesson(
  lessons: readonly TimetableLesson[],
  opened: TimetableLesson | undefined,
  lesson?: TimetableLesson,
): TimetableLesson[] {
  const others = opened ? lessons.filter((one) => !isInPlaceOf(opened)(one)) : lessons;
  return lesson ? [...others, lesson] : [...others];
}

/** A place of the timetable as it was when somebody opened it. */
export interface OpenedPlace {
  dayOfWeek: number;
  period: Pick<PeriodDefinition, 'periodNo' | 'label' | 'startTime'>;
  /** Of the lesson there, or of the one that can be added. */
  weekParity: WeekParity;
  lesson?: TimetableLesson;
}

/**
 * Why a change meant for an opened place must not be written to it any more; null when all is as it was. Meanwhile another
 * lesson may stand there, or another period have got its number.
 */
export function whyPlaceIsGone(
  { dayOfWeek, period, weekParity, lesson }: OpenedPlace,
  lessons: readonly TimetableLesson[],
  periods: readonly PeriodDefinition[],
): string | null {
  const present = periods.find(({ periodNo }) => periodNo === period.periodNo);
  const isMoved = present && present.label !== period.label && present.startTime !== period.startTime;
  const place = weekdayLabel(dayOfWeek) + period.label;
  if (isMoved) return `节次已调整，${place}换了位置，没有保存。请关闭后重新打开这节课。`;
  const standing = lessons.filter(
    (one) =>
      one.dayOfWeek === dayOfWeek &&
      one.periodNo === period.periodNo &&
      (one.weekParity === weekParity || [one.weekParity, weekParity].includes('ALL')),
  );
  const isAsOpened = lesson
    ? standing.some((one) => one.subject === lesson.subject && one.weekParity === lesson.weekParity)
    : standing.length === 0;
  if (isAsOpened) return null;
  const subjects = standing.map(({ subject }) => `「${subject}」`).join('、');
  const now = subjects ? `现在是${subjects}` : '已没有课程';
  return `${place}${now}，没有保存。请关闭后重新打开这节课。`;
}

const placeholderPeriods: readonly PeriodDefinition[] = [1, 2, 3, 4, 5, 6, 7, 8].map((periodNo) => {
  const hour = padTwoDigits(periodNo + 7);
  return {
    periodNo,
    label: defaultPeriodLabel(periodNo),
    startTime: `${hour}:00`,
    endTime: `${hour}:45`,
    dayPart: periodNo <= 4 ? 'MORNING' : 'AFTERNOON',
    breakLabel: null,
  };
});

/**
 * The rows of a class's timetable. Before the school has set its lesson times there are eight, so that after the first
 * lesson the others can be added, too; the times they begin with are a guess and go as soon as there are lessons.
 */
export function classPeriods(
  periods: readonly PeriodDefinition[],
  lessons: readonly TimetableLesson[],
): readonly PeriodDefinition[] {
  const named = periods.map((period) => ({ ...period, label: period.label || defaultPeriodLabel(period.periodNo) }));
  if (named.length > 0) return withRowsInUse(named.sort(comparePeriodsByNumber), lessons);
  if (lessons.length === 0) return placeholderPeriods;
  const withoutTimes = placeholderPeriods.map((period) => ({ ...period, startTime: '', endTime: '' }));
  return withRowsInUse(withoutTimes, lessons);
}

/** The timetable itself, one lesson in each place: of no week in particular. */
export function classPicture(
  title: string,
  days: readonly WeekDay[],
  periods: readonly PeriodDefinition[],
  lessons: readonly TimetableLesson[],
): TimetablePicture {
  return {
    title,
    days: days.map(({ weekday }) => weekdayLabel(weekday)),
    rows: periods.map(({ periodNo, label, breakLabel }) => ({
      label,
      breakLabel,
      lessons: days.map(({ weekday }) => {
        const lesson = lessons.find((one) => one.dayOfWeek === weekday && one.periodNo === periodNo);
        return lesson ? lessonInPicture(lesson.subject, lesson.location) : '';
      }),
    })),
  };
}
