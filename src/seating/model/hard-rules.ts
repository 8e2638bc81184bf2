/*
 * Turns seating rules into checks and holds them against placements, which map students to seats.
 * The table of checks reads a rule's parameters once and returns a closure that a search can ask
 * repeatedly; it answers with undefined, or with the number of students who are off and a function
 * that words the conflict on demand. The preflight needs no placement: it compares the rules with
 * one another, with the roster and with the room. The check for changes by hand builds a placement
 * from raw assignments first and goes on to the rules only if that raised no conflict.
 */
import {
  besideEachOther,
  fixedSeatInactive,
  fixedSeatMissing,
  fixedSeatsBreakPair,
  fixedStudentNotInRoster,
  fixedStudentNotSelected,
  groupBroken,
  groupSizeOff,
  isPairRule,
  leftPreviousSeat,
  malformedFixedSeat,
  nobodySelected,
  noRotation,
  notDeskMates,
  notOnFixedSeat,
  notStaggered,
  offRotationTarget,
  outsideZone,
  type PairRule,
  pairNeedsTwoStudents,
  pairNotInRoster,
  pairNotSelected,
  seatFixedTwice,
  seatUnavailable,
  studentNotInRoster,
  togetherAndApart,
  tooFewSeats,
  tooNear,
  twoDeskMates,
  twoFixedSeats,
  usedTwice,
  withoutSeat,
} from './conflicts.ts';
import { countedConflicts } from './counted-rules.ts';
import { cachedGroupRotationTargets } from './group-rotation.ts';
import {
  keptWith,
  type Placement,
  previousSeatByStudent,
  seatsById,
  selectedMembers,
  selectedStudentIds,
  studentsById,
} from './input-lookups.ts';
import { areDeskMates, seatAsDrawn, unorderedPairKey, withinSeatDistance } from './seat-geometry.ts';
import { isFunctionalRoomLayout } from './seat-grid.ts';
import {
  enabledHardConstraints,
  hardFixedSeats,
  numberParameter,
  type SeatAssignment,
  type SeatingConflict,
  type SeatingConstraint,
  type SeatingConstraintType,
  type SeatingSolverInput,
  type SeatNode,
  stringListParameter,
  stringParameter,
} from './solver-records.ts';

/** What is wrong by one rule. */
interface Breach {
  /** How many students are off: an arrangement can get better before it is right. */
  students: number;
  /** In words, for the placement as it is now. */
  conflict: () => SeatingConflict;
}

/** Until everybody is placed, a rule is held against those who are. */
export type RuleCheck = (placement: Placement, isComplete: boolean) => Breach | undefined;

type Pair = readonly [string, string];

/**
 * Shared by rules that need no check and by rules whose parameters are incomplete. Incomplete
 * fixed seats and pairs are reported by the preflight instead.
 */
const holds: RuleCheck = () => undefined;

function pairOf(rule: SeatingConstraint): Pair | undefined {
  const a = stringParameter(rule, 'studentAId');
  const b = stringParameter(rule, 'studentBId');
  return a && b ? [a, b] : undefined;
}

/** For rules that look at the seats of two students. */
function pairCheck(
  rule: SeatingConstraint,
  isBroken: (a: SeatNode, b: SeatNode) => boolean,
  conflict: (ruleId: string, pair: Pair, seatIds: Pair) => SeatingConflict,
): RuleCheck {
  const pair = pairOf(rule);
  if (!pair) return holds;
  const [first, second] = pair;
  return (placement) => {
    const a = placement.get(first);
    const b = placement.get(second);
    // With one of the two still unplaced there is nothing to compare, so the rule isn't broken
    // yet.
    if (!a || !b || !isBroken(a, b)) return undefined;
    return { students: 1, conflict: () => conflict(rule.id, pair, [a.seatId, b.seatId]) };
  };
}

/** A loop: a rule for the whole class asks this a million times in one search. */
function placedOf(members: readonly string[], placement: Placement) {
  // The result follows the order of the members, not the order of placing, so reports name
  // students in a stable order.
  const placed: { studentId: string; seat: SeatNode }[] = [];
  for (const studentId of members) {
    const seat = placement.get(studentId);
    if (seat) placed.push({ studentId, seat });
  }
  return placed;
}

/**
 * A key that is null is counted like any other, so callers must remove it if it stands for no
 * group.
 */
function countBy<Item>(items: readonly Item[], keyOf: (item: Item) => unknown) {
  const counts = new Map<unknown, number>();
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return counts;
}

