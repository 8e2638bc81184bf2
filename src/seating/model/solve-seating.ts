/*
 * Takes a checked input through a preflight of its hard rules, a greedy start, a mending step and
 * a search, then refines the plan that was found. The mended arrangement only tells the search
 * which seats to try first; the plan itself comes from the search. One seeded random source is
 * shared by the seat ranking, the room and the later passes, so the order of these calls is part
 * of the result for a seed. Failures are returned as results with conflicts, except that a
 * finished plan which breaks a hard rule throws.
 */
import { budgetSpent, noArrangement } from './conflicts.ts';
import { closeRanks, placeEmptySeats } from './empty-seats.ts';
import { greedyStart, type OpenRoom } from './greedy-start.ts';
import { collectHardConflicts, preflightHardRules } from './hard-rules.ts';
import { type Placement, placementOf, seatsById, selectedMembers } from './input-lookups.ts';
import { type BrokenRule, mendArrangement } from './mend-arrangement.ts';
import { mayMove } from './rule-index.ts';
import { exactScore, scoreAssignment } from './score.ts';
import { searchArrangement } from './search.ts';
import { compareSeatsByGrid } from './seat-geometry.ts';
import { isFunctionalRoomLayout } from './seat-grid.ts';
import { createSeededRandom, type RandomSource, seededShuffle } from './seeded-random.ts';
import {
  enabledHardConstraints,
  finalizeSeatingResult,
  hardFixedDeskMateConstraints,
  parseSeatingSolverInput,
  type SeatAssignment,
  type SeatingConflict,
  type SeatingResult,
  type SeatingSolverInput,
} from './solver-records.ts';
import { SYSTEM_SEATING_CONSTRAINTS } from './strategy-tables.ts';

// No clock and no chance but the seed: the same input gives the same plan on every machine. Work ends by counting.

/** A rise by less is rounding noise. */
const LEAST_GAIN = 1e-9;

/**
 * Keeps the first of equal values and their order; objects count as equal only when they are the
 * same record.
 */
const unique = <Value>(values: readonly Value[]) => [...new Set(values)];

/** Which system rule a conflict speaks of, besides the rule it names. */
const SYSTEM_RULE_OF: Partial<Record<SeatingConflict['code'], string>> = {
  capacity: 'hard-capacity',
  'fixed-seat-unavailable': 'hard-seat-availability',
  'fixed-seat-conflict': 'hard-one-student-one-seat',
  'fixed-student-conflict': 'hard-one-student-one-seat',
};

/**
 * A rule counts as satisfied when no conflict speaks of it, by `ruleId` or by its code. A
 * `capacity` conflict thus strikes out its own rule and `hard-capacity`. With no conflicts, each
 * rule listed is reported.
 */
function satisfiedRules(input: SeatingSolverInput, conflicts: readonly SeatingConflict[]): string[] {
  // A code missing from the table puts undefined into the set, which matches no rule id.
  const broken = new Set(conflicts.flatMap(({ ruleId, code }) => [ruleId, SYSTEM_RULE_OF[code]]));
  const rules = [...SYSTEM_SEATING_CONSTRAINTS, ...enabledHardConstraints(input)];
  return unique(rules.map(({ id }) => id)).filter((id) => !broken.has(id));
}

/** Without a plan, and why. */
function noPlan(
  input: SeatingSolverInput,
  status: 'infeasible' | 'budget-exhausted',
  explanation: string,
  conflicts: SeatingConflict[],
  notes: readonly string[] = [],
): SeatingResult {
  // Reasons stay one for each conflict, while equal suggestions are merged.
  return finalizeSeatingResult(input, {
    status,
    assignments: [],
    satisfiedConstraints: satisfiedRules(input, conflicts),
    softViolations: [],
    explanations: [explanation, ...conflicts.map(({ reason }) => reason), ...notes],
    conflicts,
    suggestions: unique(conflicts.map(({ suggestion }) => suggestion)),
  });
}

/**
 * Seven texts give five lines and a closing one that counts the other 2.
 */
const MOST_UNMET = 5;
/**
 * With eight members, six are listed and the text ends with 8, the whole number and not the
 * remainder.
 */
const MOST_NAMES = 6;

