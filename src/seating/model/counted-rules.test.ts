/*
 * Runs small rule sets through solveSeating to check which rules are blamed when plain counting
 * shows that a class can't be seated. The cases share one room and the same fifteen students, so
 * only the rules differ.
 */
import { expect, test } from 'vitest';
import { solveSeating } from './solve-seating.ts';
import type { SeatingConstraint } from './solver-records.ts';
import { buildInput, buildRoom, constraint } from './testing.ts';

// Four rows of four for fifteen: two groups of eight seats.
const layout = buildRoom(4, 4);
const ids = Array.from({ length: 15 }, (_, index) => `s${index}`);
/**
 * No studentIds here, as a size rule speaks of a group of desks and not of students.
 */
const size = (id: string, groupId: string, parameters: object) =>
  constraint(id, 'group_capacity', { groupId, ...parameters });
const first = (count: number) => ({ studentIds: ids.slice(0, count) });

// Each row holds a name, the rules, the ids to be blamed and the reason of the first conflict. The
// first row sits right on the limit: 7 + 8 = 15 seats for 15 students.
test.each<[string, SeatingConstraint[], string[], string]>([
  ['as it may be', [size('a', 'group-1', { maximum: 7 }), constraint('b', 'group_together', first(7))], [], ''],
  [
    'maxima that leave too few seats',
    [size('a', 'group-1', { maximum: 6 }), size('b', 'group-2', { maximum: 8 })],
    ['a'],
    '物理小组 group-1 最多 6 人；按小组人数上限只剩 14 个座位，安排不下 15 名学生。',
  ],
  [
    'a minimum above the seats of a group',
    [size('a', 'group-1', { minimum: 9 })],
    ['a'],
    '物理小组 group-1 要求至少 9 人，但只能安排 8 人。',
  ],
  [
    'minima for more than the class has',
    [size('a', 'group-1', { minimum: 8 }), size('b', 'group-2', { minimum: 8 })],
    ['a', 'b'],
    '各物理小组的最少人数合计 16 人，本次只有 15 名学生。',
  ],
  [
    'more together than a group holds',
    [constraint('a', 'group_together', first(9))],
    ['a'],
    `学生 ${ids.slice(0, 9).join('、')} 必须在同一物理小组，但最大的小组只能安排 8 人。`,
  ],
  [
    'more apart than there are groups',
    [constraint('a', 'group_separate', first(3))],
    ['a'],
    '学生 s0、s1、s2 必须分到不同物理小组，但教室只有 2 个小组。',
  ],
  [
    'a distance that the room does not have',
    [constraint('a', 'minimum_distance', { studentAId: 's0', studentBId: 's1', minimumDistance: 4 })],
    ['a'],
    '学生 s0、s1 的座位要求间隔 4 格，但教室里最远的两个座位只隔 3 格。',
  ],
])('counted before the search: %s', (_, rules, ruleIds, reason) => {
  const { status, conflicts = [] } = solveSeating(buildInput({ layout, rules, request: { studentIds: ids } }));
  // An empty list of blamed ids stands for a plan that works.
  expect(status).toBe(ruleIds.length > 0 ? 'infeasible' : 'feasible');
  expect(conflicts.map(({ ruleId }) => ruleId)).toEqual(ruleIds);
  expect(conflicts[0]?.reason ?? '').toBe(reason);
});
