/*
 * Checks which seats of a saved plan are drawn in the grid, which two go beside the podium, and
 * that the students listed are exactly those on drawn seats. `planOf` builds a plan from seat
 * names that carry row, column and side.
 */
import { expect, test } from 'vitest';
import type { SeatingPlanRecord } from '#roster/contract/seating-plan.ts';
import { buildSeatGrid } from './seated-room.ts';

type Plan = NonNullable<SeatingPlanRecord['plan']>;
type Seat = Plan['layout']['seats'][number];

/** Seats by name, as "2-1" for row 2, column 1, or with a side as "1-1-left"; on each a student of the same name. */
function planOf(names: string[]): SeatingPlanRecord {
  const seats = names.map((seatId): Seat => {
    // These two share their places with 1-1 and 1-3, so a grid that went by place alone would lose
    // one of each pair.
    const podium = { 'PODIUM-L': '1-1-left', 'PODIUM-R': '1-3-right' }[seatId];
    const [row = 1, column = 1, orientation = 'front'] = (podium ?? seatId).split('-');
    const at = { row: Number(row), column: Number(column) };
    return {
      seatId,
      ...at,
      x: at.column - 1,
      y: 0,
      active: true,
      orientation: orientation as 'front',
      zone: 'front',
      groupId: null,
    };
  });
  const assignments = names.map((seatId) => ({ seatId, studentId: seatId, locked: false, source: 'fixed-seat' }));
  // Only some fields of a real record are filled in; `never` fits every type and lets the partial
  // object pass.
  return { version: 1, plan: { layout: { width: 3, height: 2, seats }, generation: { assignments } } } as never;
}

// In the sideways row both 1-1-left and 1-2-left face left; the lower column goes beside the
// podium and the other stays in the grid. Of two seats at one place the first is kept, and the
// student on 1-1-front is left out of the map.
test.each<[string, string[], string[], (string | undefined)[] | null]>([
  ['a plain room', ['1-1', '1-2', '2-1'], ['1-1', '1-2', '2-1'], null],
  ['two seats beside the podium', ['1-1', '1-3', 'PODIUM-L', 'PODIUM-R'], ['1-1', '1-3'], ['PODIUM-L', 'PODIUM-R']],
  ['turned corners', ['1-1-left', '1-2', '1-3-right'], ['1-2'], ['1-1-left', '1-3-right']],
  ['a whole row that sits sideways', ['1-1-left', '1-2-left', '1-3-right'], ['1-2-left'], ['1-1-left', '1-3-right']],
  ['two seats at one place', ['1-1', '1-1-front', '2-2'], ['1-1', '2-2'], null],
])('%s: every seat that is drawn stands once', (_, names, inGrid, besidePodium) => {
  const grid = buildSeatGrid(planOf(names));
  expect(grid?.seats.map(({ seatId }) => seatId)).toEqual(inGrid);
  const sides = grid?.podiumSideSeats;
  expect(sides && [sides.left?.seatId, sides.right?.seatId]).toEqual(besidePodium);
  // Whoever sits on no drawn seat is listed below the room.
  expect([...(grid?.assignmentBySeat.keys() ?? [])].sort()).toEqual([...inGrid, ...(besidePodium ?? [])].sort());
});
