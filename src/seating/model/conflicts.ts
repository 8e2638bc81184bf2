/*
 * Builds the conflict records that explain why a plan can't be made or an arrangement isn't
 * allowed, each with a reason and a suggestion in Chinese. Callers do the checking and pass in ids
 * and numbers; nothing here tests whether a conflict really exists. Every record goes through
 * `makeConflict`, which copies the id lists so that later changes to a caller's array don't reach
 * it. The student ids are more than display data: conflict repair lifts new locks only of students
 * whom a conflict names. Several situations share a code or a rule id, so neither alone tells them
 * apart.
 */
import {
  type SeatingConflict,
  type SeatingConflictCode,
  type SeatingConstraint,
  type SeatNode,
  stringParameter,
} from './solver-records.ts';

// Everything that can stand in the way of a plan, as the teacher reads it.

export const makeConflict = (
  code: SeatingConflictCode,
  ruleId: string,
  reason: string,
  suggestion: string,
  studentIds: readonly string[] = [],
  seatIds: readonly string[] = [],
): SeatingConflict => ({ code, ruleId, reason, suggestion, studentIds: [...studentIds], seatIds: [...seatIds] });

/**
 * Shared by the cases where a rule or a selection points at a student whom the roster lacks.
 */
const REFRESH_ROSTER = '刷新班级名册后重新选择学生。';

// Before the search: who is seated at all

export const nobodySelected = () =>
  makeConflict(
    'capacity',
    'hard-capacity',
    '当前基础规则已排除全部学生，没有可参与本次排座的候选人。',
    '关闭“休学不排座”或“长期请假不排座”，或先恢复至少一名学生的在校状态。',
  );

/**
 * The id stands in the text because there is no roster entry from which to take a name.
 */
export const studentNotInRoster = (studentId: string) =>
  makeConflict(
    'student-not-found',
    'hard-student-membership',
    `学生 ${studentId} 不在当前输入名册中，无法生成一人一座分配。`,
    REFRESH_ROSTER,
    [studentId],
  );

/**
 * Both full lists go along, so the conflict names every selected student and not just those left
 * over. With 32 students and 30 seats, all 32 are named.
 */
export const tooFewSeats = (studentIds: readonly string[], seatIds: readonly string[]) =>
  makeConflict(
    'capacity',
    'hard-capacity',
    `已选 ${studentIds.length} 名学生，但布局只有 ${seatIds.length} 个有效座位。`,
    '增加有效座位或减少本次选择的学生数量。',
    studentIds,
    seatIds,
  );

// Before the search: rules for two students

const PAIR_RULES = {
  not_adjacent: { code: 'non-adjacent-conflict', name: '不相邻限制', remove: '移除这条限制' },
  fixed_desk_mate: { code: 'fixed-desk-mate-conflict', name: '固定同桌限制', remove: '移除这条固定同桌限制' },
} as const;

/**
 * Narrows the type to the keys of `PAIR_RULES`, so that looking up the wording can't miss. A new
 * kind of pair rule needs an entry there before it can be used here.
 */
export interface PairRule extends SeatingConstraint {
  type: keyof typeof PAIR_RULES;
}
/**
 * The table itself decides what a pair rule is, so this guard and the wording can't drift apart.
 */
export const isPairRule = (rule: SeatingConstraint): rule is PairRule => rule.type in PAIR_RULES;
type Pair = readonly [string, string];

/**
 * Takes the rule and not a `Pair`, because there may be no valid pair yet. With only studentAId
 * set to s1 the conflict names s1 alone; with s1 chosen twice it names s1 twice; with neither set
 * the list is empty.
 */
export function pairNeedsTwoStudents(rule: PairRule) {
  const { code, name, remove } = PAIR_RULES[rule.type];
  const named = ['studentAId', 'studentBId'].map((key) => stringParameter(rule, key)).filter((id) => id !== undefined);
  return makeConflict(code, rule.id, `${name}必须选择两名不同的学生。`, `重新选择两名不同的学生，或${remove}。`, named);
}

/**
 * Names the two students together and doesn't say which of them is left out of the selection.
 */
export function pairNotSelected({ id, type }: PairRule, pair: Pair) {
  const { code, name, remove } = PAIR_RULES[type];
  const reason = `${name}中的学生 ${pair.join('、')} 不在本次选中的学生集合中。`;
  return makeConflict(code, id, reason, `将两名学生加入本次选择，或${remove}。`, pair);
}

