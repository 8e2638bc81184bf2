/*
 * Checks the score lines through `scoreAssignment`, on a small room and mostly one fixed plan, so
 * that each penalty can be worked out by hand. `weights` switches on only the lines a test is
 * about, and `lines` packs id, penalty and text into one string, so the order of the lines and
 * their wording are tested along with the numbers. The last test looks at the rounded score alone.
 */
import { expect, test } from 'vitest';
import { scoreAssignment } from './score.ts';
import type { SeatingHistoryEntry, SeatingProfileFeatures, SeatingRequest } from './solver-records.ts';
import { buildInput, buildRoom, constraint, seated, withoutWeights } from './testing.ts';

// Two rows of four, an aisle in the middle; the halves are the groups.
const layout = buildRoom(2, 4, { aisleAfter: 2 });
/**
 * Two pairs of desk mates: a and b at the front of the left group, c and d at the back of the
 * right one. Most numbers below follow from this.
 */
const plan = seated({ a: 'R1C1', b: 'R1C2', c: 'R2C3', d: 'R2C4' });
const weights = (given: Partial<SeatingRequest['strategyWeights']>) => ({
  strategyWeights: { ...withoutWeights, ...given },
});

function profiles(features: Record<string, Partial<SeatingProfileFeatures>>) {
  // A feature that isn't given is null, as for a student of whom it isn't known.
  const unknown = { heightCm: null, frontSeatNeed: null, talkingTendency: null };
  return {
    snapshotId: `sps_${'a'.repeat(64)}`,
    policyVersion: 'seating-profile-snapshot-v1' as const,
    generatedAt: '2026-06-01T00:00:00Z',
    expiresAt: '2026-06-01T00:05:00Z',
    coverage: { studentsTotal: 4, studentsWithProfile: 4, valuesPresent: 4, valuesPossible: 12 },
    students: Object.entries(features).map(([studentId, known]) => ({ studentId, features: { ...unknown, ...known } })),
  };
}

/** Lines as `id penalty detail`. */
const lines = (given: Parameters<typeof buildInput>[0], assignments = plan) =>
  scoreAssignment(buildInput({ layout, ...given }), assignments).scoreBreakdown.map(
    ({ id, penalty, detail }) => `${id} ${+penalty.toFixed(3)} ${detail}`,
  );

test('without weights and wishes every plan is as good as can be', () => {
  const profileSnapshot = profiles({ a: { heightCm: 150 } });
  // The height is known, but its line has weight 0 and is dropped. With no line left there is
  // nothing to lose, hence 100.
  const scored = scoreAssignment(buildInput({ layout, profileSnapshot }), plan);
  expect(scored).toMatchObject({ score: 100, scoreBreakdown: [] });
});

test('what profiles say', () => {
  const request = weights({ talking: 1, vision: 1, height: 1 });
  const profileSnapshot = profiles({
    a: { talkingTendency: 'HIGH', frontSeatNeed: 'REQUIRED', heightCm: 80 },
    b: { talkingTendency: 'HIGH', heightCm: 220 },
    c: { talkingTendency: 'HIGH', frontSeatNeed: 'PREFER' },
  });
  // Of the pairs only a-b has two talkers: 1 / 2. For the front, a needs 1 at distance 0 and c
  // needs 0.5 at distance 1, so 0.5 / 1.5 = 0.333, while the text shows the sum of 0.5 as 50%.
  expect(lines({ request, profileSnapshot })).toEqual([
    'talking 0.5 1 组高交谈倾向相邻关系 / 2 组相邻关系',
    'vision 0.333 50% 加权前排距离',
    'height 0.5 2 名有身高画像学生的平均行距',
  ]);
  // The weights are on, yet without a profile the lines must be missing altogether, not present
  // with 0. A snapshot without students does the same.
  expect(lines({ request })).toEqual([]);
  expect(lines({ request, profileSnapshot: profiles({}) })).toEqual([]);
});

test('boys and girls, levels and where they sit', () => {
  const students = [
    { id: 'a', gender: 'M' as const, academicGroup: 'A' },
    { id: 'b', gender: 'M' as const, academicGroup: 'A' },
    { id: 'c', gender: 'F' as const, academicGroup: 'B' },
    { id: 'd' },
  ];
  // d has neither gender nor level. So a-b is the only known pair and the left group the only
  // comparable one, both all boys: 1. For the spread only level A has two students, both on the
  // left: (1 + 1) / 4 = 0.5.
  expect(lines({ students, request: weights({ genderBalance: 1, gradePlacement: 1, groupBalance: 1 }) })).toEqual([
    'gender 1 1 组同性别相邻 / 1 组有性别数据的相邻关系；1 个物理小组；同组顺序同性别连续 1/1 段；男女比例失衡 100%',
    'grade-placement 0.667 3 名 A/B/C 分组学生的位置匹配度',
    'group-balance 0.5 按 A/B/C 分组计算 2 个物理小组的分布偏差',
  ]);
  const oneGroup = buildRoom(2, 2);
  const inPairs = seated({ a: 'R1C1', b: 'R1C2' });
  expect(lines({ layout: oneGroup, students, request: weights({ groupBalance: 1 }) }, inPairs)).toEqual([
    'group-balance 0 当前布局只有一个可识别物理小组',
  ]);
});

