/*
 * Runs the solver on a class of 45 and measures whether each preset has its effect. `before` is
 * solved once and serves as the earlier plan; `plan` then solves again with the rules and weights
 * of a preset, or with the usual ones for comparison. The tests count moved children, kept desk
 * mates, pairs of one level and filled neighbouring seats, and compare the counts instead of fixed
 * seatings.
 */
import { expect, test } from 'vitest';
import { compareCandidate, deskMatesByStudent } from './candidate-comparison.ts';
import { buildClassroomLayout } from './seat-layout.ts';
import { solveSeating } from './solve-seating.ts';
import {
  createInitialSeatingInput,
  type InputRebuildOptions,
  rebuildSeatingInput,
  strategyWeightsFromToggles,
} from './solver-input.ts';
import type { SeatAssignment } from './solver-records.ts';
import { applyStrategyPreset, resetStrategySettings } from './strategy-settings.ts';
import { buildClass } from './testing-draft.ts';

/**
 * The levels go round by index, so each of the three has exactly 15 children.
 */
const students = buildClass(45, (index) => ({ academicGroup: ['A', 'B', 'C'][index % 3] }));
const first = createInitialSeatingInput('class', students, 1);
const before = solveSeating(first).assignments;
const usual = resetStrategySettings({ customRules: [] });

/** A new plan for the class as it sat `before`, with a preset or with none. */
function plan(presetId: string | null, options: InputRebuildOptions = {}): SeatAssignment[] {
  // Without a preset the usual settings are used. An id for which `applyStrategyPreset` gives null
  // falls back to them as well, without an error.
  const { algorithmRules, algorithmWeights, customRules } =
    (presetId && applyStrategyPreset(usual, presetId)?.settings) || usual;
  // `options` is spread last, so a test can replace any value set here, such as the layout.
  const input = rebuildSeatingInput(first, {
    seed: 2,
    previousAssignments: before,
    customRules,
    strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
    ...options,
  });
  return solveSeating(input).assignments;
}

/** How often two of one level sit in one group of desks. */
function sameLevelInGroup(assignments: readonly SeatAssignment[]): number {
  const groupOf = new Map(first.layout.seats.map(({ seatId, groupId }) => [seatId, groupId]));
  const levelOf = new Map(students.map(({ id, academicGroup }) => [id, academicGroup]));
  // One key for group and level together. Four children with the same key make 4 * 3 / 2 = 6
  // pairs.
  const places = assignments.map(({ studentId, seatId }) => `${groupOf.get(seatId)} ${levelOf.get(studentId)}`);
  const counts = [...new Set(places)].map((place) => places.filter((other) => other === place).length);
  return counts.reduce((pairs, count) => pairs + (count * (count - 1)) / 2, 0);
}
/**
 * Counts children, not pairs: two who stay together count as 2. Both plans are read with the
 * layout of `first`, so they must be made for that room.
 */
const keptMates = (assignments: readonly SeatAssignment[]) => {
  const [old, now] = [before, assignments].map((one) => deskMatesByStudent(one, first.layout));
  return [...(now ?? [])].filter(([id, mates]) => mates.some((mate) => old?.get(id)?.includes(mate))).length;
};

test('minimum-change moves two children when a pair is to be parted, and nobody without need', () => {
  const mates = deskMatesByStudent(before, first.layout);
  const [id = '', [mate = ''] = []] = [...mates].find(([, beside]) => beside.length > 0) ?? [];
  const movedStudents = (options?: InputRebuildOptions) => {
    // `compareCandidate` takes a whole result, so a solved one is used and only its assignments
    // are replaced.
    const result = { ...solveSeating(first), assignments: plan('minimum-change', options) };
    return compareCandidate(result, first.layout, before).movedStudents;
  };
  expect(movedStudents({ notAdjacentPairs: [[id, mate]] })).toBe(2);
  expect(movedStudents()).toBe(0);
});

test.each(['rotation-first', 'daily-balanced'])('%s gives everybody other desk mates', (preset) => {
  // If the usual plan keeps no mates, "less than 0" could never hold; the limit is then 1, and the
  // preset has to reach 0.
  expect(keptMates(plan(preset))).toBeLessThan(Math.max(1, keptMates(plan(null))));
});

test.each(['group-work', 'daily-balanced'])('%s spreads the levels over the groups', (preset) => {
  // The groups of 12 split 4, 4, 4 and give 18 pairs each, the 14 split 5, 5, 4 and give 26, the 7
  // split 3, 2, 2 and give 5: 67 together.
  const fewest = 67; // 15 of each level in groups of 12, 12, 14 and 7
  expect(sameLevelInGroup(plan(preset))).toBeLessThan(fewest + 3);
  expect(sameLevelInGroup(plan(null))).toBeGreaterThan(fewest + 6);
});

test('exam leaves gaps where the room has them and they may lie anywhere', () => {
  const layout = buildClassroomLayout(9, 10);
  const neighbours = (emptySeatStrategy: 'back' | 'scatter') => {
    const assignments = plan('exam', { layout, emptySeatStrategy });
    // Every pair is listed once for each of its two children, hence the half.
    return [...deskMatesByStudent(assignments, layout).values()].flat().length / 2;
  };
  // Room and preset are the same on both sides, so the difference comes from where empty seats go.
  // With 30 pairs for 'back', 'scatter' must stay below 10.
  expect(neighbours('scatter')).toBeLessThan(neighbours('back') / 3);
});
