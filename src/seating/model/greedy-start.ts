/*
 * Builds the first placement in a single pass, without taking back a choice. Students named by a
 * least-change rule keep their previous seats where these are free; the others are put in order
 * and take the cheapest remaining seat in turn. With a profile snapshot, order and cost also look
 * at front-seat need, height and talking; without one, the common costs decide. Costs see only
 * neighbours who are already seated, so the order of students shapes the result.
 */
import {
  keptWith,
  type Placement,
  previousSeatByStudent,
  profileByStudent,
  selectedMembers,
  studentsById,
} from './input-lookups.ts';
import {
  frontSeatNeedRank,
  genderBalanceCost,
  gradeLevel,
  gradePlacementCost,
  groupBalanceCost,
  groupByGender,
  historyCost,
  interleaveByGender,
  type SeatChoice,
  seatChoice,
  targetRowForHeight,
} from './seat-costs.ts';
import { compareCodeUnits } from './seat-geometry.ts';
import { type RandomSource, seededShuffle } from './seeded-random.ts';
import {
  constraintStudentIds,
  hardNotAdjacentConstraints,
  type SeatingSolverInput,
  type SeatingStudent,
  type SeatNode,
} from './solver-records.ts';

/** What is there to begin with. */
export interface OpenRoom {
  input: SeatingSolverInput;
  /** Without a fixed seat, in the order of the request. */
  studentIds: readonly string[];
  /** Free for them, in the order of the room. */
  seats: readonly SeatNode[];
  /** Those with a fixed seat. */
  fixed: Placement;
  random: RandomSource;
}

/** Who may not share a desk with whom. */
const partedFrom = keptWith((input: SeatingSolverInput) => {
  // Each rule is entered under both students, so either finds the other. Rules for a and b and for
  // a and c give a → {b, c}, b → {a} and c → {a}. A rule that names fewer than two is skipped.
  const parted = new Map<string, Set<string>>();
  for (const rule of hardNotAdjacentConstraints(input)) {
    const [a, b] = constraintStudentIds(rule);
    if (!a || !b) continue;
    parted.set(a, (parted.get(a) ?? new Set()).add(b));
    parted.set(b, (parted.get(b) ?? new Set()).add(a));
  }
  return parted;
});

/** The first of the cheapest. */
function cheapest(choices: readonly SeatChoice[], costOf: (choice: SeatChoice) => number): SeatNode | undefined {
  let best: { seat?: SeatNode; cost: number } = { cost: Number.POSITIVE_INFINITY };
  for (const choice of choices) {
    const cost = costOf(choice);
    // The strict comparison lets the earlier seat win a tie. With no choices the result is
    // undefined.
    if (cost < best.cost) best = { seat: choice.seat, cost };
  }
  return best.seat;
}

/** One after the other takes the cheapest seat that is left; one beside a student to be kept away from only in need. */
function seatInOrder(
  { input, seats, fixed }: OpenRoom,
  students: readonly SeatingStudent[],
  costOf: (choice: SeatChoice) => number,
  costInNeed = costOf,
): Placement {
  // Starts with the fixed students, so that they count as neighbours from the first choice on.
  const sitters = new Map<SeatNode, SeatingStudent>();
  for (const [studentId, seat] of fixed) {
    const student = studentsById(input).get(studentId);
    if (student) sitters.set(seat, student);
  }
  // A set keeps its insertion order, so ties fall to the seat that comes first in the room.
  const left = new Set(seats);
  const start = new Map<string, SeatNode>();
  for (const student of students) {
    const parted = partedFrom(input).get(student.id);
    // Worked out anew for each student, because everyone seated before her changes who sits beside
    // a seat.
    const choices = Array.from(left, (seat) => seatChoice(input, student, seat, sitters));
    const open = parted ? choices.filter(({ beside }) => !beside.some(({ id }) => parted.has(id))) : choices;
    // If every seat left is beside somebody she must be kept from, all of them are allowed again
    // and costInNeed decides. The rule is then broken here instead of leaving her without a seat.
    const seat = open.length > 0 ? cheapest(open, costOf) : cheapest(choices, costInNeed);
    // The caller has to bring at least as many free seats as students.
    if (!seat) throw new Error('排座候选座位不足，硬约束预检状态不一致');
    left.delete(seat);
    sitters.set(seat, student);
    start.set(student.id, seat);
  }
  return start;
}

const commonCost = (choice: SeatChoice) =>
  genderBalanceCost(choice) + gradePlacementCost(choice) + historyCost(choice) + groupBalanceCost(choice);

/**
 * Ids without a student record drop out. The result is a new array, so callers may sort it in
 * place.
 */
const studentsOf = ({ input, studentIds }: OpenRoom) => studentIds.flatMap((id) => studentsById(input).get(id) ?? []);