/** Which rules seem to stand in the way, when nothing is proved. */
function wordsForUnmet(input: SeatingSolverInput, unmet: readonly BrokenRule[]): string[] {
  // A reason that already mentions a member, or a rule without members, keeps its text. Otherwise
  // the final full stop is moved behind the list of members.
  const inWords = ({ rule, conflict: { reason } }: BrokenRule) => {
    const members = selectedMembers(input, rule);
    if (members.length === 0 || members.some((id) => reason.includes(id))) return reason;
    const names = members.slice(0, MOST_NAMES).join('、');
    return `${reason.replace(/。$/, '')}：${names}${members.length > MOST_NAMES ? ` 等 ${members.length} 人` : ''}。`;
  };
  // Merged only after the members are added, so equal reasons about different students stay apart.
  const texts = unique(unmet.map(inWords));
  if (texts.length === 0) return [];
  const more = texts.length - MOST_UNMET;
  return [
    '最接近的安排仍不满足这些规则：',
    ...texts.slice(0, MOST_UNMET),
    ...(more > 0 ? [`还有 ${more} 条规则也没有满足。`] : []),
  ];
}

/**
 * The `locked` flag set here is what later keeps `improveBySwaps` from moving students with a
 * fixed seat.
 */
function assignmentsOf({ input, fixed }: OpenRoom, placement: Placement): SeatAssignment[] {
  const source = input.profileSnapshot ? 'profile-aware-generator' : 'seeded-generator';
  return [...placement].map(([studentId, { seatId }]) => {
    const locked = fixed.has(studentId);
    return { studentId, seatId, locked, source: locked ? 'fixed-seat' : source };
  });
}

/** Exchanges students two by two while that brings more than it costs. */
function improveBySwaps(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
  mostSwaps: number,
  random: RandomSource,
) {
  // Counts pairs tried over all rounds, also those refused or without gain, so it bounds the work
  // and not the exchanges made.
  let swaps = 0;
  let current = { assignments, score: exactScore(input, assignments) };
  // `current` climbs by the exact score, `best` only by whole points. From 71.2 to 71.4 `best`
  // stays at 71; at 71.6 it takes the plan with 72. Exchanges that never add up to a point are not
  // returned.
  let best = { assignments, points: Math.round(current.score) };

  // Takes the first exchange that gains, not the greatest. Undefined means that the count is used
  // up or that no pair helps.
  function betterBySwap(): typeof current | undefined {
    // A copy of its own, since the trials below write to it.
    const placement = new Map(placementOf(current.assignments, input.layout));
    const movable = seededShuffle(
      current.assignments.filter(({ locked }) => !locked),
      random,
    );
    for (const [index, a] of movable.entries()) {
      // Starting behind `a` meets each pair once: four movable students make six pairs.
      for (const b of movable.slice(index + 1)) {
        if (swaps >= mostSwaps) return undefined;
        swaps += 1;
        const [seatOfA, seatOfB] = [a, b].map(({ seatId }) => seatsById(input.layout).get(seatId));
        if (!seatOfA || !seatOfB) continue;
        // Both must sit in their new seats before `mayMove` looks at the placement.
        placement.set(a.studentId, seatOfB).set(b.studentId, seatOfA);
        if (mayMove(input, placement, a.studentId, b.studentId)) {
          const swapped = current.assignments.map((one) =>
            one === a ? { ...a, seatId: b.seatId } : one === b ? { ...b, seatId: a.seatId } : one,
          );
          const score = exactScore(input, swapped);
          // The placement may stay changed here, because the next round builds a new one.
          if (score > current.score + LEAST_GAIN) return { assignments: swapped, score };
        }
        // Without putting both back, the next pairs would be tested in a room that does not match
        // `current`.
        placement.set(a.studentId, seatOfA).set(b.studentId, seatOfB);
      }
    }
    return undefined;
  }

  // Each round starts from a strictly higher score, so no plan comes back and the loop ends.
  for (let better = betterBySwap(); better; better = betterBySwap()) {
    current = better;
    const points = Math.round(current.score);
    if (points > best.points) best = { assignments: current.assignments, points };
  }
  return { assignments: best.assignments, swaps };
}

