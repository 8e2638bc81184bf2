import type {
  CustomSeatRule,
  StrategyToggles,
  StrategyWeights,
  TemporaryLock,
} from '#shell/preferences/model/seating-rules.ts';
import { compileCustomRules, isTemporaryLockConstraint, temporaryLockConstraints } from './custom-rules.ts';
import { compareCodeUnits, compareCollated } from './seat-geometry.ts';
import { defaultClassroomLayout } from './seat-layout.ts';
import {
  constraintStudentIds,
  parseSeatingSolverInput,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingConstraintType,
  type SeatingHistoryEntry,
  type SeatingProfileSnapshot,
  type SeatingRequest,
  type SeatingSolverInput,
  type SeatingStudent,
  type SeatLayout,
} from './solver-records.ts';
import {
  DEFAULT_STRATEGY_WEIGHTS,
  STRATEGY_WEIGHT_DEFINITIONS,
  SYSTEM_SEATING_CONSTRAINTS,
} from './strategy-tables.ts';

// From what the teacher has set to what the solver is given, and back to her lists of locks and pairs.

export type StudentPair = [string, string];
/** Seats by student. */
export type FixedSeats = Record<string, string>;

const SEARCH_BUDGET = 256;

/** The weights that count: each follows its switch. */
export function strategyWeightsFromToggles(
  toggles: StrategyToggles,
  weights: Readonly<StrategyWeights> = DEFAULT_STRATEGY_WEIGHTS,
): StrategyWeights {
  const entries = STRATEGY_WEIGHT_DEFINITIONS.map(({ key, toggle }) => [key, toggles[toggle] ? weights[key] : 0]);
  return Object.fromEntries(entries) as StrategyWeights;
}

/** Who is seated at all. */
export function eligibleStudentIds(students: readonly SeatingStudent[], toggles: StrategyToggles): string[] {
  const isExcluded = ({ enrollmentStatus }: SeatingStudent) =>
    (enrollmentStatus === 'SUSPENDED' && toggles['exclude-suspended']) ||
    (enrollmentStatus === 'LONG_LEAVE' && toggles['exclude-long-leave']);
  return students.filter((student) => !isExcluded(student)).map(({ id }) => id);
}

/** As 陈思远、孙逸. */
export const studentNames = ({ students }: Pick<SeatingSolverInput, 'students'>, ids: readonly string[]): string =>
  ids.map((id) => students.find((student) => student.id === id)?.displayName).join('、');

/** What a class begins with. */
export function createInitialSeatingInput(
  spaceId: string,
  students: readonly SeatingStudent[],
  seed: number,
  profileSnapshot: SeatingProfileSnapshot | null = null,
): SeatingSolverInput {
  const layout = defaultClassroomLayout(students.length);
  return parseSeatingSolverInput({
    request: {
      spaceId,
      layoutVersionId: layout.layoutVersionId,
      studentIds: students.map(({ id }) => id),
      constraints: SYSTEM_SEATING_CONSTRAINTS,
      strategyWeights: DEFAULT_STRATEGY_WEIGHTS,
      seed,
      searchBudget: SEARCH_BUDGET,
      ...profileUse(profileSnapshot),
    },
    students,
    layout,
    profileSnapshot,
  });
}

const profileUse = (snapshot: SeatingProfileSnapshot | null) => ({
  profileSnapshotId: snapshot?.snapshotId ?? null,
  strategy: { id: snapshot ? 'profile-aware-feasible' : 'seeded-feasible', version: '1.0.0' },
});

/** What changes in an input. What is not given stays. */
export interface InputRebuildOptions {
  /** Null takes the profiles out. */
  profileSnapshot?: SeatingProfileSnapshot | null;
  seed?: number;
  layout?: SeatLayout;
  /** Chooses the students; `studentIds` does it without. */
  seatingRules?: StrategyToggles;
  studentIds?: readonly string[];
  fixedSeats?: FixedSeats;
  notAdjacentPairs?: readonly StudentPair[];
  fixedDeskMatePairs?: readonly StudentPair[];
  customRules?: readonly CustomSeatRule[];
  temporaryLocks?: readonly TemporaryLock[];
  /** The day on which the custom rules must still hold. Temporary locks go by today: a saved plan is in use at once. */
  ruleDate?: Date;
  strategyWeights?: StrategyWeights;
  searchBudget?: number;
  emptySeatStrategy?: SeatingRequest['emptySeatStrategy'];
  /** Null or an empty text means no zone. */
  emptySeatZone?: string | null;
  previousAssignments?: readonly SeatAssignment[];
  previousHistory?: readonly SeatingHistoryEntry[];
}

