import { groupRotationPenalty } from './group-rotation.ts';
import { ruleCheck } from './hard-rules.ts';
import {
  keptWith,
  placementOf,
  previousSeatByStudent,
  profileByStudent,
  selectedMembers,
  studentsById,
} from './input-lookups.ts';
import {
  activeRows,
  genderMix,
  gradeLevel,
  NO_GRADE_LEVEL,
  previousDeskMates,
  targetRowForHeight,
} from './seat-costs.ts';
import { areDeskMates, compareSeatsByGrid, seatPeripherality } from './seat-geometry.ts';
import { exposureCost, recentDeskMateCooldown, seatHistoryExposure } from './seat-history.ts';
import {
  MOST_HISTORY_ENTRIES,
  type ScoreItem,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingSolverInput,
  type SeatNode,
  type SoftViolation,
} from './solver-records.ts';

interface Measured {
  /** From 0 to 1. */
  penalty: number;
  /** Made only for the plan that is shown. */
  detail: () => string;
}

interface Line {
  id: string;
  label: string;
  weight: number;
  measure: () => Measured;
  /** The preferred rule that this line is about. */
  ruleId?: string;
}

interface Seated {
  studentId: string;
  seat: SeatNode;
  locked: boolean;
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
const ratio = (part: number, whole: number) => (whole > 0 ? part / whole : 0);
const mean = (values: readonly number[]) => ratio(sum(values), values.length);
const percent = (part: number) => Math.round(part * 100);

const measured = (penalty: number, detail: () => string): Measured => ({ penalty, detail });

/** Boys and girls within the groups of desks, as far as a group has two of whom it is known. */
export function groupGenderComposition(input: SeatingSolverInput, assignments: readonly SeatAssignment[]) {
  return genderComposition(input, seatedOf(input, assignments));
}

function genderComposition(input: SeatingSolverInput, seated: readonly Seated[]) {
  const groups = new Map<string, { seat: SeatNode; gender: 'M' | 'F' }[]>();
  for (const { studentId, seat } of seated) {
    const gender = studentsById(input).get(studentId)?.gender;
    if (gender && seat.groupId) groups.set(seat.groupId, [...(groups.get(seat.groupId) ?? []), { seat, gender }]);
  }
  const mixes = [...groups.values()]
    .filter(({ length }) => length > 1)
    .map((group) => genderMix(group.sort((a, b) => compareSeatsByGrid(a.seat, b.seat)).map(({ gender }) => gender)));
  const sameGenderTransitions = sum(mixes.map(({ sameTransitions }) => sameTransitions));
  const genderTransitions = sum(mixes.map(({ transitions }) => transitions));
  const compositionPenalty = mean(mixes.map(({ imbalance }) => imbalance));
  const transitionPenalty = ratio(sameGenderTransitions, genderTransitions);
  return {
    comparableGroupCount: mixes.length,
    compositionPenalty,
    sameGenderTransitions,
    genderTransitions,
    transitionPenalty,
    penalty: (compositionPenalty + transitionPenalty) / 2,
  };
}

const seatedOf = ({ layout }: SeatingSolverInput, assignments: readonly SeatAssignment[]): Seated[] => {
  const placement = placementOf(assignments, layout);
  return assignments.flatMap(({ studentId, locked }) => {
    const seat = placement.get(studentId);
    return seat ? [{ studentId, seat, locked }] : [];
  });
};

/** Worked out once for an input: plans are scored by the hundred. */
const exposuresOf = keptWith(({ request, previousHistory = [] }: SeatingSolverInput) =>
  seatHistoryExposure(previousHistory, { studentIds: request.studentIds, maxSnapshots: MOST_HISTORY_ENTRIES }),
);
const softRulesOf = keptWith((input: SeatingSolverInput) =>
  input.request.constraints
    .filter(({ enabled, strength }) => enabled && strength === 'soft')
    .map((rule) => ({ rule, check: ruleCheck(input, rule) })),
);

const RULE_NAMES: Partial<Record<SeatingConstraint['type'], string>> = {
  group_rotation: '学习小组整组轮换',
  minimize_changes: '最少变更',
  fixed_seat: '学生座位锚点',
};

/** How many leave their seat under a rule of least change. */
export function minimizeChangesMeasure(
  rule: SeatingConstraint,
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
) {
  const members = new Set(selectedMembers(input, rule));
  const previous = previousSeatByStudent(input);
  const comparable = assignments.filter(
    ({ studentId, locked }) => !locked && members.has(studentId) && previous.has(studentId),
  );
  const moved = comparable.filter(({ studentId, seatId }) => previous.get(studentId)?.seatId !== seatId).length;
  return { moved, comparable: comparable.length, penalty: ratio(moved, comparable.length) };
}

function softRuleLines(input: SeatingSolverInput, assignments: readonly SeatAssignment[]): Line[] {
  const placement = placementOf(assignments, input.layout);
  return softRulesOf(input).map(({ rule, check }) => {
    const measure = () => {
      if (rule.type === 'minimize_changes') {
        const { moved, comparable, penalty } = minimizeChangesMeasure(rule, input, assignments);
        return measured(penalty, () => `${moved} / ${comparable} 名可比较学生更换了座位`);
      }
      if (rule.type === 'group_rotation') {
        const { moved, comparable, penalty, ...groups } = groupRotationPenalty(rule, input, assignments);
        return measured(penalty, () =>
          groups.sourceGroupId
            ? `${moved} / ${comparable} 名组员未按座序从 ${groups.sourceGroupId} 整组轮到 ${groups.targetGroupId}`
            : `无法根据当前已保存方案创建整组轮换（${comparable} 名组员）`,
        );
      }
      const isBroken = check(placement, true) !== undefined;
      return measured(isBroken ? 1 : 0, () => (isBroken ? '当前方案未满足' : '已满足'));
    };
    return {
      id: `soft-${rule.id}`,
      label: `软约束 · ${RULE_NAMES[rule.type] ?? rule.id}`,
      weight: rule.weight > 0 ? rule.weight : 1,
      measure,
      ruleId: rule.id,
    };
  });
}

function profileLines(
  input: SeatingSolverInput,
  seated: readonly Seated[],
  pairs: readonly [Seated, Seated][],
): Line[] {
  const { talking, vision, height } = input.request.strategyWeights;
  const profiles = profileByStudent(input);
  const profiled = seated.flatMap(({ studentId, seat }) => {
    const profile = profiles.get(studentId);
    return profile ? [{ seat, ...profile }] : [];
  });
  if (profiled.length === 0) return [];
  const { first, last } = activeRows(input.layout);
  const span = Math.max(1, last - first);
  return [
    {
      id: 'talking',
      label: '话痨隔离',
      weight: talking,
      measure: () => {
        const isTalker = ({ studentId }: Seated) => profiles.get(studentId)?.talkingTendency === 'HIGH';
        const talkers = pairs.filter(([a, b]) => isTalker(a) && isTalker(b)).length;
        return measured(
          ratio(talkers, pairs.length),
          () => `${talkers} 组高交谈倾向相邻关系 / ${pairs.length} 组相邻关系`,
        );
      },
    },
    {
      id: 'vision',
      label: '前排需要',
      weight: vision,
      measure: () => {
        const needs = profiled.map(({ frontSeatNeed, seat }) => {
          const need = frontSeatNeed === 'REQUIRED' ? 1 : frontSeatNeed === 'PREFER' ? 0.5 : 0;
          return { need, distance: (need * (seat.row - first)) / span };
        });
        const distance = sum(needs.map((one) => one.distance));
        return measured(
          ratio(distance, sum(needs.map(({ need }) => need))),
          () => `${percent(distance)}% 加权前排距离`,
        );
      },
    },
    {
      id: 'height',
      label: '身高遮挡',
      weight: height,
      measure: () => {
        const distances = profiled.flatMap(({ heightCm, seat }) => {
          const row = targetRowForHeight(heightCm, input.layout);
          return row === null ? [] : [Math.abs(seat.row - row) / span];
        });
        return measured(mean(distances), () => `${distances.length} 名有身高画像学生的平均行距`);
      },
    },
  ];
}

function rosterLines(input: SeatingSolverInput, seated: readonly Seated[], pairs: readonly [Seated, Seated][]): Line[] {
  const { genderBalance, gradePlacement } = input.request.strategyWeights;
  const studentOf = ({ studentId }: Seated) => studentsById(input).get(studentId);
  return [
    {
      id: 'gender',
      label: '性别平衡',
      weight: genderBalance,
      measure: () => {
        const known = pairs.map((pair) => pair.map((one) => studentOf(one)?.gender)).filter(([a, b]) => a && b);
        const alike = known.filter(([a, b]) => a === b).length;
        const groups = genderComposition(input, seated);
        const parts = [
          ...(known.length > 0 ? [alike / known.length] : []),
          ...(groups.comparableGroupCount > 0 ? [groups.penalty] : []),
        ];
        return measured(mean(parts), () => {
          const inGroups =
            groups.comparableGroupCount === 0
              ? '无至少 2 名已知性别学生的物理小组'
              : `${groups.comparableGroupCount} 个物理小组；同组顺序同性别连续 ${groups.sameGenderTransitions}/${groups.genderTransitions} 段；男女比例失衡 ${percent(groups.compositionPenalty)}%`;
          return `${alike} 组同性别相邻 / ${known.length} 组有性别数据的相邻关系；${inGroups}`;
        });
      },
    },
    {
      id: 'grade-placement',
      label: '成绩梯度',
      weight: gradePlacement,
      measure: () => {
        const misfits = seated.flatMap((one) => {
          const level = gradeLevel(studentOf(one)?.academicGroup);
          const outside = seatPeripherality(one.seat, input.layout);
          return level === NO_GRADE_LEVEL ? [] : [level === 0 ? outside : 1 - outside];
        });
        return measured(mean(misfits), () => `${misfits.length} 名 A/B/C 分组学生的位置匹配度`);
      },
    },
  ];
}

/** Against the plan before. Who is locked can't help sitting there again. */
function previousPlanLines(
  input: SeatingSolverInput,
  seated: readonly Seated[],
  pairs: readonly [Seated, Seated][],
): Line[] {
  const { previousSeat, previousNeighbor, previousGroup } = input.request.strategyWeights;
  const previousSeats = previousSeatByStudent(input);
  const returning = seated.flatMap(({ studentId, seat, locked }) => {
    const before = previousSeats.get(studentId);
    return before && !locked ? [{ seat, before }] : [];
  });
  return [
    {
      id: 'previous-seat',
      label: '连续同座',
      weight: previousSeat,
      measure: () => {
        const same = returning.filter(({ seat, before }) => seat.seatId === before.seatId).length;
        return measured(ratio(same, returning.length), () => `${same} / ${returning.length} 名学生保持上一座位`);
      },
    },
    {
      id: 'previous-neighbor',
      label: '连续同桌',
      weight: previousNeighbor,
      measure: () => {
        const mates = previousDeskMates(previousSeats);
        const same = pairs.filter(
          ([a, b]) => !a.locked && !b.locked && mates.get(a.studentId)?.has(b.studentId),
        ).length;
        const before = sum([...mates.values()].map(({ size }) => size)) / 2;
        return measured(ratio(same, before), () => `${same} / ${before} 组同桌关系延续`);
      },
    },
    {
      id: 'previous-group',
      label: '连续同组',
      weight: previousGroup,
      measure: () => {
        const grouped = returning.filter(({ seat, before }) => seat.groupId && before.groupId);
        const same = grouped.filter(({ seat, before }) => seat.groupId === before.groupId).length;
        return measured(ratio(same, grouped.length), () => `${same} / ${grouped.length} 名学生留在上一物理小组`);
      },
    },
  ];
}

/** Against all the plans that are kept. */
function historyLines(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  seated: readonly Seated[],
  pairs: readonly [Seated, Seated][],
): Line[] {
  const { layout, previousHistory = [] } = input;
  const { previousSeat, previousNeighbor, previousGroup } = input.request.strategyWeights;
  if (previousHistory.length === 0) return [];

  const exposures = exposuresOf(input);
  const rounds = () => Math.max(0, ...[...exposures.values()].map(({ roundsObserved }) => roundsObserved));
  const partners = new Map<string, string[]>();
  for (const [a, b] of pairs) {
    partners.set(a.studentId, [...(partners.get(a.studentId) ?? []), b.studentId]);
    partners.set(b.studentId, [...(partners.get(b.studentId) ?? []), a.studentId]);
  }
  const weights = { repeatedSeat: 1, repeatedDeskMate: 1, frontBackExposure: 1, edgeExposure: 1 };
  const needed = previousSeat !== 0 || previousNeighbor !== 0 || previousGroup !== 0;
  const costs = (needed ? seated : []).map(({ studentId, seat }) =>
    exposureCost(studentId, seat, layout, exposures, { partnerIds: partners.get(studentId), weights }),
  );
  return [
    {
      id: 'recent-desk-mate-cooldown',
      label: '最近两轮同桌冷却',
      weight: previousNeighbor,
      measure: () => {
        const cooldown = recentDeskMateCooldown(assignments, layout, previousHistory);
        return measured(cooldown.totalPenalty / Math.max(1, pairs.length), () => {
          const repeated = cooldown.repeatedPairs.map(
            ({ studentIds, repeatedRoundsAgo }) => `${studentIds.join('、')}（第 ${repeatedRoundsAgo.join('、')} 轮）`,
          );
          const count = `最近 ${cooldown.snapshotsConsidered} 次已保存排布中有 ${cooldown.repeatedPairCount} 组同桌关系重复`;
          return [count, ...repeated].join('；');
        });
      },
    },
    {
      id: 'history-repeat-seat',
      label: '多轮重复座位',
      weight: previousSeat,
      measure: () =>
        measured(
          mean(costs.map(({ repeatedSeat }) => repeatedSeat)),
          () => `${rounds()} 份已保存快照中重复占用相同座位的平均比例`,
        ),
    },
    {
      id: 'history-repeat-desk-mate',
      label: '多轮重复同桌',
      weight: previousNeighbor,
      measure: () =>
        measured(
          mean(costs.map(({ repeatedDeskMate }) => repeatedDeskMate)),
          () => `${rounds()} 份已保存快照中重复同桌的平均比例`,
        ),
    },
    {
      id: 'history-position-exposure',
      label: '长期位置均衡',
      weight: previousGroup,
      measure: () =>
        measured(
          mean(costs.map(({ frontBackExposure, edgeExposure }) => (frontBackExposure + edgeExposure) / 2)),
          () => `${rounds()} 份已保存快照中的前后排与边缘位置暴露比例`,
        ),
    },
  ];
}

/** How evenly the levels are spread over the groups of desks. */
function groupBalance(input: SeatingSolverInput, seated: readonly Seated[]): Measured {
  const groupIds = [...new Set(seated.map(({ seat }) => seat.groupId).filter((id) => id !== null))];
  if (groupIds.length < 2) return measured(0, () => '当前布局只有一个可识别物理小组');
  const deviations = [0, 1, 2].flatMap((level) => {
    const alike = seated.filter(
      ({ studentId }) => gradeLevel(studentsById(input).get(studentId)?.academicGroup) === level,
    );
    if (alike.length < 2) return [];
    const even = alike.length / groupIds.length;
    const off = groupIds.map((id) => Math.abs(alike.filter(({ seat }) => seat.groupId === id).length - even));
    return [sum(off) / (2 * alike.length)];
  });
  return measured(mean(deviations), () => `按 A/B/C 分组计算 ${groupIds.length} 个物理小组的分布偏差`);
}

function measureAll(input: SeatingSolverInput, assignments: readonly SeatAssignment[]) {
  const seated = seatedOf(input, assignments);
  const pairs = seated.flatMap((one, index) =>
    seated
      .slice(index + 1)
      .filter((other) => areDeskMates(one.seat, other.seat))
      .map((other): [Seated, Seated] => [one, other]),
  );
  const lines: Line[] = [
    ...profileLines(input, seated, pairs),
    ...rosterLines(input, seated, pairs),
    ...previousPlanLines(input, seated, pairs),
    ...historyLines(input, assignments, seated, pairs),
    {
      id: 'group-balance',
      label: '小组分散',
      weight: input.request.strategyWeights.groupBalance,
      measure: () => groupBalance(input, seated),
    },
    ...softRuleLines(input, assignments),
  ];
  return lines
    .filter(({ weight }) => weight !== 0)
    .map(({ measure, ...line }) => {
      const { penalty, detail } = measure();
      return { ...line, detail, penalty: Number.isFinite(penalty) ? Math.min(Math.max(penalty, 0), 1) : 0 };
    });
}

function scoreOf(items: readonly { weight: number; penalty: number }[]): number {
  const whole = sum(items.map(({ weight }) => Math.abs(weight)));
  const lost = sum(items.map(({ weight, penalty }) => Math.abs(weight) * (weight < 0 ? 1 - penalty : penalty)));
  return whole === 0 ? 100 : Math.min(Math.max(100 - (lost / whole) * 100, 0), 100);
}

/** Before it is rounded: one exchange of two students is worth a fraction of a point. */
export const exactScore = (input: SeatingSolverInput, assignments: readonly SeatAssignment[]): number =>
  scoreOf(measureAll(input, assignments));

export function scoreAssignment(input: SeatingSolverInput, assignments: readonly SeatAssignment[]) {
  const items = measureAll(input, assignments);
  const rules = items.filter(({ ruleId }) => ruleId !== undefined);
  return {
    score: Math.round(scoreOf(items)),
    scoreBreakdown: items.map(
      ({ id, label, weight, penalty, detail }): ScoreItem => ({ id, label, weight, penalty, detail: detail() }),
    ),
    softViolations: rules
      .filter(({ penalty }) => penalty !== 0)
      .map(
        ({ ruleId = '' }): SoftViolation => ({
          constraintId: ruleId,
          reason: `软约束未满足：${ruleId}，已计入方案评分。`,
        }),
      ),
    satisfiedSoftConstraints: rules.filter(({ penalty }) => penalty === 0).map(({ ruleId = '' }) => ruleId),
  };
}
