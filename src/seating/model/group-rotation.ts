/*
 * Works out the seats for a group of students that moves on to another group of desks, and
 * measures how far a plan agrees with that. groupRotationTargets orders the desk groups across the
 * room, finds the one group where all members sat before, and spreads them over the group some
 * steps further on. cachedGroupRotationTargets keeps the outcome by rule id for each input, and
 * groupRotationPenalty compares assignments with it. Failures are returned as values with a
 * reason, not thrown.
 */
import type { RotationFailure } from './conflicts.ts';
import { keptWith, selectedMembers } from './input-lookups.ts';
import { compareCodeUnits, compareCollated, compareSeatsByPosition } from './seat-geometry.ts';
import {
  numberParameter,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingSolverInput,
  type SeatLayout,
  type SeatNode,
} from './solver-records.ts';

/**
 * `ok` tells the two apart. A failure names the students and groups concerned, and its groups may
 * be empty.
 */
type GroupRotationTargets =
  | { ok: true; sourceGroupId: string; targetGroupId: string; targetSeatByStudent: ReadonlyMap<string, string> }
  | { ok: false; reason: RotationFailure; studentIds: string[]; groupIds: string[] };

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** The desks that stand together, from the students' left to their right. */
function physicalGroups({ seats }: SeatLayout) {
  const byId = new Map<string, SeatNode[]>();
  for (const seat of seats) {
    // Seats that are out of use or without a group don't count, so a group with no active seat
    // doesn't exist here.
    if (!seat.active || !seat.groupId) continue;
    const group = byId.get(seat.groupId);
    if (group) group.push(seat);
    else byId.set(seat.groupId, [seat]);
  }
  // This order defines which group is the next one: by mean x, then mean y, then id, so that it
  // doesn't depend on the order of seats in the layout.
  return [...byId]
    .map(([id, group]) => ({
      id,
      seats: [...group].sort(compareSeatsByPosition),
      x: mean(group.map(({ x }) => x)),
      y: mean(group.map(({ y }) => y)),
    }))
    .sort((a, b) => a.x - b.x || a.y - b.y || compareCollated(a.id, b.id));
}

/** Where everybody goes when a group moves on as a whole, keeping its order. */
export function groupRotationTargets(
  layout: SeatLayout,
  previousAssignments: readonly Pick<SeatAssignment, 'studentId' | 'seatId'>[] | undefined,
  studentIds: readonly string[],
  step = 1,
): GroupRotationTargets {
  // Duplicates are dropped before counting, so one student named twice is still too few.
  const members = [...new Set(studentIds)].sort(compareCodeUnits);
  const failure = (reason: RotationFailure, groupIds: string[] = [], who = members): GroupRotationTargets => ({
    ok: false,
    reason,
    studentIds: who,
    groupIds,
  });
  if (members.length < 2) return failure('missing-members');

  const groups = physicalGroups(layout);
  const groupIds = groups.map(({ id }) => id);
  if (groups.length < 2) return failure('missing-physical-groups', groupIds);

  // Without previous assignments the map is empty, and every member is then reported under
  // 'missing-baseline'.
  const previousSeatIds = new Map(previousAssignments?.map(({ studentId, seatId }) => [studentId, seatId]));
  const places = members.map((studentId) => {
    const seatId = previousSeatIds.get(studentId);
    // A seat that is unknown or no longer active gives -1, which is picked out below.
    const group = groups.findIndex(({ seats }) => seats.some((seat) => seat.seatId === seatId));
    return { studentId, group, place: groups[group]?.seats.findIndex((seat) => seat.seatId === seatId) ?? -1 };
  });
  const withoutSeat = places.filter(({ group }) => group < 0).map(({ studentId }) => studentId);
  if (withoutSeat.length > 0) return failure('missing-baseline', [], withoutSeat);

  const sources = [...new Set(places.map(({ group }) => group))];
  const [from = 0] = sources;
  if (sources.length > 1) {
    return failure(
      'mixed-source-groups',
      sources.map((source) => groupIds[source] ?? ''),
    );
  }

  // Fractions are cut off and anything below 1 counts as 1: 2.7 becomes 2, and 0 or -3 becomes 1.
  const steps = Number.isFinite(step) ? Math.max(1, Math.trunc(step)) : 1;
  // Counting wraps round: from the last of three groups, index 2, two steps lead to (2 + 2) % 3 =
  // 1.
  const [source, target] = [groups[from], groups[(from + steps) % groups.length]];
  if (!source || !target) return failure('missing-physical-groups', groupIds);
  if (target.seats.length < members.length) return failure('insufficient-capacity', [source.id, target.id]);

  // At least 1, because a source group with a single seat would otherwise lead to a division by
  // zero.
  const [sourceSpan, targetSpan] = [Math.max(1, source.seats.length - 1), target.seats.length - 1];
  const targetSeatByStudent = new Map<string, string>();
  let next = 0;
  places
    .sort((a, b) => a.place - b.place || compareCollated(a.studentId, b.studentId))
    .forEach(({ studentId, place }, index) => {
      const last = target.seats.length - (members.length - index); // leaves room for those still to come
      // Scales the place to the size of the target group, then keeps it between `next`, so that no
      // seat is given twice, and `last`. From 6 seats to 4, places 3, 4 and 5 scale to 2, 2 and 3;
      // the limits `last` of 1, 2 and 3 turn them into 1, 2 and 3.
      const chosen = Math.min(Math.max(Math.round((place * targetSpan) / sourceSpan), next), last);
      targetSeatByStudent.set(studentId, target.seats[chosen]?.seatId ?? '');
      next = chosen + 1;
    });
  return { ok: true, sourceGroupId: source.id, targetGroupId: target.id, targetSeatByStudent };
}

const targetsByRule = keptWith<SeatingSolverInput, Map<string, GroupRotationTargets>>(() => new Map());

/** Worked out once for each rule of an input. */
export function cachedGroupRotationTargets(
  input: SeatingSolverInput,
  constraint: SeatingConstraint,
): GroupRotationTargets {
  const known = targetsByRule(input);
  const targets =
    known.get(constraint.id) ??
    groupRotationTargets(
      input.layout,
      input.previousAssignments,
      selectedMembers(input, constraint),
      numberParameter(constraint, 'step', 1),
    );
  known.set(constraint.id, targets);
  return targets;
}

/** How far a preferred rotation is met. */
export function groupRotationPenalty(
  constraint: SeatingConstraint,
  input: SeatingSolverInput,
  assignments: readonly SeatAssignment[],
) {
  const targets = cachedGroupRotationTargets(input, constraint);
  const members = selectedMembers(input, constraint);
  // A rotation that can't be worked out counts as wholly missed.
  if (!targets.ok) return { moved: members.length, comparable: members.length, penalty: 1 };
  const seatIds = new Map(assignments.map(({ studentId, seatId }) => [studentId, seatId]));
  const { sourceGroupId, targetGroupId, targetSeatByStudent } = targets;
  const comparable = members.filter((id) => targetSeatByStudent.has(id));
  // Counts the students who are not on their target seat, including any without an assignment.
  const moved = comparable.filter((id) => seatIds.get(id) !== targetSeatByStudent.get(id)).length;
  // From 0, when everybody is on target, to 1: one of four elsewhere gives 0.25.
  const penalty = comparable.length > 0 ? moved / comparable.length : 1;
  return { moved, comparable: comparable.length, penalty, sourceGroupId, targetGroupId };
}