/** How many sit in the wrong group, by the sizes of the groups they sit in. */
function groupCheck(
  type: 'group_together' | 'group_separate',
  misplaced: (inGroups: number[], inAll: number) => number,
): (input: SeatingSolverInput, rule: SeatingConstraint) => RuleCheck {
  return (input, rule) => {
    const members = selectedMembers(input, rule);
    return (placement, isComplete) => {
      const placed = placedOf(members, placement);
      // Fewer than two students can't be together or apart. In a complete placement that lacks
      // some members, the rule gives no verdict.
      if (placed.length < 2 || (isComplete && placed.length < members.length)) return undefined;
      const counts = countBy(placed, ({ seat }) => seat.groupId);
      // Seats without a group must not pass for a group of their own. Their students still count
      // in placed.length, so both group rules see them as misplaced.
      counts.delete(null);
      // Take three students, two in one group and one in another. Together gives 3 - 2 = 1 off,
      // measured against the largest group; separate gives 3 - 2 groups = 1 off, since each group
      // may hold one of them. If nobody sits in a group, the 0 inside Math.max keeps the result
      // finite and all are off.
      const students = misplaced([...counts.values()], placed.length);
      const conflict = () =>
        groupBroken(
          rule,
          type,
          placed.map(({ studentId }) => studentId),
          placed.map(({ seat }) => seat.seatId),
        );
      return students > 0 ? { students, conflict } : undefined;
    };
  };
}

