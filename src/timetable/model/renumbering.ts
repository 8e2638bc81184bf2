import { MOST_PERIODS, type PeriodDefinition } from '../contract.ts';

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

/** The rows of a preset are the former ones of the same number. One added to it is that, too, where the number is free. */
export const inPlaceOfFormer = (countBefore: number, former: FormerNumbers): (number | null)[] =>
  former.map((number, index) => {
    const isFree = index < countBefore && !former.includes(index + 1);
    return number ?? (isFree ? index + 1 : null);
  });

type Row = Pick<PeriodDefinition, 'startTime'>;

/**
 * Where nobody says which row is which: when rows were only added or only removed, the others are known by their start.
 * Else each row is the one of the same number.
 */
export function formerNumbersByStart(before: readonly Row[], after: readonly Row[]): FormerNumbers {
  const added = after.length > before.length && placesOf(before, after);
  if (added) return after.map((_, place) => added.indexOf(place) + 1 || null);
  const removed = after.length < before.length && placesOf(after, before);
  if (removed) return removed.map((place) => place + 1);
  return after.map((_, place) => (place < before.length ? place + 1 : null));
}

/** Where the rows of the shorter list stand in the longer one; null unless all are there in the same order. */
function placesOf(fewer: readonly Row[], more: readonly Row[]): number[] | null {
  const places: number[] = [];
  for (const { startTime } of fewer) {
    const last = places.at(-1) ?? -1;
    const place = more.findIndex((row, index) => index > last && row.startTime === startTime);
    if (place < 0) return null;
    places.push(place);
  }
  return places;
}
