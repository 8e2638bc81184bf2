import { MOST_PERIODS, type PeriodDefinition } from '../contract.ts';

type Row = Pick<PeriodDefinition, 'startTime'>;

/** The new number of a period; null when it is gone. */
export type Renumbering = (periodNo: number) => number | null;

/**
 * Lessons know their period by its number alone, and a period put in front of them changes that. When rows were only
 * added or only removed and the others keep their start, this says where each number went. Null when nothing moves, or
 * when the day was planned anew and no row can be recognised.
 */
export function renumberingOf(before: readonly Row[], after: readonly Row[]): Renumbering | null {
  const grows = after.length > before.length;
  const [fewer, more] = grows ? [before, after] : [after, before];
  const placesInMore = placesOf(fewer, more);
  if (!placesInMore || before.length === after.length) return null;

  const shiftOfLast = (placesInMore.at(-1) ?? 0) - (fewer.length - 1);
  return (periodNo) => {
    const place = periodNo - 1;
    // A lesson may stand below the last row, without a time: there it moves along with that row.
    if (place >= before.length) {
      const moved = periodNo + (grows ? shiftOfLast : -shiftOfLast);
      return moved <= MOST_PERIODS ? moved : null;
    }
    const newPlace = grows ? placesInMore[place] : placesInMore.indexOf(place);
    return newPlace === undefined || newPlace < 0 ? null : newPlace + 1;
  };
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