/** Reads a rule once. Its check is then asked again and again. */
const CHECKS: Record<SeatingConstraintType, (input: SeatingSolverInput, rule: SeatingConstraint) => RuleCheck> = {
  // These three hold by the way seats are given.
  seat_active: () => holds,
  capacity: () => holds,
  one_student_one_seat: () => holds,

  fixed_seat: (_, rule) => {
    const studentId = stringParameter(rule, 'studentId');
    const seatId = stringParameter(rule, 'seatId');
    if (!studentId || !seatId) return holds;
    return (placement) => {
      const seat = placement.get(studentId);
      // A student without a seat isn't wrong yet.
      if (!seat || seat.seatId === seatId) return undefined;
      return { students: 1, conflict: () => notOnFixedSeat(rule.id, studentId, seatId, seat.seatId) };
    };
  },

  not_adjacent: ({ layout }, rule) => pairCheck(rule, (a, b) => areDeskMates(a, b, layout), besideEachOther),

  fixed_desk_mate: ({ layout }, rule) =>
    pairCheck(
      rule,
      (a, b) => !areDeskMates(a, b, layout),
      (...found) => notDeskMates(...found, isFunctionalRoomLayout(layout)),
    ),

  minimum_distance: ({ layout }, rule) => {
    const distance = numberParameter(rule, 'minimumDistance', 2);
    // Being exactly at the minimum is allowed, hence distance - 1: a minimum of 2 forbids seats
    // within 1, and a minimum of 1 forbids only what lies within 0. Drawn positions are used
    // because the stored x of a seat beside the podium doesn't tell where it stands.
    const isTooNear = (a: SeatNode, b: SeatNode) =>
      withinSeatDistance(seatAsDrawn(a, layout), seatAsDrawn(b, layout), distance - 1);
    return pairCheck(rule, isTooNear, (...found) => tooNear(...found, distance));
  },

  student_zone: (_, rule) => {
    const studentId = stringParameter(rule, 'studentId');
    const [seatIds, zones] = [stringListParameter(rule, 'seatIds'), stringListParameter(rule, 'zones')];
    // Entries that aren't whole numbers are dropped before the comparison with seat.row: [1, '2']
    // becomes [1].
    const rows: unknown[] = Array.isArray(rule.parameters.rows) ? rule.parameters.rows.filter(Number.isInteger) : [];
    const isWanted = rule.parameters.mode !== 'exclude';
    // An empty list sets no limit. A rule without any list therefore covers the whole room, and
    // with mode exclude it is broken by any seat.
    const allows = <Value>(list: Value[], value: Value) => list.length === 0 || list.includes(value);
    if (!studentId) return holds;
    return (placement) => {
      const seat = placement.get(studentId);
      if (!seat) return undefined;
      // The lists narrow each other: a seat is inside only if it passes all three. Exclude turns
      // the answer around, so a seat that fails one list is allowed.
      const isInside = allows(seatIds, seat.seatId) && allows(zones, seat.zone) && allows(rows, seat.row);
      if (isInside === isWanted) return undefined;
      return { students: 1, conflict: () => outsideZone(rule.id, studentId, seat.seatId) };
    };
  },

  group_together: groupCheck('group_together', (inGroups, all) => all - Math.max(0, ...inGroups)),

  group_separate: groupCheck('group_separate', (inGroups, all) => all - inGroups.length),

  group_capacity: ({ layout }, rule) => {
    const groupId = stringParameter(rule, 'groupId');
    const minimum = numberParameter(rule, 'minimum', 0);
    const maximum = numberParameter(rule, 'maximum', Number.POSITIVE_INFINITY);
    if (!groupId) return holds;
    return (placement, isComplete) => {
      let count = 0;
      // Counts everybody placed in the group, since this rule names a group and no students.
      for (const seat of placement.values()) if (seat.groupId === groupId) count += 1;
      // Too many is wrong at once, too few only at the end, because open places may still be
      // filled. With a minimum of 3 and 2 seated the result is 0 during the search and 1 when
      // complete. Without a maximum the first term is minus infinity and drops out.
      const students = Math.max(count - maximum, isComplete ? minimum - count : 0);
      if (students <= 0) return undefined;
      const inGroup = () =>
        [...placement].filter(([, seat]) => seat.groupId === groupId).map(([studentId]) => studentId);
      const seats = () => layout.seats.filter((seat) => seat.active && seat.groupId === groupId);
      return { students, conflict: () => groupSizeOff(rule.id, { groupId, minimum, maximum }, inGroup(), seats()) };
    };
  },

  group_rotation: (input, rule) => {
    const targets = cachedGroupRotationTargets(input, rule);
    if (!targets.ok) {
      const { reason, studentIds, groupIds } = targets;
      // Without targets no placement can satisfy the rule, so the breach is the same for all of
      // them. At least 1 is reported even if no student is named, so that it still weighs as
      // broken.
      const students = Math.max(1, studentIds.length);
      return () => ({ students, conflict: () => noRotation(rule.id, reason, studentIds, groupIds) });
    }
    const members = selectedMembers(input, rule);
    const targetOf = (studentId: string) => targets.targetSeatByStudent.get(studentId) ?? '';
    return (placement) => {
      const off = placedOf(members, placement).filter(({ studentId, seat }) => seat.seatId !== targetOf(studentId));
      if (off.length === 0) return undefined;
      // Seats come in twos, the present one followed by the target, in the order of the students.
      const seatIds = () => off.flatMap(({ studentId, seat }) => [seat.seatId, targetOf(studentId)]);
      const studentIds = () => off.map(({ studentId }) => studentId);
      return { students: off.length, conflict: () => offRotationTarget(rule.id, targets, studentIds(), seatIds()) };
    };
  },

  minimize_changes: (input, rule) => {
    const members = selectedMembers(input, rule);
    const previous = previousSeatByStudent(input);
    return (placement) => {
      const moved = members.flatMap((studentId) => {
        const [from, to] = [previous.get(studentId)?.seatId, placement.get(studentId)?.seatId];
        // Only a student with both an earlier and a present seat can have moved. Newcomers and
        // those still unplaced don't count.
        return from && to && from !== to ? [{ studentId, from, to }] : [];
      });
      const [first] = moved;
      if (!first) return undefined;
      return {
        students: moved.length,
        // The count covers all who moved, but the conflict names just the first of them in the
        // order of the members.
        conflict: () => leftPreviousSeat(rule.id, first.studentId, first.from, first.to),
      };
    };
  },

  staggered_rows: (input, rule) => {
    const members = selectedMembers(input, rule);
    const isBehind = (a: SeatNode, b: SeatNode) => Math.abs(a.row - b.row) === 1 && a.x === b.x;
    return (placement) => {
      const placed = placedOf(members, placement);
      // Row and x are packed into one number, so a lookup replaces comparing all pairs. Row 2 with
      // x 1 becomes 2000001. This is unambiguous as long as x stays from 0 to below a million.
      const places = countBy(placed, ({ seat }) => seat.row * 1_000_000 + seat.x);
      let students = 0;
      // Looks only one row further, so each pair is counted once, from the student with the lower
      // row number.
      for (const { seat } of placed) students += places.get((seat.row + 1) * 1_000_000 + seat.x) ?? 0;
      if (students === 0) return undefined;
      // A second, slower pass that runs only when a pair exists, to find two students to name. The
      // members come in no particular order of rows, which is why isBehind accepts either
      // direction.
      for (const [index, a] of placed.entries()) {
        const b = placed.slice(index + 1).find(({ seat }) => isBehind(a.seat, seat));
        if (!b) continue;
        const pair = [a.studentId, b.studentId] as const;
        return { students, conflict: () => notStaggered(rule.id, pair, [a.seat.seatId, b.seat.seatId]) };
      }
    };
  },
};