/**
 * Differs from `pairNotSelected` in its remedy: selecting somebody can't help while the roster
 * doesn't have them, so the advice is to refresh it.
 */
export function pairNotInRoster({ id, type }: PairRule, pair: Pair) {
  const { code, name } = PAIR_RULES[type];
  return makeConflict(code, id, `${name}引用的学生 ${pair.join('、')} 不在当前输入名册中。`, REFRESH_ROSTER, pair);
}

export function fixedSeatsBreakPair({ id, type }: PairRule, pair: Pair, seatIds: Pair) {
  const { code, name, remove } = PAIR_RULES[type];
  // This states how the fixed seats do lie, which is the opposite of what the rule wants: for
  // `not_adjacent` the trouble is that they are adjacent.
  const are = type === 'not_adjacent' ? '相邻' : '不相邻';
  const reason = `学生 ${pair.join('、')} 的固定座位${are}，无法满足${name}。`;
  return makeConflict(code, id, reason, `调整其中一人的固定座位，或${remove}。`, pair, seatIds);
}

/**
 * The student whom both rules share comes first, then the two mates. Only the rule passed in gives
 * its id, though either could be removed.
 */
export const twoDeskMates = (ruleId: string, studentId: string, earlierMate: string, newMate: string) =>
  makeConflict(
    'fixed-desk-mate-conflict',
    ruleId,
    `学生 ${studentId} 同时被设置为 ${earlierMate} 和 ${newMate} 的固定同桌。`,
    '每名学生只保留一组固定同桌，或移除其中一条限制。',
    [studentId, earlierMate, newMate],
  );

/**
 * Filed under the desk-mate code although a not-adjacent rule takes part as well. One rule id is
 * carried for the two.
 */
export const togetherAndApart = (ruleId: string, [a, b]: Pair) =>
  makeConflict(
    'fixed-desk-mate-conflict',
    ruleId,
    `学生 ${a} 与 ${b} 同时设置了固定同桌和不相邻限制。`,
    '移除其中一条相互冲突的限制。',
    [a, b],
  );

// Before the search: fixed seats

export const malformedFixedSeat = (ruleId: string) =>
  makeConflict(
    'malformed-fixed-seat',
    ruleId,
    '固定座位约束缺少 studentId 或 seatId，无法安全应用。',
    '补齐固定座位的学生和座位，或移除这条约束。',
  );

/**
 * For a student left out of this selection. One whom the roster doesn't know gets
 * `fixedStudentNotInRoster`, with a different code and remedy.
 */
export const fixedStudentNotSelected = (ruleId: string, studentId: string, seatId: string) =>
  makeConflict(
    'fixed-student-not-selected',
    ruleId,
    `学生 ${studentId} 被固定，但不在本次选中的学生集合中。`,
    '将该学生加入本次选择，或移除这条固定座位约束。',
    [studentId],
    [seatId],
  );

export const fixedStudentNotInRoster = (ruleId: string, studentId: string, seatId: string) =>
  makeConflict(
    'student-not-found',
    ruleId,
    `固定座位约束引用的学生 ${studentId} 不在当前输入名册中。`,
    '刷新班级名册后重新固定座位。',
    [studentId],
    [seatId],
  );

/**
 * The seat is there but not in use, so making it available again is one remedy. For a seat that
 * the layout doesn't have, see `fixedSeatMissing`.
 */
export const fixedSeatInactive = (ruleId: string, studentId: string, seatId: string) =>
  makeConflict(
    'fixed-seat-unavailable',
    ruleId,
    `学生 ${studentId} 被固定在不可用座位 ${seatId}。`,
    '将学生移动到有效座位，或将该座位重新设为可用。',
    [studentId],
    [seatId],
  );

/**
 * The layout version is named because a seat id has meaning only within its layout: the same lock
 * may be fine in another version.
 */
export const fixedSeatMissing = (ruleId: string, studentId: string, seatId: string, layoutVersionId: string) =>
  makeConflict(
    'fixed-seat-missing',
    ruleId,
    `固定座位 ${seatId} 不存在于布局 ${layoutVersionId} 中。`,
    '选择当前布局中的有效座位，或更新布局版本。',
    [studentId],
    [seatId],
  );

/**
 * One student with two seats; `seatFixedTwice` is the reverse, one seat with two students. The
 * earlier lock comes first in both.
 */
