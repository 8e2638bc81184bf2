import {
  type LessonSign,
  type LessonsQuestion,
  lessonSigns,
  MOST_PERIODS,
  type PeriodDefinition,
  type TimetableLesson,
} from '../contract.ts';
import { numberInName, periodNameOf, periodNoCalled, usualPeriods, withNames } from './periods.ts';
import { weekdayLabel } from './weeks.ts';

// Lessons know their period by its number alone, and other lesson times change the numbers. Two signs tell where a lesson
// belongs then: the row in which it stands, and the name under which it is shown. Where they disagree, nobody guesses.

/** For each row of a new list its number in the one before; null for a row that is new. */
export type FormerNumbers = readonly (number | null)[];

/** Lesson times that take the place of others. */
export interface PeriodsChanged {
  /** Empty as long as the school has set none. */
  stored: readonly PeriodDefinition[];
  periods: readonly PeriodDefinition[];
  /** Left out where nobody knows them. */
  former?: FormerNumbers | undefined;
}

/** The new number of each period. The lessons of one that is missing have no place any more. */
export type Places = ReadonlyMap<number, number>;
export type PlacesBySign = Readonly<Record<LessonSign, Places>>;

/** 第一节 and 第1节 are the same. */
const nameOf = ({ label }: PeriodDefinition) => numberInName(label) || label.trim();

/** The rows that a school sees: the usual ones, as long as none are stored. */
export const rowsShown = (stored: readonly PeriodDefinition[]): readonly PeriodDefinition[] =>
  stored.length > 0 ? withNames(stored) : usualPeriods;

/** Which row each of the usual ones takes over: the usual 第N节 is the one called so. */
export const formerNumbersOfUsual = (stored: readonly PeriodDefinition[]): FormerNumbers =>
  usualPeriods.map((usual) => rowsShown(stored).find((row) => nameOf(row) === nameOf(usual))?.periodNo ?? null);

/** Where the lessons go by each sign. What keeps both its name and its start stays there by both. */
export function placesBySign({ stored, periods, former = [] }: PeriodsChanged): {
  ofClasses: PlacesBySign;
  ofTeachers: PlacesBySign;
} {
  const [before, after] = [rowsShown(stored), withNames(periods)];
  const isSameRow: Likeness = (row, other) => former[other.periodNo - 1] === row.periodNo;
  const hasSameName: Likeness = (row, other) => nameOf(row) === nameOf(other);
  const hasSameStart: Likeness = (row, other) => row.startTime === other.startTime;
  const staysItself = [
    [isSameRow, hasSameName, hasSameStart],
    [hasSameName, hasSameStart],
  ];
  // A day that was typed anew has no known rows: what begins at the same hour is the same row then.
  const byRow = withPlacesBelow(before, findRows(before, after, [...staysItself, [isSameRow], [hasSameStart]]));
  const byName = withPlacesBelow(
    before,
    findRows(before, after, [...staysItself, [isSameRow, hasSameName], [hasSameName], [isSameRow]]),
    after,
  );

  const isOnlyRenamed =
    stored.length === after.length &&
    after.every((row, index) => former[index] === row.periodNo && row.startTime === stored[index]?.startTime);
  const bySign = { ROW: byRow, NAME: isOnlyRenamed ? byRow : byName };

  // Without stored times a class timetable shows names alone, unless a usual row was given one of its own.
  const hasOwnName = after.some((row, index) => former[index] && numberInName(row.label) === 0);
  const isByName = stored.length === 0 && !hasOwnName;
  return { ofClasses: isByName ? { ROW: byName, NAME: byName } : bySign, ofTeachers: bySign };
}

type Likeness = (row: PeriodDefinition, other: PeriodDefinition) => boolean;

/** Finds rows again in another list: first those that are alike in every way of the first kind, then the next ones. */
function findRows(
  before: readonly PeriodDefinition[],
  after: readonly PeriodDefinition[],
  kinds: readonly (readonly Likeness[])[],
): Places {
  const places = new Map<number, number>();
  const free = new Set(after);
  for (const kind of kinds) {
    for (const row of before) {
      const isLike = (other: PeriodDefinition) => kind.every((isAlike) => isAlike(row, other));
      const found = places.has(row.periodNo) ? undefined : [...free].find(isLike);
      if (!found) continue;
      places.set(row.periodNo, found.periodNo);
      free.delete(found);
    }
  }
  return places;
}