/** For an input that has been checked. */
export function solveSeating(input: SeatingSolverInput): SeatingResult {
  const { request, layout, profileSnapshot } = input;
  const preflight = preflightHardRules(input);
  if (preflight.conflicts.length > 0) {
    const stopped = '生成已停止：硬约束预检发现冲突，没有输出伪成功座位方案。';
    return noPlan(input, 'infeasible', stopped, preflight.conflicts);
  }

  const random = createSeededRandom(request.seed);
  // Sorted first, so the shuffle starts from the places in the room and not from the order in
  // which the layout lists them.
  const activeSeats = layout.seats.filter(({ active }) => active).sort(compareSeatsByGrid);
  const seatRank = new Map(seededShuffle(activeSeats, random).map(({ seatId }, rank) => [seatId, rank]));
  // Holds only the students and seats still open; those with a fixed seat are in `fixed` alone.
  const room: OpenRoom = {
    input,
    studentIds: request.studentIds.filter((id) => !preflight.fixedByStudent.has(id)),
    seats: activeSeats.filter(({ seatId }) => !preflight.fixedSeatIds.has(seatId)),
    fixed: placementOf(
      [...preflight.fixedByStudent].map(([studentId, seatId]) => ({ studentId, seatId })),
      layout,
    ),
    random,
  };
  const { arrangement, unmet } = mendArrangement(room, greedyStart(room));
  const firstChoice = new Map([...arrangement].map(([studentId, { seatId }]) => [studentId, seatId]));
  const { placement, nodes, isBudgetSpent, conflicts } = searchArrangement(room, firstChoice, seatRank);
  // Asked before the missing placement: a search that was cut short has proved nothing and must
  // not be called infeasible. What mending left unmet serves only as a hint.
  if (isBudgetSpent) {
    const undecided = '尚未判定：求解预算已用尽，没有展示部分或违反硬规则的方案。';
    const seatIds = activeSeats.map(({ seatId }) => seatId);
    const conflict = budgetSpent(nodes, room.studentIds, seatIds);
    return noPlan(input, 'budget-exhausted', undecided, [conflict], wordsForUnmet(input, unmet));
  }
  if (!placement) {
    // Keeps the first conflict of each rule: of rules a, b, a the last is dropped.
    const first = conflicts.filter(
      ({ ruleId }, index) => conflicts.findIndex((one) => one.ruleId === ruleId) === index,
    );
    // Gives the result a reason even when the search names no conflict.
    const found = first.length > 0 ? first : [noArrangement(request.studentIds)];
    return noPlan(input, 'infeasible', '已完成预算内搜索，当前硬约束组合无可行方案。', found);
  }

  const seated = placeEmptySeats(input, assignmentsOf(room, placement), activeSeats, random);
  // Swaps get what the search left: a budget of 256 with 40 nodes used leaves 216 pairs.
  const improved = improveBySwaps(input, seated, request.searchBudget - nodes, random);
  const assignments = closeRanks(input, improved.assignments, activeSeats);
  // The passes after the search have moved students, so the whole plan is tested again before it
  // goes out.
  if (collectHardConflicts(input, placementOf(assignments, layout), true).length > 0) {
    throw new Error('约束求解器内部校验失败：拒绝返回违反硬约束的座位结果。');
  }

  // Scored after the last move, so that the points belong to the seats returned. The soft rules
  // are taken out to be joined with the hard ones below.
  const { satisfiedSoftConstraints, ...scored } = scoreAssignment(input, assignments);
  const inactive = layout.seats.length - activeSeats.length;
  const aboutProfiles = profileSnapshot
    ? [
        `已使用授权画像快照 ${profileSnapshot.snapshotId.slice(0, 12)}…；有画像学生 ${profileSnapshot.coverage.studentsWithProfile}/${profileSnapshot.coverage.studentsTotal} 人。`,
        '前排需求、身高视线与课堂交谈倾向只作为可解释的建议评分。',
      ]
    : ['未使用学生画像；当前方案仅依据名册、布局、硬约束与 seed 生成。'];
  return finalizeSeatingResult(input, {
    status: 'feasible',
    assignments: [...assignments],
    ...scored,
    satisfiedConstraints: unique([...satisfiedRules(input, []), ...satisfiedSoftConstraints]),
    explanations: [
      `使用 seed ${request.seed} 生成一人一座方案；MRV 回溯检查 ${nodes} 个求解节点。`,
      `在预算内评估 ${improved.swaps} 次局部交换；固定座位 ${room.fixed.size} 个，不可用座位 ${inactive} 个。`,
      `固定同桌 ${hardFixedDeskMateConstraints(input).length} 组按${isFunctionalRoomLayout(layout) ? '同一张桌子处理，并排相邻的座位也算同桌' : '同一排连续座位处理，过道两侧不视为相邻'}。`,
      ...aboutProfiles,
      `方案评分 ${scored.score}/100；评分明细已按启用的画像、成绩、轮换、小组和软约束展示。`,
      ...(scored.softViolations.length > 0 ? [`有 ${scored.softViolations.length} 条软约束未满足，已计入评分。`] : []),
    ],
  });
}

export const parseAndSolveSeating = (value: unknown): SeatingResult => solveSeating(parseSeatingSolverInput(value));