export const twoFixedSeats = (ruleId: string, studentId: string, firstSeatId: string, seatId: string) =>
  makeConflict(
    'fixed-student-conflict',
    ruleId,
    `学生 ${studentId} 同时被固定到 ${firstSeatId} 和 ${seatId}。`,
    '只保留一个固定座位，或解除其中一条固定约束。',
    [studentId],
    [firstSeatId, seatId],
  );

export const seatFixedTwice = (ruleId: string, seatId: string, firstStudentId: string, studentId: string) =>
  makeConflict(
    'fixed-seat-conflict',
    ruleId,
    `座位 ${seatId} 同时被 ${firstStudentId} 和 ${studentId} 占用。`,
    '为每名学生分配不同的固定座位。',
    [firstStudentId, studentId],
    [seatId],
  );

// Before the search: what the numbers forbid

export const groupsTooFull = (
  ruleId: string,
  groupId: string,
  maximum: number,
  seatCount: number,
  studentCount: number,
) =>
  makeConflict(
    'group-capacity-conflict',
    ruleId,
    `物理小组 ${groupId} 最多 ${maximum} 人；按小组人数上限只剩 ${seatCount} 个座位，安排不下 ${studentCount} 名学生。`,
    '提高小组人数上限，或增加座位。',
  );

/**
 * Compares one group with its own room, for instance at least 6 wanted where 4 fit. No students
 * are listed, since the numbers fail whoever sits there.
 */
export const minimumAboveRoom = (ruleId: string, groupId: string, minimum: number, seatCount: number) =>
  makeConflict(
    'group-capacity-conflict',
    ruleId,
    `物理小组 ${groupId} 要求至少 ${minimum} 人，但只能安排 ${seatCount} 人。`,
    '降低小组最少人数，或增加这个小组的座位。',
  );

/**
 * `wanted` is the sum over the groups. Five groups of at least 5 want 25, which a class of 24
 * can't fill even if each group alone has the room.
 */
export const minimumsAboveClass = (ruleId: string, wanted: number, studentCount: number) =>
  makeConflict(
    'group-capacity-conflict',
    ruleId,
    `各物理小组的最少人数合计 ${wanted} 人，本次只有 ${studentCount} 名学生。`,
    '降低小组最少人数。',
  );

/**
 * `seatCount` is that of the largest group: if five students don't fit into its 4 places, no other
 * group can take them either.
 */
export const groupTooSmall = (ruleId: string, studentIds: readonly string[], seatCount: number) =>
  makeConflict(
    'student-zone-conflict',
    ruleId,
    `学生 ${studentIds.join('、')} 必须在同一物理小组，但最大的小组只能安排 ${seatCount} 人。`,
    '减少同组学生，或增加小组座位。',
    studentIds,
  );

/**
 * Each student needs a group of their own, so five students to be kept apart can't be placed in
 * four groups.
 */
export const tooFewGroups = (ruleId: string, studentIds: readonly string[], groupCount: number) =>
  makeConflict(
    'student-zone-conflict',
    ruleId,
    `学生 ${studentIds.join('、')} 必须分到不同物理小组，但教室只有 ${groupCount} 个小组。`,
    '减少需要分开的学生，或把座位分成更多小组。',
    studentIds,
  );

/**
 * `farthest` is the widest gap the room offers. If a distance of 12 is asked and the farthest
 * seats are 10 apart, no arrangement can meet it, and only a smaller distance is suggested.
 */
export const roomTooSmallForDistance = (
  ruleId: string,
  studentIds: readonly string[],
  distance: number,
  farthest: number,
) =>
  makeConflict(
    'minimum-distance-conflict',
    ruleId,
    `学生 ${studentIds.join('、')} 的座位要求间隔 ${distance} 格，但教室里最远的两个座位只隔 ${farthest} 格。`,
    '降低这条规则要求的距离。',
    studentIds,
  );

// A required rule that an arrangement breaks

export const notOnFixedSeat = (ruleId: string, studentId: string, fixedSeatId: string, seatId: string) =>
  makeConflict(
    'fixed-seat-conflict',
    ruleId,
    `学生 ${studentId} 没有安排在指定座位 ${fixedSeatId}。`,
    '检查固定座位、可用座位和其他硬约束。',
    [studentId],
    [fixedSeatId, seatId],
  );

export const besideEachOther = (ruleId: string, [a, b]: Pair, seatIds: Pair) =>
  makeConflict(
    'non-adjacent-conflict',
    ruleId,
    `学生 ${a} 与 ${b} 被安排在相邻座位，违反不相邻限制。`,
    '增加可用座位或调整固定座位。',
    [a, b],
    seatIds,
  );

