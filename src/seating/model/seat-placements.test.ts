/*
 * Checks how a proposal is compared with a former plan, and how one student's place is found in a
 * plan and across saved snapshots. Plans are written as short strings such as 'a@R1C1 b@R1C2',
 * which `sit` turns into assignments and `result` wraps into a feasible solver result. The
 * comparisons mostly start from the same small room and the plan `before`, so the expected numbers
 * follow from who changed seat or neighbour.
 */
import { expect, test } from 'vitest';
import { compareCandidate, deskMatesByStudent } from './candidate-comparison.ts';
import { buildSeatingPlan } from './saved-plan.ts';
import { seatPlacementOf, studentSeatHistory } from './seat-placements.ts';
import type { SeatSnapshot } from './seat-snapshots.ts';
import type { SeatingResult } from './solver-records.ts';
import { buildRoom } from './testing.ts';
import { buildDraft } from './testing-draft.ts';

/**
 * The aisle runs between R1C2 and R1C3, so b and c in `before` have adjacent columns but share no
 * desk.
 */
const layout = buildRoom(2, 4, { aisleAfter: 2 });
const sit = (plan: string) =>
  plan.split(' ').map((one) => {
    const [studentId = '', seatId = ''] = one.split('@');
    return { studentId, seatId, locked: false, source: 'seeded-generator' as const };
  });
const before = sit('a@R1C1 b@R1C2 c@R1C3 d@R2C1');
const result = (plan: string, more: Partial<SeatingResult> = {}): SeatingResult => ({
  status: 'feasible',
  assignments: sit(plan),
  satisfiedConstraints: [],
  softViolations: [],
  explanations: [],
  seed: 1,
  solverVersion: 'seating-mrv-v5',
  ...more,
});

test('desk mates sit side by side, not across the aisle', () => {
  expect([...deskMatesByStudent([...before, ...sit('e@elsewhere')], layout)]).toEqual([
    ['a', ['b']],
    ['b', ['a']],
    ['c', []],
    ['d', []],
    ['e', []],
  ]);
});

// The numbers are students who moved and students whose desk mates changed. When c goes from R1C3
// to R2C2, one student moved, but c and d both gain a mate. When b drops out, nobody counts as
// moved, yet a and b each lose theirs.
test.each([
  ['two desk mates change places', 'a@R1C2 b@R1C1 c@R1C3 d@R2C1', 2, 0],
  ['one moves beside another', 'a@R1C1 b@R1C2 c@R2C2 d@R2C1', 1, 2],
  ['one takes no part any more', 'a@R1C1 c@R1C3 d@R2C1', 0, 2],
])('a proposal in which %s', (_, plan, movedStudents, changedDeskMates) => {
  expect(compareCandidate(result(plan), layout, before)).toMatchObject({ movedStudents, changedDeskMates });
});

test('who shared a desk is judged by the room of each plan', () => {
  const desks = { ...layout, layoutVersionId: 'functional-room-v1:desks-of-four' };
  // The former plan is judged in `desks`, where R1C1 and R2C2 belong to one desk of four. The same
  // seats in the plain room part a and b, hence 2 changes; the other two plans keep them together,
  // hence 0.
  const changes = (plan: string, room = layout) =>
    compareCandidate(result(plan), room, sit('a@R1C1 b@R2C2'), 0, desks).changedDeskMates;
  expect([changes('a@R1C1 b@R2C2'), changes('a@R1C1 b@R1C2'), changes('a@R2C1 b@R1C2', desks)]).toEqual([2, 0, 0]);
});

test('without a former plan there is nothing to compare with, and fairness speaks of the history alone', () => {
  expect(compareCandidate(result('a@R1C1'), layout)).toEqual({
    movedStudents: null,
    changedDeskMates: null,
    softSatisfied: 0,
    softTotal: 0,
    fairnessScore: null,
  });
  const item = (id: string, penalty: number) => ({ id, label: id, weight: 1, penalty, detail: id });
  const scored = result('a@R1C1', {
    scoreBreakdown: [item('history-repeat-seat', 0.2), item('history-position-exposure', 0.5), item('talking', 1)],
    softViolations: [{ constraintId: 'soft', reason: 'soft' }],
  });
  // One violation among 3 soft rules leaves 2. The history penalties 0.2 and 0.5 average 0.35, and
  // 100 × (1 − 0.35) is 65; `talking` has no part in it.
  expect(compareCandidate(scored, layout, [], 3)).toMatchObject({ softSatisfied: 2, softTotal: 3, fairnessScore: 65 });
  expect(compareCandidate({ ...scored, status: 'infeasible' }, layout, [], 3).softSatisfied).toBe(0);
});

test('where a student sat, and beside whom', () => {
  const names = new Map([
    ['a', '安'],
    ['b', '白'],
  ]);
  expect(seatPlacementOf('a', layout, before, names)).toEqual({
    seatId: 'R1C1',
    row: 1,
    column: 1,
    seatLabel: '第 1 排 · 第 1 列',
    positionDescription: '前排 · 靠边',
    deskMates: [{ studentId: 'b', displayName: '白' }],
  });
  expect(seatPlacementOf('b', layout, before, new Map())?.deskMates[0]?.displayName).toBe('名册外学生（a）');
  expect(seatPlacementOf('x', layout, before, names)).toBeNull();
});

test('the history of a student has every snapshot, newest first', () => {
  const draft = buildDraft();
  const plan = buildSeatingPlan(draft.input, draft.result as SeatingResult);
  const snapshot = (id: string, createdAt: string): SeatSnapshot => ({
    id,
    name: id,
    createdAt,
    record: { classId: 'class', version: 1, plan },
  });
  // a and b share a time and are passed in reverse, so only the tie-break by id can put a first.
  const snapshots = [snapshot('b', '2026-03-01'), snapshot('a', '2026-03-01'), snapshot('c', '2026-04-01')];
  const history = studentSeatHistory(
    's1',
    [...draft.input.students, { id: 'new', displayName: '新' }],
    null,
    snapshots,
  );
  expect(history?.currentPlacement).toBeNull();
  expect(history?.savedRounds.map(({ id }) => id)).toEqual(['c', 'a', 'b']);
  expect(history?.savedRounds[0]?.placement?.seatId).toBeTruthy();
  expect(
    studentSeatHistory('new', [{ id: 'new', displayName: '新' }], null, snapshots)?.savedRounds[0]?.placement,
  ).toBeNull();
  expect(studentSeatHistory('gone', draft.input.students, null, snapshots)).toBeNull();
});
