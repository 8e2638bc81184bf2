import { groupRotationPenalty } from './group-rotation.ts';
import { ruleCheck } from './hard-rules.ts';
import {
  keptWith,
  placementOf,
  previousSeatByStudent,
  profileByStudent,
  seatsById,
  seatsInOrder,
  selectedMembers,
} from './input-lookups.ts';
import {
  activeRows,
  genderMix,
  gradeLevel,
  NO_GRADE_LEVEL,
  previousDeskMates,
  targetRowForHeight,
} from './seat-costs.ts';
import { areDeskMates, seatPeripherality } from './seat-geometry.ts';
import { exposureCost, recentDeskMateCooldown, recentDeskMates, seatHistoryExposure } from './seat-history.ts';
import {
  MOST_HISTORY_ENTRIES,
  type ScoreItem,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingProfileFeatures,
  type SeatingSolverInput,
  type SeatingStudent,
  type SeatLayout,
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

/** What stays the same about a student while plans are compared. Plans are scored by the hundred. */
interface Known {
  id: string;
  gender: SeatingStudent['gender'];
  level: number;
  profile?: SeatingProfileFeatures;
  /** Where the height belongs. */
  row: number | null;
  /** The seat before. */
  before?: SeatNode;
  /** Who shared the desk before. */
  mates: ReadonlySet<string>;
  /** And in the last plans that are kept. */
  recentMates: ReadonlySet<string>;
}

interface Seated {
  student: Known;
  seat: SeatNode;
  locked: boolean;
}

/** An arrangement, row by row, and who shares a desk in it. */
interface Arrangement {
  seated: readonly Seated[];
  pairs: readonly (readonly [Seated, Seated])[];
}

const sum = (values: readonly number[]) => {
  let total = 0;
  for (const value of values) total += value;
  return total;
};
const ratio = (part: number, whole: number) => (whole > 0 ? part / whole : 0);
const mean = (values: readonly number[]) => ratio(sum(values), values.length);
const percent = (part: number) => Math.round(part * 100);
const measured = (penalty: number, detail: () => string): Measured => ({ penalty, detail });

const NOBODY: ReadonlySet<string> = new Set();

const knownStudents = keptWith((input: SeatingSolverInput): ReadonlyMap<string, Known> => {
  const previousSeats = previousSeatByStudent(input);
  const recent = recentDeskMates(input.previousHistory ?? []);
  return new Map(
    input.students.map(({ id, gender, academicGroup }) => {
      const profile = profileByStudent(input).get(id);
      const known: Known = {
        id,
        gender,
        level: gradeLevel(academicGroup),
        profile,
        row: targetRowForHeight(profile?.heightCm, input.layout),
        before: previousSeats.get(id),
        mates: previousDeskMates(previousSeats).get(id) ?? NOBODY,
        recentMates: recent.get(id) ?? NOBODY,
      };
      return [id, known];
    }),
  );
});

/** For each seat those that share its desk and come later. */
const deskMatesAfter = keptWith((layout: SeatLayout) => {
  const seats = seatsInOrder(layout);
  return new Map(
    seats.map((seat, index) => [seat, seats.slice(index + 1).filter((other) => areDeskMates(seat, other))]),
  );
});

function arrangementOf(input: SeatingSolverInput, assignments: readonly SeatAssignment[]): Arrangement {
  const { layout } = input;
  const bySeat = new Map<SeatNode, Seated>();
  for (const { studentId, seatId, locked } of assignments) {
    const seat = seatsById(layout).get(seatId);
    const student = knownStudents(input).get(studentId);
    if (seat && student) bySeat.set(seat, { student, seat, locked });
  }
  const seated = seatsInOrder(layout).flatMap((seat) => bySeat.get(seat) ?? []);
  const pairs: [Seated, Seated][] = [];
  for (const one of seated) {
    for (const beside of deskMatesAfter(layout).get(one.seat) ?? []) {
      const other = bySeat.get(beside);
      if (other) pairs.push([one, other]);
    }
  }
  return { seated, pairs };
}

/** Boys and girls within the groups of desks, as far as a group has two of whom it is known. */
export const groupGenderComposition = (input: SeatingSolverInput, assignments: readonly SeatAssignment[]) =>
  genderComposition(arrangementOf(input, assignments));

function genderComposition({ seated }: Arrangement) {
  const groups = new Map<string, ('M' | 'F')[]>();
  for (const { student, seat } of seated) {
    if (!student.gender || !seat.groupId) continue;
    const group = groups.get(seat.groupId);
    if (group) group.push(student.gender);
    else groups.set(seat.groupId, [student.gender]);
  }
  const mixes = [...groups.values()].filter(({ length }) => length > 1).map(genderMix);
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
  const rules = softRulesOf(input);
  if (rules.length === 0) return [];
  const placement = placementOf(assignments, input.layout);
  return rules.map(({ rule, check }) => {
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

function profileLines(input: SeatingSolverInput, { seated, pairs }: Arrangement): Line[] {
  const { talking, vision, height } = input.request.strategyWeights;
  if (!seated.some(({ student }) => student.profile)) return [];
  const { first, last } = activeRows(input.layout);
  const span = Math.max(1, last - first);
  return [
    {
      id: 'talking',
      label: '话痨隔离',
      weight: talking,
      measure: () => {
        const isTalker = ({ student }: Seated) => student.profile?.talkingTendency === 'HIGH';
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
        let [needs, distance] = [0, 0];
        for (const { student, seat } of seated) {
          const need = { REQUIRED: 1, PREFER: 0.5, NONE: 0 }[student.profile?.frontSeatNeed ?? 'NONE'];
          needs += need;
          distance += (need * (seat.row - first)) / span;
        }
        return measured(ratio(distance, needs), () => `${percent(distance)}% 加权前排距离`);
      },
    },
    {
      id: 'height',
      label: '身高遮挡',
      weight: height,
      measure: () => {
        const measuredRows = seated.filter(({ student }) => student.row !== null);
        const distance = sum(measuredRows.map(({ student, seat }) => Math.abs(seat.row - (student.row ?? 0)) / span));
        return measured(
          ratio(distance, measuredRows.length),
          () => `${measuredRows.length} 名有身高画像学生的平均行距`,
        );
      },
    },
  ];
}

function rosterLines(input: SeatingSolverInput, arrangement: Arrangement): Line[] {
  const { genderBalance, gradePlacement } = input.request.strategyWeights;
  const { seated, pairs } = arrangement;
  return [
    {
      id: 'gender',
      label: '性别平衡',
      weight: genderBalance,
      measure: () => {
        const known = pairs.filter(([a, b]) => a.student.gender && b.student.gender);
        const alike = known.filter(([a, b]) => a.student.gender === b.student.gender).length;
        const groups = genderComposition(arrangement);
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
        const ranked = seated.filter(({ student }) => student.level !== NO_GRADE_LEVEL);
        const misfits = ranked.map(({ student, seat }) => {
          const outside = seatPeripherality(seat, input.layout);
          return student.level === 0 ? outside : 1 - outside;
        });
        return measured(mean(misfits), () => `${misfits.length} 名 A/B/C 分组学生的位置匹配度`);
      },
    },
  ];
}

/** Against the plan before. Who is locked can't help sitting there again. */
function previousPlanLines(input: SeatingSolverInput, { seated, pairs }: Arrangement): Line[] {
  const { previousSeat, previousNeighbor, previousGroup } = input.request.strategyWeights;
  const returning = seated.filter(({ student, locked }) => student.before && !locked);
  return [
    {
      id: 'previous-seat',
      label: '连续同座',
      weight: previousSeat,
      measure: () => {
        const same = returning.filter(({ student, seat }) => student.before === seat).length;
        return measured(ratio(same, returning.length), () => `${same} / ${returning.length} 名学生保持上一座位`);
      },
    },
    {
      id: 'previous-neighbor',
      label: '连续同桌',
      weight: previousNeighbor,
      measure: () => {
        const same = pairs.filter(([a, b]) => !a.locked && !b.locked && a.student.mates.has(b.student.id)).length;
        let before = 0;
        for (const { size } of previousDeskMates(previousSeatByStudent(input)).values()) before += size / 2;
        return measured(ratio(same, before), () => `${same} / ${before} 组同桌关系延续`);
      },
    },
    {
      id: 'previous-group',
      label: '连续同组',
      weight: previousGroup,
      measure: () => {
        const grouped = returning.filter(({ student, seat }) => student.before?.groupId && seat.groupId);
        const same = grouped.filter(({ student, seat }) => student.before?.groupId === seat.groupId).length;
        return measured(ratio(same, grouped.length), () => `${same} / ${grouped.length} 名学生留在上一物理小组`);
      },
    },
  ];
}

const EXPOSURE_WEIGHTS = { repeatedSeat: 1, repeatedDeskMate: 1, frontBackExposure: 1, edgeExposure: 1 };

/** What the kept plans say about a student on a seat beside others. From one plan to the next few of them change. */
const exposureIn = keptWith((input: SeatingSolverInput) => {
  const { layout, request, previousHistory = [] } = input;
  const exposures = seatHistoryExposure(previousHistory, {
    studentIds: request.studentIds,
    maxSnapshots: MOST_HISTORY_ENTRIES,
  });
  const known = new Map<string, ReturnType<typeof exposureCost>>();
  return {
    rounds: Math.max(0, ...[...exposures.values()].map(({ roundsObserved }) => roundsObserved)),
    costOf({ student, seat }: Seated, partnerIds: readonly string[]) {
      const key = `${student.id}\n${seat.seatId}\n${partnerIds.join('\n')}`;
      const cost =
        known.get(key) ?? exposureCost(student.id, seat, layout, exposures, { partnerIds, weights: EXPOSURE_WEIGHTS });
      known.set(key, cost);
      return cost;
    },
  };
});

/** Against all the plans that are kept. */
function historyLines(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  { seated, pairs }: Arrangement,
): Line[] {
  const { layout, previousHistory = [] } = input;
  const { previousSeat, previousNeighbor, previousGroup } = input.request.strategyWeights;
  if (previousHistory.length === 0 || (previousSeat === 0 && previousNeighbor === 0 && previousGroup === 0)) return [];

  const partners = new Map<Seated, string[]>(seated.map((one) => [one, []]));
  for (const [a, b] of pairs) {
    partners.get(a)?.push(b.student.id);
    partners.get(b)?.push(a.student.id);
  }
  const { rounds, costOf } = exposureIn(input);
  const costs = seated.map((one) => costOf(one, partners.get(one) ?? []));
  return [
    {
      id: 'recent-desk-mate-cooldown',
      label: '最近两轮同桌冷却',
      weight: previousNeighbor,
      measure: () => {
        const repeated = pairs.filter(([a, b]) => a.student.recentMates.has(b.student.id)).length;
        return measured(ratio(repeated, pairs.length), () => {
          const cooldown = recentDeskMateCooldown(assignments, layout, previousHistory);
          const again = cooldown.repeatedPairs.map(
            ({ studentIds, repeatedRoundsAgo }) => `${studentIds.join('、')}（第 ${repeatedRoundsAgo.join('、')} 轮）`,
          );
          const count = `最近 ${cooldown.snapshotsConsidered} 次已保存排布中有 ${repeated} 组同桌关系重复`;
          return [count, ...again].join('；');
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
          () => `${rounds} 份已保存快照中重复占用相同座位的平均比例`,
        ),
    },
    {
      id: 'history-repeat-desk-mate',
      label: '多轮重复同桌',
      weight: previousNeighbor,
      measure: () =>
        measured(
          mean(costs.map(({ repeatedDeskMate }) => repeatedDeskMate)),
          () => `${rounds} 份已保存快照中重复同桌的平均比例`,
        ),
    },
    {
      id: 'history-position-exposure',
      label: '长期位置均衡',
      weight: previousGroup,
      measure: () =>
        measured(
          mean(costs.map(({ frontBackExposure, edgeExposure }) => (frontBackExposure + edgeExposure) / 2)),
          () => `${rounds} 份已保存快照中的前后排与边缘位置暴露比例`,
        ),
    },
  ];
}

/** How evenly the levels are spread over the groups of desks. */
function groupBalance({ seated }: Arrangement): Measured {
  const groups = new Map<string, number[]>();
  const inAll = [0, 0, 0];
  for (const { student, seat } of seated) {
    inAll[student.level] = (inAll[student.level] ?? 0) + 1;
    if (!seat.groupId) continue;
    const inGroup = groups.get(seat.groupId) ?? [0, 0, 0];
    inGroup[student.level] = (inGroup[student.level] ?? 0) + 1;
    groups.set(seat.groupId, inGroup);
  }
  if (groups.size < 2) return measured(0, () => '当前布局只有一个可识别物理小组');
  const deviations = inAll.slice(0, NO_GRADE_LEVEL).flatMap((alike, level) => {
    if (alike < 2) return [];
    const off = [...groups.values()].map((inGroup) => Math.abs((inGroup[level] ?? 0) - alike / groups.size));
    return [sum(off) / (2 * alike)];
  });
  return measured(mean(deviations), () => `按 A/B/C 分组计算 ${groups.size} 个物理小组的分布偏差`);
}

function measureAll(input: SeatingSolverInput, assignments: readonly SeatAssignment[]) {
  const arrangement = arrangementOf(input, assignments);
  const lines: Line[] = [
    ...profileLines(input, arrangement),
    ...rosterLines(input, arrangement),
    ...previousPlanLines(input, arrangement),
    ...historyLines(input, assignments, arrangement),
    {
      id: 'group-balance',
      label: '小组分散',
      weight: input.request.strategyWeights.groupBalance,
      measure: () => groupBalance(arrangement),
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