/** Throws when something given would not pass the solver's check. What did not change stays the same record. */
export function rebuildSeatingInput(input: SeatingSolverInput, options: InputRebuildOptions): SeatingSolverInput {
  const { students, request } = input;
  const { profileSnapshot = input.profileSnapshot, layout = input.layout } = options;
  const studentIds = selectKnownStudentIds(
    options.seatingRules
      ? eligibleStudentIds(students, options.seatingRules)
      : (options.studentIds ?? request.studentIds),
    students,
  );
  const { emptySeatZone = request.emptySeatZone } = options;
  const { emptySeatStrategy = request.emptySeatStrategy } = options;
  const rebuilt = parseSeatingSolverInput({
    request: {
      ...request,
      layoutVersionId: layout.layoutVersionId,
      studentIds,
      constraints: constraintsFor(input, options, layout, studentIds),
      ...profileUse(profileSnapshot),
      strategyWeights: options.strategyWeights ?? request.strategyWeights,
      emptySeatStrategy,
      emptySeatZone: emptySeatZone || undefined,
      seed: options.seed ?? request.seed,
      searchBudget: options.searchBudget ?? request.searchBudget,
    },
    students,
    layout,
    profileSnapshot,
    previousAssignments: options.previousAssignments,
    previousHistory: options.previousHistory,
  });
  // What the input had is checked already. The page would draw a copy of it anew.
  return {
    ...rebuilt,
    students,
    layout: options.layout ? rebuilt.layout : input.layout,
    profileSnapshot: options.profileSnapshot ? rebuilt.profileSnapshot : profileSnapshot,
    previousAssignments: rebuilt.previousAssignments ?? input.previousAssignments,
    previousHistory: rebuilt.previousHistory ?? input.previousHistory,
  };
}

/** With the rules and locks as the page has them now; what `options` says of them holds before. */
export const rebuildWithRuleSettings = (
  input: SeatingSolverInput,
  { customRules, temporaryLocks }: { customRules: readonly CustomSeatRule[]; temporaryLocks: readonly TemporaryLock[] },
  options: InputRebuildOptions = {},
): SeatingSolverInput => rebuildSeatingInput(input, { customRules, temporaryLocks, ...options });

function constraintsFor(
  { students, request }: SeatingSolverInput,
  options: InputRebuildOptions,
  layout: SeatLayout,
  studentIds: readonly string[],
): SeatingConstraint[] {
  const seated = new Set(studentIds);
  const { constraints } = request;
  const fixedSeats = Object.entries(options.fixedSeats ?? fixedSeatMap(constraints)).filter(([id]) => seated.has(id));

  const ofRules = options.customRules
    ? compileCustomRules(options.customRules, {
        students: students.filter(({ id }) => seated.has(id)),
        layout,
        now: options.ruleDate,
      }).constraints
    : constraints.filter(({ type, source }) => source === 'teacher' && !LISTED_TYPES.has(type));
  const locks = options.temporaryLocks
    ? temporaryLockConstraints(options.temporaryLocks)
    : constraints.filter(isTemporaryLockConstraint);
  // A lock waits for its students, and for the room that has its seat.
  const ofLocks = locks.filter(
    (lock) =>
      constraintStudentIds(lock).every((id) => seated.has(id)) &&
      (lock.type !== 'fixed_seat' || layout.seats.some(({ seatId }) => seatId === lock.parameters.seatId)),
  );

  return [
    ...SYSTEM_SEATING_CONSTRAINTS,
    ...notAdjacentConstraints(options.notAdjacentPairs ?? notAdjacentPairs(constraints)),
    ...fixedDeskMateConstraints(options.fixedDeskMatePairs ?? fixedDeskMatePairs(constraints)),
    ...fixedSeatConstraints(Object.fromEntries(fixedSeats)),
    ...ofRules,
    ...ofLocks,
  ];
}

/** These come from the lists of locks and pairs. */
const LISTED_TYPES: ReadonlySet<SeatingConstraintType> = new Set(['fixed_seat', 'not_adjacent', 'fixed_desk_mate']);

/** When everybody asked for has left the class, its first student alone. */
function selectKnownStudentIds(requested: readonly string[], students: readonly SeatingStudent[]): string[] {
  const roster = new Set(students.map(({ id }) => id));
  const known = [...new Set(requested)].filter((id) => roster.has(id));
  const [first] = students;
  return known.length === 0 && requested.length > 0 && first ? [first.id] : known;
}

/** Those who are seated now, in the order of the class. A rule is tested against them alone. */
export function studentsTakingPart({ students, request }: SeatingSolverInput): SeatingStudent[] {
  const seated = new Set(request.studentIds);
  return students.filter(({ id }) => seated.has(id));
}

/** The input with another history, or undefined when it is the same plans again. */
export function withUpdatedHistory(
  input: SeatingSolverInput,
  previousHistory: SeatingHistoryEntry[],
): SeatingSolverInput | undefined {
  const isSame = JSON.stringify(previousHistory) === JSON.stringify(input.previousHistory ?? []);
  return isSame ? undefined : { ...input, previousHistory };
}

/** Another seed than before. */
export function freshSeed(previous?: number): number {
  const [seed = 0] = crypto.getRandomValues(new Uint32Array(1));
  return seed === previous ? (seed + 1) >>> 0 : seed;
}