function greedyProfileAssignment(room: OpenRoom): Placement {
  const { input, random, fixed } = room;
  const { vision, height, talking, gradePlacement } = input.request.strategyWeights;
  const profiles = profileByStudent(input);
  // Each seat gets a random number from 0 upwards, which is added to the cost. It does more than
  // break ties: among 30 seats it reaches 29, more than the 20 that one row off the height target
  // costs at weight 1.
  const rank = new Map(seededShuffle(room.seats, random).map((seat, index) => [seat, index]));
  const rankOf = ({ seat }: SeatChoice) => rank.get(seat) ?? 0;
  // A negative weight reverses the order of grades, and zero drops grades from the comparison.
  const direction = Math.sign(gradePlacement);
  // Those first in line have the widest choice: front-seat need comes first, then grade, then the
  // shorter student, with 150 cm for an unknown height. The id makes the order definite.
  const inOrder = studentsOf(room).sort((a, b) => {
    const [ofA, ofB] = [profiles.get(a.id), profiles.get(b.id)];
    return (
      frontSeatNeedRank(ofA?.frontSeatNeed) - frontSeatNeedRank(ofB?.frontSeatNeed) ||
      direction * (gradeLevel(a.academicGroup) - gradeLevel(b.academicGroup)) ||
      (ofA?.heightCm ?? 150) - (ofB?.heightCm ?? 150) ||
      compareCodeUnits(a.id, b.id)
    );
  });

  const isTalker = ({ id }: SeatingStudent) => profiles.get(id)?.talkingTendency === 'HIGH';
  const profileCost = ({ student, seat, beside }: SeatChoice) => {
    const profile = profiles.get(student.id);
    const row = targetRowForHeight(profile?.heightCm, input.layout);
    // At vision weight 1, a seat in row 3 costs 2 × 1000 = 2000 for REQUIRED and 2 × 200 = 400 for
    // PREFER.
    const perRow = { REQUIRED: 1000, PREFER: 200, NONE: 0 }[profile?.frontSeatNeed ?? 'NONE'];
    return (
      (seat.row - 1) * perRow * vision +
      (row === null ? 0 : Math.abs(seat.row - row) * 20 * height) +
      (isTalker(student) && beside.some((mate) => isTalker(mate) && !fixed.has(mate.id)) ? 500 * talking : 0)
    );
  };
  // In need the random rank alone decides, without the profile or the common costs.
  return seatInOrder(room, inOrder, (choice) => rankOf(choice) + profileCost(choice) + commonCost(choice), rankOf);
}

function greedyBasicAssignment(room: OpenRoom): Placement {
  const { genderBalance, gradePlacement } = room.input.request.strategyWeights;
  const order =
    genderBalance > 0 ? interleaveByGender : genderBalance < 0 ? groupByGender : seededShuffle<SeatingStudent>;
  const direction = Math.sign(gradePlacement);
  // The sort is stable, so students of one grade level keep the interleaved, grouped or shuffled
  // order. With a weight of zero that order stays as a whole.
  const inOrder = order(studentsOf(room), room.random).sort(
    (a, b) => direction * (gradeLevel(a.academicGroup) - gradeLevel(b.academicGroup)),
  );
  return seatInOrder(room, inOrder, commonCost);
}

/** Students whom a rule of least change names, on the seats they have. */
function stayers({ input, studentIds, seats }: OpenRoom): Placement {
  const free = new Set(seats);
  const staying = new Map<string, SeatNode>();
  const rules = input.request.constraints.filter(({ enabled, type }) => enabled && type === 'minimize_changes');
  const named = new Set(rules.flatMap((rule) => selectedMembers(input, rule)));
  for (const studentId of studentIds) {
    const seat = named.has(studentId) && previousSeatByStudent(input).get(studentId);
    // delete tells whether the seat was still free. If two students had the same seat before, the
    // first in the request keeps it and the other is seated with the rest.
    if (seat && free.delete(seat)) staying.set(studentId, seat);
  }
  return staying;
}

/** A first seat for everybody without a fixed one. It may break rules. */
export function greedyStart(room: OpenRoom): Placement {
  const staying = stayers(room);
  const taken = new Set(staying.values());
  // Those who stay are passed on as fixed, so they count as neighbours but are not seated again. A
  // talker among them adds no talking cost for the student beside her.
  const rest: OpenRoom = {
    ...room,
    studentIds: room.studentIds.filter((id) => !staying.has(id)),
    seats: room.seats.filter((seat) => !taken.has(seat)),
    fixed: new Map([...room.fixed, ...staying]),
  };
  const place = room.input.profileSnapshot ? greedyProfileAssignment : greedyBasicAssignment;
  // place returns only the rest, so those who stay are added here. Students with a fixed seat are
  // not in the result.
  return new Map([...staying, ...place(rest)]);
}