/**
 * The meaning of desk mates depends on the room: the same desk in a functional room, neighbouring
 * seats of one row elsewhere. The hint follows suit and points to the desks or to the aisles.
 */
export const notDeskMates = (ruleId: string, [a, b]: Pair, seatIds: Pair, isFunctionalRoom: boolean) =>
  makeConflict(
    'fixed-desk-mate-conflict',
    ruleId,
    `学生 ${a} 与 ${b} 没有安排在${isFunctionalRoom ? '同一张桌子' : '同一排相邻座位'}。`,
    `检查${isFunctionalRoom ? '桌子布局' : '过道'}、固定座位和其他硬约束。`,
    [a, b],
    seatIds,
  );

/**
 * `distance` is what the rule requires, not what was measured between the two seats.
 */
export const tooNear = (ruleId: string, [a, b]: Pair, seatIds: Pair, distance: number) =>
  makeConflict(
    'minimum-distance-conflict',
    ruleId,
    `学生 ${a} 与 ${b} 的座位距离未达到 ${distance} 格。`,
    '增加有效座位，或降低这条规则要求的距离。',
    [a, b],
    seatIds,
  );

export const outsideZone = (ruleId: string, studentId: string, seatId: string) =>
  makeConflict(
    'student-zone-conflict',
    ruleId,
    `学生 ${studentId} 的座位不符合区域规则。`,
    '调整区域范围或选择仍有可用座位的区域。',
    [studentId],
    [seatId],
  );

/**
 * Shared by the failures for missing groups and missing members.
 */
const CHECK_GROUPS = '检查座位布局和组员选择，确保至少有两个可用物理小组。';

/** Why a group can't move on as a whole. */
const ROTATION_FAILURES = {
  'missing-baseline': {
    reason: () => '组员没有完整的上一份已保存座位方案，无法确定原物理小组。',
    suggestion: '先保存当前座位方案，再设置整组轮换。',
  },
  'mixed-source-groups': {
    reason: () => '所选组员分布在多个物理小组，不能作为一个整组轮换。',
    suggestion: '只选择当前在同一个物理小组中的学生；成绩分组不会自动当作学习小组。',
  },
  'insufficient-capacity': {
    // The one reason that uses its argument. The others are functions too, so that `noRotation`
    // can call whichever it finds in the same way.
    reason: (targetGroupId: string) => `下一物理小组 ${targetGroupId} 的有效座位不足以容纳全部组员。`,
    suggestion: '减少本轮组员、增加目标小组座位，或改用其他小组。',
  },
  'missing-physical-groups': {
    reason: () => '当前布局没有至少两个可轮换的物理小组。',
    suggestion: CHECK_GROUPS,
  },
  'missing-members': { reason: () => '整组轮换至少需要两名组员。', suggestion: CHECK_GROUPS },
} as const;
export type RotationFailure = keyof typeof ROTATION_FAILURES;

/** Here `seatIds` holds groups. */
export function noRotation(
  ruleId: string,
  failure: RotationFailure,
  studentIds: readonly string[],
  groupIds: readonly string[],
) {
  // The last group is taken as the target: for G1 and G2 the text names G2. An empty list gives an
  // empty name, which shows only in the text about capacity.
  const { reason, suggestion } = ROTATION_FAILURES[failure];
  return makeConflict(
    'group-rotation-conflict',
    ruleId,
    reason(groupIds.at(-1) ?? ''),
    suggestion,
    studentIds,
    groupIds,
  );
}

/**
 * Unlike `noRotation`, this is for a rotation whose target is known but which the arrangement
 * doesn't follow, and `seatIds` holds real seats. Reaching the target group isn't enough, as the
 * order of seats must carry over too.
 */
export const offRotationTarget = (
  ruleId: string,
  { sourceGroupId, targetGroupId }: { sourceGroupId: string; targetGroupId: string },
  studentIds: readonly string[],
  seatIds: readonly string[],
) =>
  makeConflict(
    'group-rotation-conflict',
    ruleId,
    `组员必须整组从 ${sourceGroupId} 轮到 ${targetGroupId}，并按原座序对应到目标座位。`,
    '确认目标小组座位充足，并检查与固定座位、区域规则或其他硬约束的冲突。',
    studentIds,
    seatIds,
  );

const GROUP_RULES = {
  group_together: '要求一起的小组成员无法全部进入同一物理小组。',
  group_separate: '要求分开的小组成员仍落在同一物理小组。',
};

