import { keptWith, previousSeatByStudent, surroundings } from './input-lookups.ts';
import { areDeskMates, seatPeripherality } from './seat-geometry.ts';
import { type RandomSource, seededShuffle } from './seeded-random.ts';
import type {
  SeatingProfileFeatures,
  SeatingSolverInput,
  SeatingStudent,
  SeatLayout,
  SeatNode,
} from './solver-records.ts';

// What the first arrangement pays for a student on a seat, given who sits already. A weight of 0 switches a cost off, a
// negative one turns it round.

const GRADE_LEVELS = [
  ['A', 'A级', '优秀'],
  ['B', 'B级', '良好'],
  ['C', 'C级', '待提升'],
];
export const NO_GRADE_LEVEL = GRADE_LEVELS.length;

/** 0 for the best of three levels, 3 for none. */
export function gradeLevel(academicGroup: string | null | undefined): number {
  const name = academicGroup?.trim().toUpperCase() ?? '';
  const level = GRADE_LEVELS.findIndex((names) => names.includes(name));
  return level < 0 ? NO_GRADE_LEVEL : level;
}

export const frontSeatNeedRank = (need: SeatingProfileFeatures['frontSeatNeed'] | undefined): number =>
  need === 'REQUIRED' ? 0 : need === 'PREFER' ? 1 : 2;

/** First and last row with a seat in use. */
export const activeRows = keptWith(({ seats }: SeatLayout) => {
  const rows = seats.filter(({ active }) => active).map(({ row }) => row);
  return { first: Math.min(...rows), last: Math.max(...rows) };
});

/** 80 cm belong in front, 220 cm at the back. */
export function targetRowForHeight(heightCm: number | null | undefined, layout: SeatLayout): number | null {
  if (heightCm === null || heightCm === undefined) return null;
  const { first, last } = activeRows(layout);
  return Math.round(first + ((heightCm - 80) / 140) * (last - first));
}

// Orders in which students without a profile are placed

function shuffledByGender(students: readonly SeatingStudent[], random: RandomSource): SeatingStudent[][] {
  return ['M', 'F', null].map((gender) =>
    seededShuffle(
      students.filter((student) => student.gender === gender),
      random,
    ),
  );
}

export function interleaveByGender(students: readonly SeatingStudent[], random: RandomSource): SeatingStudent[] {
  const [boys = [], girls = [], others = []] = shuffledByGender(students, random);
  const [more, fewer] = girls.length > boys.length ? [girls, boys] : [boys, girls];
  return [...more.flatMap((student, index) => [student, ...fewer.slice(index, index + 1)]), ...others];
}

export const groupByGender = (students: readonly SeatingStudent[], random: RandomSource): SeatingStudent[] =>
  shuffledByGender(students, random).flat();

// Costs

/** Who sits where, by seat. */
type Sitters = ReadonlyMap<SeatNode, SeatingStudent>;

/** A student on a seat as it would be. */
export interface SeatChoice {
  input: SeatingSolverInput;
  student: SeatingStudent;
  seat: SeatNode;
  /** At the same desk. */
  beside: readonly SeatingStudent[];
  /** The group of the seat in its order, with this student. */
  group: readonly SeatingStudent[];
}

export function seatChoice(
  input: SeatingSolverInput,
  student: SeatingStudent,
  seat: SeatNode,
  sitters: Sitters,
): SeatChoice {
  const { deskMates = [], group = [] } = surroundings(input.layout).get(seat) ?? {};
  return {
    input,
    student,
    seat,
    beside: deskMates.flatMap((mate) => sitters.get(mate) ?? []),
    group: group.flatMap((one) => (one === seat ? student : (sitters.get(one) ?? []))),
  };
}

/** The best sit in the middle, the others around them. */
export function gradePlacementCost({ input, student, seat }: SeatChoice): number {
  const weight = input.request.strategyWeights.gradePlacement;
  const level = gradeLevel(student.academicGroup);
  if (weight === 0 || level === NO_GRADE_LEVEL) return 0;
  const outside = seatPeripherality(seat, input.layout);
  return (level === 0 ? outside : 1 - outside) * 1000 * weight;
}

/** With whom each student shared a desk before. */
export const previousDeskMates = keptWith((input: SeatingSolverInput) => {
  const previousSeats = previousSeatByStudent(input);
  const mates = new Map<string, Set<string>>();
  for (const [studentId, seat] of previousSeats) {
    const beside = [...previousSeats].filter(([, other]) => areDeskMates(seat, other, input.layout));
    mates.set(studentId, new Set(beside.map(([other]) => other)));
  }
  return mates;
});

export function historyCost({ input, student, seat, beside }: SeatChoice): number {
  const { previousSeat, previousGroup, previousNeighbor } = input.request.strategyWeights;
  const before = previousSeatByStudent(input).get(student.id);
  if (!before) return 0;
  const mates = previousDeskMates(input).get(student.id);
  return (
    (before.seatId === seat.seatId ? 450 * previousSeat : 0) +
    (before.groupId && before.groupId === seat.groupId ? 250 * previousGroup : 0) +
    300 * previousNeighbor * beside.filter(({ id }) => mates?.has(id)).length
  );
}

export function groupBalanceCost({ input, student, group }: SeatChoice): number {
  const weight = input.request.strategyWeights.groupBalance;
  const level = gradeLevel(student.academicGroup);
  if (weight === 0 || level === NO_GRADE_LEVEL) return 0;
  const alike = group.filter((other) => other !== student && gradeLevel(other.academicGroup) === level);
  return 360 * weight * alike.length;
}

/** How evenly boys and girls are mixed in a list, as numbers from 0 to 1. */
export function genderMix(genders: readonly SeatingStudent['gender'][]) {
  const boys = genders.filter((gender) => gender === 'M').length;
  const transitions = Math.max(0, genders.length - 1);
  const sameTransitions = genders.filter((gender, index) => index > 0 && gender === genders[index - 1]).length;
  return { imbalance: Math.abs(2 * boys - genders.length) / Math.max(1, genders.length), transitions, sameTransitions };
}

export function genderBalanceCost({ input, student, beside, group }: SeatChoice): number {
  const weight = input.request.strategyWeights.genderBalance;
  if (weight === 0 || !student.gender) return 0;
  let cost = 0;
  for (const { gender } of beside) {
    if (gender === student.gender) cost += 300;
    else if (gender && weight < 0) cost -= 1000;
  }
  const known = group.flatMap(({ gender }) => gender ?? []);
  if (known.length > 1) {
    const { imbalance, transitions, sameTransitions } = genderMix(known);
    cost += 360 * imbalance + (420 * sameTransitions) / transitions;
  }
  return cost * weight;
}
