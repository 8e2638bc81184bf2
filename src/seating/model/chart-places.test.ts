/*
 * Checks where seats, podium, numbers and gaps land on the drawn grid, for both directions of
 * view, with and without numbers, and in a very narrow room. `shown` squeezes a chart into short
 * strings, so that each expected picture can be read at a glance.
 */
import { expect, test } from 'vitest';
import { placeOnChart } from './chart-places.ts';
import { buildClassroomLayout } from './seat-layout.ts';

/** Two rows of four with an aisle in the middle: what stands where, from left to right and from top to bottom. */
const shown = (isMirrored: boolean, showNumbers: boolean, columns = 4) => {
  // In the room of two columns the aisle after column 2 would lie behind the last seat, so no gap
  // is marked there.
  const layout = buildClassroomLayout(2, columns, { aisleColumns: new Set([2]), podiumSideSeats: true });
  const view = { isMirrored, showRowNumbers: showNumbers, showColumnNumbers: showNumbers };
  const places = placeOnChart(layout, view);
  // Seat, then grid row and column: R1C2@2,3 is in track 3 because the gap after column 1 takes
  // track 2.
  const at = ({ seat, row, column }: (typeof places.seats)[number]) => `${seat.seatId}@${row},${column}`;
  return {
    first: places.seats.slice(0, 2).map(at).join(' '),
    podium: `${places.podium.row}: ${places.podium.column}-${places.podium.columnEnd}`,
    beside: places.podiumSeats.map(at).join(' '),
    numbers: [places.rowNumbers, places.columnNumbers].map((list) => list.map(({ number }) => number).join('')).join(),
    aisle: places.gaps
      .map(({ afterColumn, column, isAisle }) => `${afterColumn}@${column}${isAisle ? '!' : ''}`)
      .join(' '),
  };
};

// An exclamation mark is an aisle. Numbers move everything by one track: the mirrored podium goes
// from 3: 3-6 to 4: 4-7.
test.each([
  [
    'by the students',
    shown(false, false),
    {
      first: 'R1C1@2,1 R1C2@2,3',
      podium: '1: 3-6',
      beside: 'PODIUM-L@1,1 PODIUM-R@1,7',
      numbers: ',',
      aisle: '1@2 2@4! 3@6',
    },
  ],
  [
    'by the teacher',
    shown(true, false),
    {
      first: 'R2C4@1,1 R2C3@1,3',
      podium: '3: 3-6',
      beside: 'PODIUM-R@3,1 PODIUM-L@3,7',
      numbers: ',',
      aisle: '3@2 2@4! 1@6',
    },
  ],
  [
    'by the teacher, with numbers',
    shown(true, true),
    {
      first: 'R2C4@2,2 R2C3@2,4',
      podium: '4: 4-7',
      beside: 'PODIUM-R@4,2 PODIUM-L@4,8',
      numbers: '21,4321',
      aisle: '3@3 2@5! 1@7',
    },
  ],
  [
    'in a room of two columns',
    shown(false, false, 2),
    { first: 'R1C1@2,1 R1C2@2,3', podium: '1: 1-4', beside: 'PODIUM-L@1,1 PODIUM-R@1,3', numbers: ',', aisle: '1@2' },
  ],
])('a room as it is seen %s', (_, places, expected) => {
  expect(places).toEqual(expected);
});