/**
 * `type` is passed beside the rule because its own type is wider than the two keys that have a
 * text here.
 */
export const groupBroken = (
  { id }: SeatingConstraint,
  type: keyof typeof GROUP_RULES,
  studentIds: readonly string[],
  seatIds: readonly string[],
) =>
  makeConflict(
    'student-zone-conflict',
    id,
    GROUP_RULES[type],
    '调整物理小组容量、区域规则或本条小组限制。',
    studentIds,
    seatIds,
  );

/**
 * A group without an upper limit has `maximum` at infinity, which is written as 不限. One student
 * where at least 2 are wanted reads as 1 人 with a range of 2 至 不限.
 */
export const groupSizeOff = (
  ruleId: string,
  { groupId, minimum, maximum }: { groupId: string; minimum: number; maximum: number },
  studentIds: readonly string[],
  seats: readonly SeatNode[],
) =>
  makeConflict(
    'group-capacity-conflict',
    ruleId,
    `物理小组 ${groupId} 当前安排 ${studentIds.length} 人，要求范围为 ${minimum} 至 ${maximum === Number.POSITIVE_INFINITY ? '不限' : maximum} 人。`,
    '调整小组人数范围、学生选择或物理小组容量。',
    studentIds,
    seats.map(({ seatId }) => seatId),
  );

/**
 * Meant for the rule in its required form, hence the advice to make it 尽量. The seat that was left
 * comes before the new one.
 */
export const leftPreviousSeat = (ruleId: string, studentId: string, previousSeatId: string, seatId: string) =>
  makeConflict(
    'minimum-change-conflict',
    ruleId,
    `学生 ${studentId} 离开了上一方案的座位，违反“最少变更”必须规则。`,
    '将这条规则改为“尽量”，或解除与原座位冲突的固定、区域和分组规则。',
    [studentId],
    [previousSeatId, seatId],
  );

export const notStaggered = (ruleId: string, [a, b]: Pair, seatIds: Pair) =>
  makeConflict(
    'staggered-row-conflict',
    ruleId,
    `相邻两排的学生 ${a} 与 ${b} 仍处于同一纵向位置，未形成错列。`,
    '增加座位选择或调整座位布局，让相邻排错开安排。',
    [a, b],
    seatIds,
  );

// The search

export const budgetSpent = (nodes: number, studentIds: readonly string[], seatIds: readonly string[]) =>
  makeConflict(
    'search-budget-exhausted',
    'search-budget',
    `已检查 ${nodes} 个求解节点，搜索预算用尽，当前不能确认是否存在可行方案。`,
    '增加求解预算，或暂时简化区域、距离和小组限制后重试。',
    studentIds,
    seatIds,
  );

/**
 * Shares its code and rule id with `nobodySelected` and `tooFewSeats`, so `capacity` doesn't by
 * itself mean a lack of seats.
 */
export const noArrangement = (studentIds: readonly string[]) =>
  makeConflict(
    'capacity',
    'hard-capacity',
    '当前硬约束组合下没有找到完整合法座位分配。',
    '调整固定座位、区域、小组容量或距离规则后重新生成。',
    studentIds,
  );

// Changes by hand

export const usedTwice = (studentId: string, seatId: string) =>
  makeConflict(
    'fixed-seat-conflict',
    'hard-one-student-one-seat',
    '手动调整会造成学生或座位重复，已阻止这次操作。',
    '检查选择范围，并确保每名学生只占一个有效座位。',
    [studentId],
    [seatId],
  );

/**
 * Covers a seat that is gone and one that is out of use in a single message, where fixed seats
 * have one for each.
 */
export const seatUnavailable = (studentId: string, seatId: string) =>
  makeConflict(
    'fixed-seat-unavailable',
    'hard-seat-availability',
    `座位 ${seatId} 已不存在或不可用，已阻止这次操作。`,
    '选择当前布局中的有效座位。',
    [studentId],
    [seatId],
  );

/**
 * The code says not found, but these are selected students who were left without a seat. The rule
 * id is the same as in `usedTwice`, as both break one student, one seat.
 */
export const withoutSeat = (studentIds: readonly string[]) =>
  makeConflict(
    'student-not-found',
    'hard-one-student-one-seat',
    `手动调整后有 ${studentIds.length} 名学生没有座位。`,
    '保留所有已选学生的分配，或重新生成完整方案。',
    studentIds,
  );