/**
 * Reads the parameters anew on each call. A search should go through hardRuleChecks, which keeps
 * the finished checks for each input object.
 */
export const ruleCheck = (input: SeatingSolverInput, rule: SeatingConstraint): RuleCheck =>
  CHECKS[rule.type](input, rule);

/** The required rules of a request, each with its check, in their order. */
export const hardRuleChecks = keptWith((input: SeatingSolverInput) =>
  enabledHardConstraints(input).map((rule) => ({ rule, check: ruleCheck(input, rule) })),
);

/** One rule, whatever its strength. */
export const checkHardConstraint = (
  input: SeatingSolverInput,
  rule: SeatingConstraint,
  placement: Placement,
  isComplete: boolean,
): SeatingConflict | undefined => ruleCheck(input, rule)(placement, isComplete)?.conflict();

/**
 * One conflict at most per broken rule, in the order of the rules. Pass true for isComplete only
 * when no more students will be placed, or minimums are reported too early.
 */
export const collectHardConflicts = (
  input: SeatingSolverInput,
  placement: Placement,
  isComplete = false,
): SeatingConflict[] => hardRuleChecks(input).flatMap(({ check }) => check(placement, isComplete)?.conflict() ?? []);

/** The contradictions that no arrangement can cure. */
export function preflightHardRules(input: SeatingSolverInput) {
  const { request, layout } = input;
  const conflicts: SeatingConflict[] = [];
  const isSelected = (studentId: string) => selectedStudentIds(input).has(studentId);
  const isInRoster = (studentId: string) => studentsById(input).has(studentId);
  const seats = seatsById(layout);

  const activeSeatIds = layout.seats.filter(({ active }) => active).map(({ seatId }) => seatId);
  if (request.studentIds.length === 0) conflicts.push(nobodySelected());
  conflicts.push(...request.studentIds.filter((id) => !isInRoster(id)).map(studentNotInRoster));
  if (request.studentIds.length > activeSeatIds.length) conflicts.push(tooFewSeats(request.studentIds, activeSeatIds));

  // Filled before the rules are walked, so a pair rule listed ahead of the fixed seats can still
  // be compared with them. The first seat of a student wins.
  const fixedByStudent = new Map<string, string>();
  for (const [studentId, seatId] of hardFixedSeats(input)) {
    if (!fixedByStudent.has(studentId)) fixedByStudent.set(studentId, seatId);
  }

  /** The two students of a rule, unless it names no two. What else is wrong with it is reported too. */
  function checkPair(rule: PairRule): Pair | undefined {
    const pair = pairOf(rule);
    // Without two different students the further checks make no sense, so this is the one report.
    // A stranger doesn't end the check: the pair is still returned and compared with the other
    // rules.
    if (!pair || pair[0] === pair[1]) {
      conflicts.push(pairNeedsTwoStudents(rule));
      return undefined;
    }
    if (!pair.every(isSelected)) conflicts.push(pairNotSelected(rule, pair));
    if (!pair.every(isInRoster)) conflicts.push(pairNotInRoster(rule, pair));
    return pair;
  }

  function checkFixedSeats(rule: PairRule, [a, b]: Pair) {
    const [seatOfA, seatOfB] = [a, b].map((id) => seats.get(fixedByStudent.get(id) ?? ''));
    // Nothing is reported unless both students are fixed to seats of this room. Otherwise being
    // desk mates must agree with the type of rule: for R1C1 and R1C2 side by side, true fits
    // fixed_desk_mate and contradicts not_adjacent.
    if (!seatOfA || !seatOfB || areDeskMates(seatOfA, seatOfB, layout) === (rule.type === 'fixed_desk_mate')) return;
    conflicts.push(fixedSeatsBreakPair(rule, [a, b], [seatOfA.seatId, seatOfB.seatId]));
  }

  // Grows while the rules are walked, so the second rule for a seat gets the report. Repeating the
  // same student and seat is no conflict.
  const studentBySeat = new Map<string, string>();
  function checkFixedSeat(rule: SeatingConstraint) {
    const studentId = stringParameter(rule, 'studentId');
    const seatId = stringParameter(rule, 'seatId');
    if (!studentId || !seatId) {
      conflicts.push(malformedFixedSeat(rule.id));
      return;
    }
    if (!isSelected(studentId)) conflicts.push(fixedStudentNotSelected(rule.id, studentId, seatId));
    if (!isInRoster(studentId)) conflicts.push(fixedStudentNotInRoster(rule.id, studentId, seatId));
    const seat = seats.get(seatId);
    if (!seat) conflicts.push(fixedSeatMissing(rule.id, studentId, seatId, layout.layoutVersionId));
    else if (!seat.active) conflicts.push(fixedSeatInactive(rule.id, studentId, seatId));
    const firstSeatId = fixedByStudent.get(studentId) ?? seatId;
    if (firstSeatId !== seatId) conflicts.push(twoFixedSeats(rule.id, studentId, firstSeatId, seatId));
    const firstStudentId = studentBySeat.get(seatId) ?? studentId;
    if (firstStudentId !== studentId) conflicts.push(seatFixedTwice(rule.id, seatId, firstStudentId, studentId));
    studentBySeat.set(seatId, firstStudentId);
  }

  // Must be complete before the desk mate rules are read below, so that a contradiction is found
  // in either order of the rules. The key ignores which student is named first.
  const apart = new Set<string>();
  for (const rule of enabledHardConstraints(input)) {
    if (rule.type === 'fixed_seat') checkFixedSeat(rule);
    if (!isPairRule(rule) || rule.type !== 'not_adjacent') continue;
    const pair = checkPair(rule);
    if (!pair) continue;
    apart.add(unorderedPairKey(...pair));
    checkFixedSeats(rule, pair);
  }

  const mates = new Map<string, string>();
  for (const rule of enabledHardConstraints(input)) {
    if (!isPairRule(rule) || rule.type !== 'fixed_desk_mate') continue;
    const pair = checkPair(rule);
    if (!pair) continue;
    const [a, b] = pair;
    // Both directions are recorded, since either student may turn up on either side of a later
    // rule. After a-b and c-d, a rule for a-c is reported twice: a already has b, and c already
    // has d. The earlier mate stays on record.
    for (const [student, mate] of [pair, [b, a] as const]) {
      const earlier = mates.get(student) ?? mate;
      if (earlier !== mate) conflicts.push(twoDeskMates(rule.id, student, earlier, mate));
      mates.set(student, earlier);
    }
    if (apart.has(unorderedPairKey(a, b))) conflicts.push(togetherAndApart(rule.id, pair));
    checkFixedSeats(rule, pair);
  }

  conflicts.push(...countedConflicts(input));
  // Unlike the map, the set includes further seats named for a student who already has one.
  return { conflicts, fixedByStudent, fixedSeatIds: new Set(hardFixedSeats(input).map(([, seatId]) => seatId)) };
}