/** The profiles of those whom the page knows: a colleague may have added somebody since. */
export function profilesOfClass(
  snapshot: SeatingProfileSnapshot,
  students: readonly SeatingStudent[],
): SeatingProfileSnapshot {
  const roster = new Set(students.map(({ id }) => id));
  return { ...snapshot, students: snapshot.students.filter(({ studentId }) => roster.has(studentId)) };
}

// The lists of locks and pairs, read back from the rules that were made of them. Temporary locks have a list of their own.

const teacherRule = (
  type: SeatingConstraintType,
  id: string,
  parameters: SeatingConstraint['parameters'],
): SeatingConstraint => ({ id, type, strength: 'hard', weight: 0, parameters, enabled: true, source: 'teacher' });

/** The same two always in the same order; undefined when it is no pair. */
export function normalizeStudentPair(first: string, second: string): StudentPair | undefined {
  const [a = '', b = ''] = [first.trim(), second.trim()].sort(compareCodeUnits);
  return a && a !== b ? [a, b] : undefined;
}

const pairsFrom = (type: SeatingConstraintType) => (constraints: readonly SeatingConstraint[]) => {
  const pairs = new Map<string, StudentPair>();
  for (const rule of constraints) {
    const { studentAId, studentBId } = rule.parameters;
    const isListed = rule.type === type && rule.enabled && !isTemporaryLockConstraint(rule);
    if (!isListed || typeof studentAId !== 'string' || typeof studentBId !== 'string') continue;
    const pair = normalizeStudentPair(studentAId, studentBId);
    if (pair) pairs.set(JSON.stringify(pair), pair);
  }
  return [...pairs.values()];
};
export const notAdjacentPairs = pairsFrom('not_adjacent');
export const fixedDeskMatePairs = pairsFrom('fixed_desk_mate');

const constraintsFrom = (type: SeatingConstraintType, name: string) => (pairs: readonly StudentPair[]) =>
  pairs.flatMap((given) => {
    const [studentAId, studentBId] = normalizeStudentPair(...given) ?? [];
    return studentAId ? [teacherRule(type, `${name}-${studentAId}-${studentBId}`, { studentAId, studentBId })] : [];
  });
const notAdjacentConstraints = constraintsFrom('not_adjacent', 'not-adjacent');
const fixedDeskMateConstraints = constraintsFrom('fixed_desk_mate', 'fixed-desk-mate');

export function fixedSeatMap(constraints: readonly SeatingConstraint[]): FixedSeats {
  const fixed: FixedSeats = {};
  for (const rule of constraints) {
    const { studentId, seatId } = rule.parameters;
    const isListed = rule.type === 'fixed_seat' && rule.enabled && !isTemporaryLockConstraint(rule);
    if (isListed && typeof studentId === 'string' && typeof seatId === 'string') fixed[studentId] = seatId;
  }
  return fixed;
}

/** The lasting locks that keep these students where they sit. Whom a temporary one holds there stays free once it ends. */
export function locksToKeep(seats: FixedSeats, { request }: Pick<SeatingSolverInput, 'request'>): FixedSeats {
  const lasting = fixedSeatMap(request.constraints);
  const isHeldForNow = (studentId: string, seatId: string) =>
    request.constraints.some(
      (rule) =>
        isTemporaryLockConstraint(rule) &&
        rule.type === 'fixed_seat' &&
        rule.parameters.studentId === studentId &&
        rule.parameters.seatId === seatId,
    );
  const kept = Object.entries(seats).filter((one) => one[0] in lasting || !isHeldForNow(...one));
  return Object.fromEntries(kept);
}

const fixedSeatConstraints = (fixedSeats: FixedSeats): SeatingConstraint[] =>
  Object.entries(fixedSeats)
    .filter(([studentId, seatId]) => studentId && seatId)
    .sort(([a], [b]) => compareCollated(a, b))
    .map(([studentId, seatId]) => teacherRule('fixed_seat', `fixed-${studentId}-${seatId}`, { studentId, seatId }));

/**
 * What is remembered of the locks: those of the input, and those of children who are not seated now. A lock goes when its
 * seat is gone or has become somebody else's. `setUp` is the room as it will be again, when the input has an older one.
 */
export function fixedSeatsToKeep(
  stored: FixedSeats,
  { students, request, layout }: SeatingSolverInput,
  setUp?: SeatLayout,
): FixedSeats {
  const fixed = fixedSeatMap(request.constraints);
  const taken = new Set(Object.values(fixed));
  const seated = new Set(request.studentIds);
  const isIn = (room: SeatLayout | undefined, seatId: string) => room?.seats.some((seat) => seat.seatId === seatId);
  const waiting = students.flatMap(({ id }) => {
    const seatId = stored[id];
    if (!seatId || taken.has(seatId)) return [];
    const isKept = isIn(layout, seatId) ? !seated.has(id) : isIn(setUp, seatId);
    return isKept ? [[id, seatId]] : [];
  });
  return { ...Object.fromEntries(waiting), ...fixed };
}
