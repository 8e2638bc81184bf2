/*
 * Turns a solver input into the weighted lines by which a seating arrangement is judged. What
 * depends on the input alone, such as the row span, earlier desk mates or history exposure, is
 * worked out when the lines are built; `measure` then runs for one arrangement after another and
 * gives a penalty, 0 being best. Profiles, roster, previous plan, history, group spread and soft
 * rules supply lines in that order, and those of weight 0 drop out at the end. The penalties go
 * into the score, while the texts wait in closures until a breakdown asks for them.
 */
import type { Arrangement, Seated } from './arrangement.ts';
import { groupRotationPenalty } from './group-rotation.ts';
import { ruleCheck } from './hard-rules.ts';
import { keptWith, previousSeatByStudent, selectedMembers } from './input-lookups.ts';
import { activeRows, genderMix, NO_GRADE_LEVEL, previousDeskMates } from './seat-costs.ts';
import { seatPeripherality } from './seat-geometry.ts';
import { exposureCost, recentDeskMateCooldown, seatHistoryExposure } from './seat-history.ts';
import {
  MOST_HISTORY_ENTRIES,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingSolverInput,
} from './solver-records.ts';

/**
 * The penalty is ready at once because scoring needs it for any arrangement; the text is a
 * closure, so a caller that only wants the number never pays for building it.
 */
interface Measured {
  /** From 0 to 1. */
  penalty: number;
  /** Made only for the plan that is shown. */
  detail: () => string;
}

/**
 * `measure` may run for many arrangements of one input, so it must keep nothing from one that
 * would change the result of the next.
 */
interface ScoreLine {
  id: string;
  label: string;
  /**
   * A negative weight turns the wish round: the scorer then counts 1 - penalty with the weight's
   * absolute value.
   */
  weight: number;
  /** Nothing when an arrangement has nobody to measure. */
  measure: (arrangement: Arrangement) => Measured | undefined;
  /** The preferred rule that the line is about. */
  ruleId?: string;
}

function sum(values: readonly number[]) {
  let total = 0;
  for (const value of values) total += value;
  return total;
}
/**
 * A whole of 0 gives 0 instead of NaN, so a line with nothing to compare costs nothing. `mean`
 * relies on this for an empty list.
 */
const ratio = (part: number, whole: number) => (whole > 0 ? part / whole : 0);
const mean = (values: readonly number[]) => ratio(sum(values), values.length);
const percent = (part: number) => Math.round(part * 100);

/** What profiles tell. A class without any has none of these lines. */
function profileLines({ request, layout }: SeatingSolverInput): ScoreLine[] {
  const { talking, vision, height } = request.strategyWeights;
  const { first, last } = activeRows(layout);
  // At least 1, since the distances below are divided by it and a room with one active row would
  // give 0.
  const span = Math.max(1, last - first);
  const lines: ScoreLine[] = [
    {
      id: 'talking',
      label: '话痨隔离',
      weight: talking,
      // Both of a pair must be talkers. With a, b and c talkative and the pairs a-b and c-d, one
      // pair of two counts: 0.5.
      measure: ({ pairs }) => {
        const isTalker = ({ student }: Seated) => student.profile?.talkingTendency === 'HIGH';
        const talkers = pairs.filter(([a, b]) => isTalker(a) && isTalker(b)).length;
        return {
          penalty: ratio(talkers, pairs.length),
          detail: () => `${talkers} 组高交谈倾向相邻关系 / ${pairs.length} 组相邻关系`,
        };
      },
    },
    {
      id: 'vision',
      label: '前排需要',
      weight: vision,
      measure: ({ seated }) => {
        let [needs, distance] = [0, 0];
        for (const { student, seat } of seated) {
          // No profile or an unknown need weighs 0, so such a student changes neither sum,
          // wherever the seat is.
          const need = { REQUIRED: 1, PREFER: 0.5, NONE: 0 }[student.profile?.frontSeatNeed ?? 'NONE'];
          needs += need;
          // Need times the share of the way to the last row. REQUIRED in the first row adds 0 and
          // PREFER in the last adds 0.5; over needs of 1.5 the penalty is 0.333.
          distance += (need * (seat.row - first)) / span;
        }
        return { penalty: ratio(distance, needs), detail: () => `${percent(distance)}% 加权前排距离` };
      },
    },
    {
      id: 'height',
      label: '身高遮挡',
      weight: height,
      measure: ({ seated }) => {
        // Too far forward counts as much as too far back. Students without a target row are left
        // out of the mean rather than counted as 0, which would make the plan look better.
        const distances = seated.flatMap(({ student: { row }, seat }) =>
          row === null ? [] : Math.abs(seat.row - row) / span,
        );
        return { penalty: mean(distances), detail: () => `${distances.length} 名有身高画像学生的平均行距` };
      },
    },
  ];
  // When nobody seated has a profile the measure gives undefined, not 0. A penalty of 0 would
  // still add the line's weight to the whole and so lift the score for nothing.
  return lines.map((line) => ({
    ...line,
    measure: (arrangement) =>
      arrangement.seated.some(({ student }) => student.profile) ? line.measure(arrangement) : undefined,
  }));
}