/** Whether an arrangement that the teacher changed by hand may stand. */
export function checkManualAssignment(
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
): SeatingConflict[] {
  const conflicts: SeatingConflict[] = [];
  const placement = new Map<string, SeatNode>();
  const [seenStudents, seenSeats] = [new Set<string>(), new Set<string>()];
  for (const { studentId, seatId } of assignments) {
    if (seenStudents.has(studentId) || seenSeats.has(seatId)) {
      conflicts.push(usedTwice(studentId, seatId));
      // The entry is skipped whole. If only the seat was taken, the student stays unseen and is
      // reported below as without a seat too.
      continue;
    }
    // Marked before the seat is looked up, so a student on an unavailable seat isn't also reported
    // as unseated.
    seenStudents.add(studentId);
    seenSeats.add(seatId);
    const seat = seatsById(input.layout).get(seatId);
    if (seat?.active) placement.set(studentId, seat);
    else conflicts.push(seatUnavailable(studentId, seatId));
  }
  const unseated = input.request.studentIds.filter((id) => !seenStudents.has(id));
  if (unseated.length > 0) conflicts.push(withoutSeat(unseated));
  // The rules are judged only once all selected students have a usable seat of their own, which is
  // what lets the placement pass as complete.
  return conflicts.length > 0 ? conflicts : collectHardConflicts(input, placement, true);
}
