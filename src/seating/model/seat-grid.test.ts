/*
 * Covers the column arithmetic used to draw a room: track lists, shown numbers, aisles and podium
 * seats. Tracks and start lines must agree, since gaps are tracks of their own and a seat column
 * therefore begins at every second line.
 */
import { expect, test } from 'vitest';
import {
  detectAisleColumns,
  displayColumnNumber,
  hasPodiumSideSeats,
  seatGridColumnStart,
  seatGridColumnTracks,
} from './seat-grid.ts';

const seat = (seatId: string, column: number, x = column - 1, orientation = 'front', row = 1) => ({
  seatId,
  row,
  column,
  x,
  orientation,
});

test('the tracks follow the columns as they are shown', () => {
  const track = 'minmax(4.5rem, auto)';
  expect(seatGridColumnTracks(4, new Set([2]))).toBe(`${track} 6px ${track} 9px ${track} 6px ${track}`);
  // Mirrored, the aisle behind column 1 moves to the last gap, and is 1.5 times the regular 4 px.
  expect(seatGridColumnTracks(3, new Set([1]), { seatTrack: 's', regularGapPx: 4, mirrored: true })).toBe(
    's 4px s 6px s',
  );
  expect(seatGridColumnTracks(Number.NaN, new Set(), { seatTrack: 's' })).toBe('s');
});

test.each([
  [1, 4, false, 1, 1],
  [1, 4, true, 4, 7],
  [4, 4, true, 1, 1],
  [9, 4, false, 4, 7],
  [-2, 4, false, 1, 1],
  [2.5, 4, false, 3, 5],
  [Number.NaN, Number.NaN, true, 1, 1],
])('column %d of %d, mirrored: %s, is shown as number %d from line %d', (column, count, mirrored, shown, line) => {
  expect(displayColumnNumber(column, count, mirrored)).toBe(shown);
  expect(seatGridColumnStart(column, count, mirrored)).toBe(line);
});

test('an aisle lies where two columns stand more than a seat apart', () => {
  const seats = [seat('R1C1', 1), seat('R1C2', 2), seat('R1C3', 3, 3), seat('PODIUM-L', 1, 9, 'left')];
  expect(detectAisleColumns({ width: 3, seats })).toEqual(new Set([2]));
  // The turned corner at x −3 is skipped; counted, it would put column 1 four away from column 2
  // and feign an aisle.
  const turnedCorner = [seat('R1C1', 1, -3, 'left'), seat('R2C1', 1, 0, 'front', 2), seat('R2C2', 2, 1, 'front', 2)];
  expect(detectAisleColumns({ width: 2, seats: turnedCorner })).toEqual(new Set());
});

// One podium seat and one turned corner do not add up to a pair: both sides must be found in the
// same way.
test.each([
  ['both beside the podium', 2, [seat('PODIUM-L', 1, 4, 'left'), seat('PODIUM-R', 2, 5, 'right')], true],
  ['only one', 2, [seat('PODIUM-L', 1, 4, 'left'), seat('R1C2', 2, 1, 'right')], false],
  ['turned corners', 3, [seat('R1C1', 1, 0, 'left'), seat('R1C2', 2), seat('R1C3', 3, 2, 'right')], true],
  ['a single column', 1, [seat('R1C1', 1, 0, 'left')], false],
  ['nobody turned', 2, [seat('R1C1', 1), seat('R1C2', 2)], false],
])('seats beside the podium: %s', (_, width, seats, expected) => {
  expect(hasPodiumSideSeats({ width, seats })).toBe(expected);
});