/**
 * Lessons may stand below the last row, without a time. They go to where an import puts their name in the `named` rows, or
 * along with the last row.
 */
function withPlacesBelow(
  before: readonly PeriodDefinition[],
  found: Places,
  named?: readonly PeriodDefinition[],
): Places {
  const places = new Map(found);
  const taken = new Set(found.values());
  const shift = Math.max(0, ...found.values()) - Math.max(0, ...found.keys());
  for (let periodNo = before.length + 1; periodNo <= MOST_PERIODS; periodNo += 1) {
    const called = named && periodNoCalled(numberInName(periodNameOf(periodNo, before)), named);
    const place = [called, periodNo + shift].find((one) => one && one <= MOST_PERIODS && !taken.has(one));
    if (!place) continue;
    places.set(periodNo, place);
    taken.add(place);
  }
  return places;
}

/** What stands in the periods of a school. Only lessons of a class say which ones they are. */
export type StandingLesson = Pick<TimetableLesson, 'periodNo'> &
  Partial<Pick<TimetableLesson, 'dayOfWeek' | 'subject'>>;

export interface StandingLessons {
  ofClasses: readonly StandingLesson[];
  /** One that loses its place keeps its time. */
  ofTeachers: readonly StandingLesson[];
}

type Settled =
  | { kind: 'PLACED'; ofClasses: Places; ofTeachers: Places }
  | { kind: 'ASKED'; question: LessonsQuestion }
  /** Some lessons of classes have no place, whichever sign counts. */
  | { kind: 'LOST'; places: Places };

/** Lessons go to where both signs lead, or else by the one that she has chosen. */
export function settleLessons(change: PeriodsChanged, lessons: StandingLessons, chosen?: LessonSign): Settled {
  const { ofClasses, ofTeachers } = placesBySign(change);
  const isWhole = (sign: LessonSign) => lessons.ofClasses.every(({ periodNo }) => ofClasses[sign].has(periodNo));
  const offered = lessonSigns.filter(isWhole);
  if (offered.length === 0) return { kind: 'LOST', places: ofClasses[change.former ? 'ROW' : 'NAME'] };

  const example = firstOpen(lessons.ofClasses, ofClasses) ?? firstOpen(lessons.ofTeachers, ofTeachers);
  const sign = offered.find((one) => !example || one === chosen);
  if (sign) return { kind: 'PLACED', ofClasses: ofClasses[sign], ofTeachers: ofTeachers[sign] };
  return { kind: 'ASKED', question: askAbout(example as OpenLesson, offered, change) };
}

interface OpenLesson {
  lesson: StandingLesson;
  places: PlacesBySign;
}

/** The first lesson of the week's first such period about which the signs disagree. */
function firstOpen(lessons: readonly StandingLesson[], places: PlacesBySign): OpenLesson | undefined {
  const [lesson] = lessons
    .filter(({ periodNo }) => places.ROW.get(periodNo) !== places.NAME.get(periodNo))
    .sort((a, b) => a.periodNo - b.periodNo || (a.dayOfWeek ?? 0) - (b.dayOfWeek ?? 0));
  return lesson && { lesson, places };
}

function askAbout({ lesson, places }: OpenLesson, offered: LessonSign[], change: PeriodsChanged): LessonsQuestion {
  const before = rowsShown(change.stored);
  const { periodNo, dayOfWeek, subject } = lesson;
  const example = dayOfWeek ? `（如${weekdayLabel(dayOfWeek)}${subject}）` : '';
  const placeBy = (sign: LessonSign) => places[sign].get(periodNo) ?? 0;
  const answers = [...offered]
    .sort((a, b) => placeBy(a) - placeBy(b))
    .map((sign) => ({
      sign,
      place: placeBy(sign) ? nameAndStart(placeBy(sign), change.periods) : `原时间${startOf(periodNo, before)}`,
    }));
  return { about: `${nameAndStart(periodNo, before)}的课${example}`, answers };
}

function startOf(periodNo: number, periods: readonly PeriodDefinition[]): string {
  const period = periods.find((one) => one.periodNo === periodNo);
  return period ? `（${period.startTime}）` : '';
}

const nameAndStart = (periodNo: number, periods: readonly PeriodDefinition[]) =>
  periodNameOf(periodNo, periods) + startOf(periodNo, periods);
