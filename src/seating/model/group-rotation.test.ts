/*
 * Checks on a single row of seats where the members of a group land when it moves on, and which
 * reason, students and groups a failure reports.
 */
import { expect, test } from 'vitest';
import { groupRotationTargets } from './group-rotation.ts';
import type { SeatNode } from './solver-records.ts';
import { buildRoom } from './testing.ts';

/** One row of groups with so many seats each: seats R1C1 and so on, from left to right. */
const roomOf = (...sizes: number[]) => {
  // Sizes 4 and 6 put columns 1 to 4 in g0 and columns 5 to 10 in g1.
  const groups = sizes.flatMap((size, index) => Array<string>(size).fill(`g${index}`));
  return buildRoom(1, groups.length, { change: ({ column }: SeatNode) => ({ groupId: groups[column - 1] ?? null }) });
};
/**
 * Places count from 0 and columns from 1, so place 4 is seat R1C5.
 */
const sitting = (places: number[]) =>
  places.map((place, index) => ({ studentId: `s${index}`, seatId: `R1C${place + 1}` }));

// In the first case places 0 to 3 are stretched by 5/3 to 0, 2, 3 and 5, and g1 begins at place 4.
// Three steps among three groups lead back to the start, and NaN counts as one step.
test.each([
  [[4, 6], [0, 1, 2, 3], 1, [4, 6, 7, 9]],
  [[6, 4], [3, 4, 5], 1, [7, 8, 9]],
  [[2, 2, 2], [4, 5], 2, [2, 3]],
  [[2, 2, 2], [0, 1], 3, [0, 1]],
  [[2, 2], [0, 1], Number.NaN, [2, 3]],
])('in groups of %j those on %j move %d on to %j', (sizes, from, step, to) => {
  const students = sitting(from);
  const targets = groupRotationTargets(
    roomOf(...sizes),
    students,
    students.map(({ studentId }) => studentId),
    step,
  );
  const seats = targets.ok ? students.map(({ studentId }) => targets.targetSeatByStudent.get(studentId)) : targets;
  expect(seats).toEqual(to.map((place) => `R1C${place + 1}`));
});

test.each([
  ['one alone', roomOf(2, 2), [0], 'missing-members', ['s0'], []],
  ['a single group', roomOf(3), [0, 1], 'missing-physical-groups', ['s0', 's1'], ['g0']],
  ['from two groups', roomOf(2, 2), [0, 2], 'mixed-source-groups', ['s0', 's1'], ['g0', 'g1']],
  ['into too small a group', roomOf(2, 1), [0, 1], 'insufficient-capacity', ['s0', 's1'], ['g0', 'g1']],
  [
    'from a seat no longer in use',
    { ...roomOf(2, 2), seats: roomOf(2, 2).seats.map((seat) => ({ ...seat, active: seat.column !== 2 })) },
    [0, 1],
    'missing-baseline',
    ['s1'],
    [],
  ],
])('no group moves on: %s', (_, room, places, reason, studentIds, groupIds) => {
  const students = sitting(places);
  const ids = students.map(({ studentId }) => studentId);
  // Called without a step, so the default of one applies.
  expect(groupRotationTargets(room, students, ids)).toEqual({ ok: false, reason, studentIds, groupIds });
});
