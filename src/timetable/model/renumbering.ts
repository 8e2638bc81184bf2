import { MOST_PERIODS, type PeriodDefinition } from '../contract.ts';
import { defaultPeriods, numberInName, withNames } from './periods.ts';
import { periodDuring } from './personal-entry-look.ts';

// Lessons know their period by its number alone, and a period put in front of them changes that.

/** For each row of a new list the number that it had; null for a row that is new. */
export type FormerNumbers = readonly (number | null)[];

/** The new number of a period; null when it is gone. */
export type Renumbering = (periodNo: number) => number | null;

/** Null when every lesson stays at its number. */
export function renumberingOf(countBefore: number, former: FormerNumbers): Renumbering | null {
  const kept = former.filter((number) => number !== null);
  if (kept.length === countBefore && kept.every((number, index) => number === index + 1 && former[index] === number)) {
    return null;
  }
  const shiftOfLast = former.findLastIndex((number) => number !== null) + 1 - Math.max(0, ...kept);
  return (periodNo) => {
    // A lesson may stand below the last row, without a time: there it moves along with that row.
    if (periodNo > countBefore) {
      const moved = periodNo + shiftOfLast;
      return moved <= MOST_PERIODS ? moved : null;
    }
    return former.indexOf(periodNo) + 1 || null;
  };
}

/**
 * Which rows the usual ones take over when they replace another list: lessons stay at their hour. The usual 第N节 is the row
 * called so, which isn't the Nth after 早读. Without one it is the next lesson whose name another has, too, as where the
 * afternoon begins with a second 第1节, or else what is held at its time.
 */
export function formerNumbersOfUsual(before: readonly PeriodDefinition[]): FormerNumbers {
  const rows = withNames(before);
  const lessons = rows.filter(({ label }) => numberInName(label) > 0);
  if (lessons.length === 0 && rows.length === defaultPeriods.length) return rows.map(({ periodNo }) => periodNo);
  const called = defaultPeriods.map(({ periodNo }) => lessons.find(({ label }) => numberInName(label) === periodNo));
  const namesakes = lessons.filter(
    (row) => !called.includes(row) && called.some((one) => one && nameOf(one) === nameOf(row)),
  );
  let last = 0;
  return defaultPeriods.map((usual, index) => {
    const isNext = ({ periodNo }: PeriodDefinition) => periodNo > last;
    const heldThen = periodDuring(
      usual,
      rows.filter((row) => isNext(row) && !lessons.includes(row)),
    );
    const taken = called[index] ?? namesakes.find(isNext) ?? heldThen;
    last = Math.max(last, taken?.periodNo ?? 0);
    return taken?.periodNo ?? null;
  });
}

/** 第一节 and 第1节 are the same. */
const nameOf = ({ label }: Pick<PeriodDefinition, 'label'>) => numberInName(label) || label.trim();

/**
 * An added row may be one that was there before: deleted and added again, or 早读 after the usual times. It is known by its
 * name; a 第N节 by its hour as well, for that name goes to whatever stands there. Who gets early reading to the front by
 * typing every row anew ends with such a 第N节, and then all rows are known by their names.
 */
export function withAddedRowsKnown(
  former: FormerNumbers,
  rows: readonly PeriodDefinition[],
  before: readonly PeriodDefinition[],
): FormerNumbers {
  const named = withNames(before);
  const isLesson = ({ label }: PeriodDefinition) => numberInName(label) > 0;
  const calledAs = (row: PeriodDefinition) => named.filter((one) => nameOf(one) === nameOf(row));
  const isAtItsHour = (row: PeriodDefinition) => calledAs(row).some((one) => periodDuring(one, rows) === row);
  const areTypedAnew = rows.some((row, index) => former[index] === null && isLesson(row) && isAtItsHour(row));
  const numbers: (number | null)[] = areTypedAnew ? rows.map(() => null) : [...former];
  for (const [index, row] of rows.entries()) {
    if (isLesson(row) && !areTypedAnew) continue;
    numbers[index] ??= calledAs(row).find(({ periodNo }) => !numbers.includes(periodNo))?.periodNo ?? null;
  }
  return numbers.map((number, index) => {
    const own = former[index] ?? null;
    return number ?? (numbers.includes(own) ? null : own);
  });
}

type Row = Pick<PeriodDefinition, 'periodNo' | 'label' | 'startTime'>;

/**
 * Where nobody says which row is which: when rows were only added or only removed, the others are known by their starts, or
 * by their names. Else each row is the one of the same number.
 */
export function guessFormerNumbers(before: readonly Row[], after: readonly Row[]): FormerNumbers {
  const find = (fewer: readonly Row[], more: readonly Row[]) =>
    placesOf(fewer, more, 'startTime') ?? placesOf(withNames(fewer), withNames(more), 'label');
  const added = after.length > before.length && find(before, after);
  if (added) return after.map((_, place) => added.indexOf(place) + 1 || null);
  const removed = after.length < before.length && find(after, before);
  if (removed) return removed.map((place) => place + 1);
  return after.map((_, place) => (place < before.length ? place + 1 : null));
}

/** Where the rows of the shorter list stand in the longer one; null unless all are there in the same order. */
function placesOf(fewer: readonly Row[], more: readonly Row[], by: 'startTime' | 'label'): number[] | null {
  const places: number[] = [];
  for (const row of fewer) {
    const last = places.at(-1) ?? -1;
    const place = more.findIndex((one, index) => index > last && one[by] === row[by]);
    if (place < 0) return null;
    places.push(place);
  }
  return places;
}