test('what is as it was before counts, but not for who is locked there', () => {
  const previousAssignments = seated({ a: 'R1C1', b: 'R1C2', c: 'R1C3', d: 'R2C1' });
  const request = weights({ previousSeat: 1, previousNeighbor: 1, previousGroup: 1 });
  // a and b keep their seats, 2 of 4. They were the only pair before, so 1 of 1 goes on. c has
  // another seat in the same group and d changes groups: 3 of 4.
  expect(lines({ previousAssignments, request })).toEqual([
    'previous-seat 0.5 2 / 4 名学生保持上一座位',
    'previous-neighbor 1 1 / 1 组同桌关系延续',
    'previous-group 0.75 3 / 4 名学生留在上一物理小组',
  ]);
  // With a locked, only b, c and d are compared, and the pair a-b no longer counts as repeated
  // though it stays in the denominator.
  const locked = plan.map((one) => ({ ...one, locked: one.studentId === 'a' }));
  expect(lines({ previousAssignments, request }, locked)).toEqual([
    'previous-seat 0.333 1 / 3 名学生保持上一座位',
    'previous-neighbor 0 0 / 1 组同桌关系延续',
    'previous-group 0.667 2 / 3 名学生留在上一物理小组',
  ]);
});

test('so does what the kept plans hold', () => {
  const entry = (places: Record<string, string>): SeatingHistoryEntry => ({ layout, assignments: seated(places) });
  const previousHistory = [entry({ a: 'R1C1', b: 'R1C2' }), entry({ a: 'R2C3', b: 'R2C4' })];
  const request = weights({ previousSeat: 1, previousNeighbor: 1, previousGroup: 1 });
  // The first three lines compare with the previous plan and are cut off. a and b each had their
  // present seat in one of two rounds, c and d never: (0.5 + 0.5) / 4 = 0.25. They sat together in
  // both rounds: (1 + 1) / 4 = 0.5.
  expect(lines({ previousHistory, request }).slice(3)).toEqual([
    'recent-desk-mate-cooldown 0.5 最近 2 次已保存排布中有 1 组同桌关系重复；a、b（第 1、2 轮）',
    'history-repeat-seat 0.25 2 份已保存快照中重复占用相同座位的平均比例',
    'history-repeat-desk-mate 0.5 2 份已保存快照中重复同桌的平均比例',
    'history-position-exposure 0.375 2 份已保存快照中的前后排与边缘位置暴露比例',
  ]);
});

test('wishes count with their weight, those without one as 1', () => {
  const soft = { strength: 'soft' as const };
  // Weight 0 on a soft rule must come out as 1, whereas a strategy weight of 0 removes its line.
  const rules = [
    constraint('apart', 'not_adjacent', { studentAId: 'a', studentBId: 'b' }, { ...soft, weight: 0 }),
    constraint('anchor', 'fixed_seat', { studentId: 'a', seatId: 'R1C1' }, { ...soft, weight: 7 }),
    constraint('stay', 'minimize_changes', { studentIds: ['a', 'b'] }, soft),
    constraint('on', 'group_rotation', { studentIds: ['a', 'b'] }, soft),
    constraint('off', 'not_adjacent', { studentAId: 'a', studentBId: 'b' }, { ...soft, enabled: false }),
  ];
  const previousAssignments = seated({ a: 'R1C1', b: 'R2C1' });
  expect(lines({ rules, previousAssignments })).toEqual([
    'soft-apart 1 当前方案未满足',
    'soft-anchor 0 已满足',
    'soft-stay 0.5 1 / 2 名可比较学生更换了座位',
    'soft-on 1 2 / 2 名组员未按座序从 group-1 整组轮到 group-2',
  ]);
  // Without a previous plan `stay` has nobody to compare and counts as met, but `on` can't find a
  // group to rotate from and counts as violated.
  const scored = scoreAssignment(buildInput({ layout, rules }), plan);
  expect(scored.satisfiedSoftConstraints).toEqual(['anchor', 'stay']);
  expect(scored.softViolations.map(({ constraintId }) => constraintId)).toEqual(['apart', 'on']);
  expect(scored.scoreBreakdown.at(-1)?.detail).toBe('无法根据当前已保存方案创建整组轮换（2 名组员）');
  expect(scored.scoreBreakdown.map(({ label, weight }) => [label, weight])).toEqual([
    ['软约束 · apart', 1],
    ['软约束 · 学生座位锚点', 7],
    ['软约束 · 最少变更', 1],
    ['软约束 · 学习小组整组轮换', 1],
  ]);
});

test('halves are rounded up, and a negative weight wants the opposite', () => {
  const students = Array.from({ length: 8 }, (_, index) => ({ id: String(index) }));
  const places = Object.fromEntries(students.map(({ id }, index) => [id, layout.seats[index]?.seatId ?? '']));
  // Student 0 alone keeps the seat. The earlier seat of 6 is replaced below by one that the room
  // doesn't have, so 6 isn't compared and 7 remain.
  const before = { ...places, 0: 'R1C1', 1: 'R2C4', 7: 'R1C2', 2: 'R1C4', 3: 'R1C3', 4: 'R2C2', 5: 'R2C1', 6: 'gone' };
  const scoreWith = (previousSeat: number) =>
    scoreAssignment(
      buildInput({
        layout,
        students,
        previousAssignments: seated({ ...before, 6: 'R2C3x' }),
        request: weights({ previousSeat }),
      }),
      seated(places),
    ).score;
  expect(scoreWith(1)).toBe(86); // 1 of 7 sits where it sat
  // The penalty is 1 / 7. Weight 1 gives 85.7, and weight -1 charges the other 6 / 7 and gives
  // 14.3.
  expect(scoreWith(-1)).toBe(14);
});