/** Boys and girls within the groups of desks, as far as a group has two of whom it is known. */
function groupGenderComposition({ seated }: Pick<Arrangement, 'seated'>) {
  // Each list keeps the order of `seated`, and the same-gender runs are read from that order.
  // Sorting or regrouping here would change the penalty.
  const groups = new Map<string, ('M' | 'F')[]>();
  for (const { student, seat } of seated) {
    if (!student.gender || !seat.groupId) continue;
    const group = groups.get(seat.groupId);
    if (group) group.push(student.gender);
    else groups.set(seat.groupId, [student.gender]);
  }
  // One known student has no neighbour in the list to compare with, so such a group would only
  // water down the mean.
  const mixes = [...groups.values()].filter(({ length }) => length > 1).map(genderMix);
  const sameGenderTransitions = sum(mixes.map(({ sameTransitions }) => sameTransitions));
  const genderTransitions = sum(mixes.map(({ transitions }) => transitions));
  // The imbalance is averaged group by group, but the transitions are pooled over all groups, so a
  // large group has more say in the second half of the penalty.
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

function rosterLines({ request, layout }: SeatingSolverInput): ScoreLine[] {
  const { genderBalance, gradePlacement } = request.strategyWeights;
  return [
    {
      id: 'gender',
      label: '性别平衡',
      weight: genderBalance,
      measure: ({ seated, pairs }) => {
        const known = pairs.filter(([a, b]) => a.student.gender && b.student.gender);
        const alike = known.filter(([a, b]) => a.student.gender === b.student.gender).length;
        const groups = groupGenderComposition({ seated });
        // A part without data is left out instead of entering as 0: half of the known pairs alike
        // and no comparable group gives 0.5, not 0.25. With neither part the mean is 0.
        const parts = [
          ...(known.length > 0 ? [alike / known.length] : []),
          ...(groups.comparableGroupCount > 0 ? [groups.penalty] : []),
        ];
        const detail = () => {
          const inGroups =
            groups.comparableGroupCount === 0
              ? '无至少 2 名已知性别学生的物理小组'
              : `${groups.comparableGroupCount} 个物理小组；同组顺序同性别连续 ${groups.sameGenderTransitions}/${groups.genderTransitions} 段；男女比例失衡 ${percent(groups.compositionPenalty)}%`;
          return `${alike} 组同性别相邻 / ${known.length} 组有性别数据的相邻关系；${inGroups}`;
        };
        return { penalty: mean(parts), detail };
      },
    },
    {
      id: 'grade-placement',
      label: '成绩梯度',
      weight: gradePlacement,
      measure: ({ seated }) => {
        // Level 0 is charged for sitting far out and the other levels for sitting far in, so the
        // two pull in opposite directions. Students without a level don't enter the mean.
        const misfits = seated.flatMap(({ student: { level }, seat }) => {
          if (level === NO_GRADE_LEVEL) return [];
          const outside = seatPeripherality(seat, layout);
          return level === 0 ? outside : 1 - outside;
        });
        return { penalty: mean(misfits), detail: () => `${misfits.length} 名 A/B/C 分组学生的位置匹配度` };
      },
    },
  ];
}

/** Against the plan before. Who is locked can't help sitting there again. */
function previousPlanLines(input: SeatingSolverInput): ScoreLine[] {
  const { previousSeat, previousNeighbor, previousGroup } = input.request.strategyWeights;
  const mates = [...previousDeskMates(input).values()];
  // Each pair stands in the sets of both mates, so the sizes add up to twice the number of pairs.
  const pairsBefore = sum(mates.map(({ size }) => size)) / 2;
  // A student whose earlier seat isn't known can't be said to have stayed, and counts neither
  // above nor below the line.
  const returning = ({ seated }: Arrangement) => seated.filter(({ student, locked }) => student.before && !locked);
  return [
    {
      id: 'previous-seat',
      label: '连续同座',
      weight: previousSeat,
      measure: (arrangement) => {
        const all = returning(arrangement);
        // Compared as objects, not by id: `before` and `seat` must come from the same layout
        // objects, and a copied seat would never match.
        const same = all.filter(({ student, seat }) => student.before === seat).length;
        return { penalty: ratio(same, all.length), detail: () => `${same} / ${all.length} 名学生保持上一座位` };
      },
    },
    {
      id: 'previous-neighbor',
      label: '连续同桌',
      weight: previousNeighbor,
      measure: ({ pairs }) => {
        // One locked student is enough to excuse the pair. The denominator stays the number of
        // pairs before, so it is the same for each arrangement of the input.
        const same = pairs.filter(([a, b]) => !a.locked && !b.locked && a.student.mates.has(b.student.id)).length;
        return { penalty: ratio(same, pairsBefore), detail: () => `${same} / ${pairsBefore} 组同桌关系延续` };
      },
    },
    {
      id: 'previous-group',
      label: '连续同组',
      weight: previousGroup,
      measure: (arrangement) => {
        // Both seats need a group; otherwise two missing ids would be equal and count as staying.
        const all = returning(arrangement).filter(({ student, seat }) => student.before?.groupId && seat.groupId);
        const same = all.filter(({ student, seat }) => student.before?.groupId === seat.groupId).length;
        return { penalty: ratio(same, all.length), detail: () => `${same} / ${all.length} 名学生留在上一物理小组` };
      },
    },
  ];
}

const EXPOSURE_WEIGHTS = { repeatedSeat: 1, repeatedDeskMate: 1, frontBackExposure: 1, edgeExposure: 1 };
type ExposureCost = ReturnType<typeof exposureCost>;

/** Against all the plans that are kept. */
function historyLines({ request, layout, previousHistory = [] }: SeatingSolverInput): ScoreLine[] {
  // The history lines borrow the weights of the previous-plan lines. Setting `previousNeighbor` to
  // 0 thus removes the cooldown and the repeated desk mates here as well as the line above.
  const { previousSeat, previousNeighbor, previousGroup } = request.strategyWeights;
  if (previousHistory.length === 0) return [];
  const exposures = seatHistoryExposure(previousHistory, {
    studentIds: request.studentIds,
    maxSnapshots: MOST_HISTORY_ENTRIES,
  });
  // The highest count of any student, as not everyone need have been there in each round. The
  // leading 0 keeps an empty class from giving -Infinity.
  const rounds = Math.max(0, ...[...exposures.values()].map(({ roundsObserved }) => roundsObserved));

  // From one arrangement to the next few students have another seat or desk mate.
  const known = new Map<string, ExposureCost>();
  function costOf({ student, seat }: Seated, partnerIds: readonly string[]): ExposureCost {
    // Student, seat and partners are all that differs between arrangements; layout and exposures
    // are fixed for the input, so they needn't be in the key. Partners in another order merely
    // make a second entry.
    const key = `${student.id}\n${seat.seatId}\n${partnerIds.join('\n')}`;
    const cost =
      known.get(key) ?? exposureCost(student.id, seat, layout, exposures, { partnerIds, weights: EXPOSURE_WEIGHTS });
    known.set(key, cost);
    return cost;
  }
  const costsIn = keptWith(({ seated, pairs }: Arrangement) => {
    // Keyed by the `Seated` objects themselves, so `pairs` must refer to the same objects as
    // `seated`. Everyone starts with an empty list, which is what a student without a desk mate
    // keeps.
    const partners = new Map<Seated, string[]>(seated.map((one) => [one, []]));
    for (const [a, b] of pairs) {
      partners.get(a)?.push(b.student.id);
      partners.get(b)?.push(a.student.id);
    }
    return seated.map((one) => costOf(one, partners.get(one) ?? []));
  });
  const exposureLine = (
    id: string,
    label: string,
    weight: number,
    about: string,
    part: (cost: ExposureCost) => number,
  ): ScoreLine => ({
    id,
    label,
    weight,
    // The three exposure lines read the same costs and differ only in the part they average, so a
    // new one needs no more than another `part`.
    measure: (arrangement) => ({
      penalty: mean(costsIn(arrangement).map(part)),
      detail: () => `${rounds} 份已保存快照中${about}`,
    }),
  });

  return [
    {
      id: 'recent-desk-mate-cooldown',
      label: '最近两轮同桌冷却',
      weight: previousNeighbor,
      measure: ({ assignments, pairs }) => {
        // Unlike the line for the previous plan, this spares no locked students and divides by the
        // pairs of now. The full cooldown report is made only inside `detail`, to name the rounds.
        const repeated = pairs.filter(([a, b]) => a.student.recentMates.has(b.student.id)).length;
        const detail = () => {
          const { repeatedPairs, snapshotsConsidered } = recentDeskMateCooldown(assignments, layout, previousHistory);
          const again = repeatedPairs.map(
            ({ studentIds, repeatedRoundsAgo }) => `${studentIds.join('、')}（第 ${repeatedRoundsAgo.join('、')} 轮）`,
          );
          return [`最近 ${snapshotsConsidered} 次已保存排布中有 ${repeated} 组同桌关系重复`, ...again].join('；');
        };
        return { penalty: ratio(repeated, pairs.length), detail };
      },
    },
    exposureLine(
      'history-repeat-seat',
      '多轮重复座位',
      previousSeat,
      '重复占用相同座位的平均比例',
      ({ repeatedSeat }) => repeatedSeat,
    ),
    exposureLine(
      'history-repeat-desk-mate',
      '多轮重复同桌',
      previousNeighbor,
      '重复同桌的平均比例',
      ({ repeatedDeskMate }) => repeatedDeskMate,
    ),
    exposureLine(
      'history-position-exposure',
      '长期位置均衡',
      previousGroup,
      '的前后排与边缘位置暴露比例',
      ({ frontBackExposure, edgeExposure }) => (frontBackExposure + edgeExposure) / 2,
    ),
  ];
}

/** How evenly the levels are spread over the groups of desks. */
const groupBalanceLine = ({ request }: SeatingSolverInput): ScoreLine => ({
  id: 'group-balance',
  label: '小组分散',
  weight: request.strategyWeights.groupBalance,
  measure: ({ seated }) => {
    const groups = new Map<string, number[]>();
    const inAll = [0, 0, 0];
    for (const { student, seat } of seated) {
      // Counted before the group is checked, so someone at a desk without a group belongs to the
      // class total but to no group's share.
      inAll[student.level] = (inAll[student.level] ?? 0) + 1;
      if (!seat.groupId) continue;
      const inGroup = groups.get(seat.groupId) ?? [0, 0, 0];
      inGroup[student.level] = (inGroup[student.level] ?? 0) + 1;
      groups.set(seat.groupId, inGroup);
    }
    // Fewer than two groups with somebody seated leave nothing to spread over. The line still
    // counts, with penalty 0.
    if (groups.size < 2) return { penalty: 0, detail: () => '当前布局只有一个可识别物理小组' };
    const deviations = inAll.slice(0, NO_GRADE_LEVEL).flatMap((alike, level) => {
      // A single student of a level can't be spread, and would be charged wherever the seat is.
      if (alike < 2) return [];
      // The even share may be a fraction. Two students of a level, both in one of two groups, are
      // off by |2 - 1| + |0 - 1| = 2, and 2 / (2 * 2) gives 0.5.
      const off = [...groups.values()].map((inGroup) => Math.abs((inGroup[level] ?? 0) - alike / groups.size));
      return sum(off) / (2 * alike);
    });
    return { penalty: mean(deviations), detail: () => `按 A/B/C 分组计算 ${groups.size} 个物理小组的分布偏差` };
  },
});

/** How many leave their seat under a rule of least change. */
function minimizeChangesMeasure(
  rule: SeatingConstraint,
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
) {
  const members = new Set(selectedMembers(input, rule));
  const previous = previousSeatByStudent(input);
  // Locked students and those without an earlier seat can't show a choice to move. If nobody is
  // left the penalty is 0 and the rule counts as met.
  const comparable = assignments.filter(
    ({ studentId, locked }) => !locked && members.has(studentId) && previous.has(studentId),
  );
  const moved = comparable.filter(({ studentId, seatId }) => previous.get(studentId)?.seatId !== seatId).length;
  return { moved, comparable: comparable.length, penalty: ratio(moved, comparable.length) };
}

const MET: Measured = { penalty: 0, detail: () => '已满足' };
const UNMET: Measured = { penalty: 1, detail: () => '当前方案未满足' };

/**
 * Least change and group rotation are graded by how many students miss them; any other rule is
 * either met or not, 0 or 1.
 */
function measureOfRule(input: SeatingSolverInput, rule: SeatingConstraint): ScoreLine['measure'] {
  if (rule.type === 'minimize_changes') {
    return ({ assignments }) => {
      const { moved, comparable, penalty } = minimizeChangesMeasure(rule, input, assignments);
      return { penalty, detail: () => `${moved} / ${comparable} 名可比较学生更换了座位` };
    };
  }
  if (rule.type === 'group_rotation') {
    return ({ assignments }) => {
      const { moved, comparable, penalty, ...groups } = groupRotationPenalty(rule, input, assignments);
      const detail = () =>
        groups.sourceGroupId
          ? `${moved} / ${comparable} 名组员未按座序从 ${groups.sourceGroupId} 整组轮到 ${groups.targetGroupId}`
          : `无法根据当前已保存方案创建整组轮换（${comparable} 名组员）`;
      return { penalty, detail };
    };
  }
  // Made once for the rule and then asked for each placement. A truthy answer means that the rule
  // is broken.
  const check = ruleCheck(input, rule);
  return ({ placement }) => (check(placement, true) ? UNMET : MET);
}

const RULE_NAMES: Partial<Record<SeatingConstraint['type'], string>> = {
  group_rotation: '学习小组整组轮换',
  minimize_changes: '最少变更',
  fixed_seat: '学生座位锚点',
};

/**
 * Hard and disabled rules give no line. A weight of 0 or less becomes 1, so a wish can neither be
 * dropped by the weight filter nor be turned into its opposite.
 */
const softRuleLines = (input: SeatingSolverInput): ScoreLine[] =>
  input.request.constraints
    .filter(({ enabled, strength }) => enabled && strength === 'soft')
    .map((rule) => ({
      id: `soft-${rule.id}`,
      label: `软约束 · ${RULE_NAMES[rule.type] ?? rule.id}`,
      weight: rule.weight > 0 ? rule.weight : 1,
      measure: measureOfRule(input, rule),
      ruleId: rule.id,
    }));

/** What counts for an input, in the order shown. */
export const scoreLinesOf = keptWith((input: SeatingSolverInput): ScoreLine[] =>
  [
    ...profileLines(input),
    ...rosterLines(input),
    ...previousPlanLines(input),
    ...historyLines(input),
    groupBalanceLine(input),
    ...softRuleLines(input),
  ].filter(({ weight }) => weight !== 0),
);
