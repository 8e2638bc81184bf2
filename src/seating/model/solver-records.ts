/*
 * Defines the solver's input and result as zod schemas and derives the TypeScript types from them,
 * so that check and type cannot drift apart. An input is parsed into a cleaned copy, with ids
 * trimmed and defaults filled in, or refused with an error. A result gets its seed and version
 * added and is then checked for agreement between its status and its content. Stored layouts and
 * history entries go through the same schemas but give undefined instead of an error. Rule
 * parameters stay unknown in the schema, and the small readers at the end take them out one by
 * one.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { SEATING_PROFILE_POLICY, SEATING_SNAPSHOT_ID_PATTERN } from '#roster/contract/private-profile.ts';

// What the solver is given and what it answers. An input travels to the worker and is checked there too: it may hold
// earlier plans from the browser's storage or the account.

const SOLVER_VERSION = 'seating-mrv-v5';
/**
 * A longer history is refused, not cut, so whoever builds an input has to keep to this number.
 */
export const MOST_HISTORY_ENTRIES = 20;

/**
 * The trim comes before the length check, so '   ' becomes empty and is refused. Lists are checked
 * for duplicates after their items are parsed, so 'a' and ' a ' count as the same id.
 */
const idText = z.string().check(z.trim(), z.minLength(1));
/**
 * Both ends are allowed values. Fractions are refused, and without `most` the limit is the largest
 * integer that a number holds exactly.
 */
const whole = (least: number, most = Number.MAX_SAFE_INTEGER) => z.int().check(z.minimum(least), z.maximum(most));
/**
 * Only times that end in Z pass; '2026-05-01T08:00:00' is refused, and so is one with an offset
 * such as +08:00.
 */
const utcTime = z.iso.datetime();

/** No two of these alike in what `part` takes of them. */
const unique = <Item>(part: (item: Item) => unknown, error: string, path?: PropertyKey[]) =>
  z.refine<Item[]>((list) => new Set(list.map(part)).size === list.length, { error, ...(path && { path }) });

/**
 * `_default` steps in for a missing key only, while null is let through by `nullable`; gender and
 * group therefore end as null in both cases. The status goes through a transform because null has
 * to become ATTENDING too. Keys not listed here are dropped.
 */
const seatingStudent = z.object({
  id: idText,
  displayName: idText,
  /** Only for those who read it. */
  studentNo: z.optional(z.string()),
  gender: z._default(z.nullable(z.enum(['M', 'F'])), null),
  academicGroup: z._default(z.nullable(trimmedText(100)), null),
  enrollmentStatus: z.pipe(
    z.nullish(z.enum(['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'])),
    z.transform((status) => status ?? 'ATTENDING'),
  ),
});
/**
 * The type of the value after parsing: gender, group and status are present there even when the
 * raw student left them out.
 */
export type SeatingStudent = z.output<typeof seatingStudent>;

/**
 * x and y count from 0, row and column from 1, so the two pairs must not be mixed. `groupId` may
 * be null but has to be given.
 */
const seatNode = z.object({
  seatId: idText,
  /** Where it stands: an aisle takes a place too. */
  x: whole(0),
  y: whole(0),
  row: whole(1),
  column: whole(1),
  active: z.boolean(),
  orientation: z.enum(['front', 'back', 'left', 'right']),
  zone: idText,
  /** The desks that stand together. */
  groupId: z.nullable(idText),
});
export type SeatNode = z.output<typeof seatNode>;

/**
 * Seat ids are unique within a layout, so a Map keyed by `seatId` holds every seat. Seats that are
 * not active count towards the minimum of one as well.
 */
const seatLayout = z.object({
  layoutVersionId: idText,
  width: whole(1),
  height: whole(1),
  seats: z.array(seatNode).check(
    z.minLength(1),
    unique(({ seatId }) => seatId, 'SeatNode.seatId 必须唯一'),
  ),
});
export type SeatLayout = z.output<typeof seatLayout>;

/** The roster's own check asks for a snapshot that still runs. One that ends while seats are worked out serves as well. */
const profileSnapshot = z.object({
  snapshotId: z.string().check(z.regex(SEATING_SNAPSHOT_ID_PATTERN)),
  policyVersion: z.literal(SEATING_PROFILE_POLICY),
  generatedAt: utcTime,
  expiresAt: utcTime,
  coverage: z.object({
    studentsTotal: whole(0),
    studentsWithProfile: whole(0),
    valuesPresent: whole(0),
    valuesPossible: whole(0),
  }),
  students: z
    .array(
      z.object({
        studentId: idText,
        features: z.object({
          heightCm: z.nullable(z.number().check(z.minimum(80), z.maximum(220))),
          frontSeatNeed: z.nullable(z.enum(['NONE', 'PREFER', 'REQUIRED'])),
          talkingTendency: z.nullable(z.enum(['LOW', 'MEDIUM', 'HIGH'])),
        }),
      }),
    )
    .check(unique(({ studentId }) => studentId, '画像快照中的 studentId 必须唯一')),
});
export type SeatingProfileSnapshot = z.output<typeof profileSnapshot>;
/**
 * Each feature has to be present but may be null, so readers must deal with null and not with
 * undefined.
 */
export type SeatingProfileFeatures = SeatingProfileSnapshot['students'][number]['features'];

/**
 * `parameters` is open because each type of rule uses keys of its own. A wrong parameter passes
 * this schema and is met only by the readers below, which treat it as not given. Disabled rules
 * pass too, so whoever applies the list has to filter it.
 */
const seatingConstraint = z.object({
  id: idText,
  type: z.enum([
    'fixed_seat',
    'not_adjacent',
    'fixed_desk_mate',
    'minimum_distance',
    'student_zone',
    'group_together',
    'group_separate',
    'group_capacity',
    'group_rotation',
    'minimize_changes',
    'staggered_rows',
    'seat_active',
    'capacity',
    'one_student_one_seat',
  ]),
  /** Hard rules must hold, soft ones count in the score. */
  strength: z.enum(['hard', 'soft']),
  weight: z.number().check(z.minimum(0)),
  parameters: z.record(z.string(), z.unknown()),
  enabled: z.boolean(),
  source: z.enum(['teacher', 'system']),
});
export type SeatingConstraint = z.output<typeof seatingConstraint>;
export type SeatingConstraintType = SeatingConstraint['type'];

/**
 * Strategy weights may be negative, unlike the weight of a rule, which starts at 0.
 */
const strategyWeight = z.number().check(z.minimum(-1.5), z.maximum(1.5));
/**
 * All the strategy weights are required: a request without one of them is refused, not filled in.
 * The list of student ids may be empty but holds no id twice. The seed fits an unsigned 32-bit
 * number, and a search budget of 0 is refused.
 */
const seatingRequest = z.object({
  spaceId: idText,
  layoutVersionId: idText,
  studentIds: z.array(idText).check(unique((id) => id, 'studentIds 必须唯一，确保一人一座的输入不重复')),
  profileSnapshotId: z.nullable(idText),
  constraints: z.array(seatingConstraint),
  strategy: z.object({ id: idText, version: idText }),
  strategyWeights: z.object({
    talking: strategyWeight,
    vision: strategyWeight,
    height: strategyWeight,
    genderBalance: strategyWeight,
    gradePlacement: strategyWeight,
    previousSeat: strategyWeight,
    previousNeighbor: strategyWeight,
    previousGroup: strategyWeight,
    groupBalance: strategyWeight,
  }),
  emptySeatStrategy: z.optional(z.enum(['back', 'scatter', 'zone'])),
  emptySeatZone: z.optional(trimmedText(64)),
  seed: whole(0, 4_294_967_295),
  searchBudget: whole(1, 100_000),
});
export type SeatingRequest = z.output<typeof seatingRequest>;
export type EmptySeatStrategy = NonNullable<SeatingRequest['emptySeatStrategy']>;

const seatAssignment = z.object({
  studentId: idText,
  seatId: idText,
  locked: z.boolean(),
  source: z.enum(['fixed-seat', 'seeded-generator', 'profile-aware-generator']),
});
export type SeatAssignment = z.output<typeof seatAssignment>;
/**
 * The least that is needed to say who sits where. Full assignments and the shorter ones in a
 * history entry both fit it.
 */
export type Seated = Pick<SeatAssignment, 'studentId' | 'seatId'>;

/**
 * An entry brings its own layout, because its seat ids belong to that room, which need not be the
 * room of the request. `locked` and `source` are dropped from its assignments.
 */
const historyEntry = z.object({
  id: z.optional(idText),
  createdAt: z.optional(utcTime),
  layout: seatLayout,
  assignments: z.array(z.object({ studentId: idText, seatId: idText })),
});
export type SeatingHistoryEntry = z.output<typeof historyEntry>;

/**
 * The fields are parsed first, then the checks at the end compare them with each other, so they
 * see trimmed ids. A snapshot and its id come together or not at all: a null snapshot needs a null
 * `profileSnapshotId`, and either one alone is refused.
 */
const solverInput = z
  .object({
    request: seatingRequest,
    students: z.array(seatingStudent).check(
      z.minLength(1),
      unique(({ id }) => id, '输入名册中的 Student.id 必须唯一'),
    ),
    layout: seatLayout,
    profileSnapshot: z.nullable(profileSnapshot),
    /** The plan that the new one is compared with. */
    previousAssignments: z.optional(z.array(seatAssignment)),
    /** Newest first. */
    previousHistory: z.optional(z.array(historyEntry).check(z.maxLength(MOST_HISTORY_ENTRIES))),
  })
  .check(
    z.refine(({ request, layout }) => request.layoutVersionId === layout.layoutVersionId, {
      error: '请求的布局版本必须与输入布局一致',
      path: ['request', 'layoutVersionId'],
    }),
    z.refine(({ request, profileSnapshot }) => request.profileSnapshotId === (profileSnapshot?.snapshotId ?? null), {
      error: '请求的画像快照标识必须与输入快照一致',
      path: ['request', 'profileSnapshotId'],
    }),
    z.refine(
      ({ profileSnapshot, students }) => {
        // The roster is the list of students in the input, not the ids selected in the request.
        // The rule runs one way: a student without a profile is fine, a profile without a student
        // is not.
        const roster = new Set(students.map(({ id }) => id));
        // Without a snapshot the chain gives undefined, which `?? true` turns into a pass. An
        // empty list of profiles passes as well.
        return profileSnapshot?.students.every(({ studentId }) => roster.has(studentId)) ?? true;
      },
      { error: '画像快照不得包含当前名册之外的学生', path: ['profileSnapshot', 'students'] },
    ),
  );
export type SeatingSolverInput = z.output<typeof solverInput>;

/**
 * `reason` and `suggestion` must hold text, so a conflict with a blank one makes the whole result
 * fail its check. The lists of students and seats may be empty.
 */
const seatingConflict = z.object({
  code: z.enum([
    'student-not-found',
    'capacity',
    'fixed-seat-missing',
    'fixed-seat-unavailable',
    'fixed-seat-conflict',
    'fixed-student-conflict',
    'fixed-student-not-selected',
    'malformed-fixed-seat',
    'non-adjacent-conflict',
    'fixed-desk-mate-conflict',
    'minimum-distance-conflict',
    'student-zone-conflict',
    'group-capacity-conflict',
    'group-rotation-conflict',
    'minimum-change-conflict',
    'staggered-row-conflict',
    'search-budget-exhausted',
  ]),
  ruleId: idText,
  studentIds: z.array(idText),
  seatIds: z.array(idText),
  reason: idText,
  suggestion: idText,
});
export type SeatingConflict = z.output<typeof seatingConflict>;
export type SeatingConflictCode = SeatingConflict['code'];

/**
 * The weight has no upper limit because the weight of a rule has none, and it may fall to -1.5 as
 * strategy weights do. The penalty is never below 0, so a minus sign can only sit in the weight.
 */
const scoreItem = z.object({
  id: idText,
  label: idText,
  weight: z.number().check(z.minimum(-1.5)),
  penalty: z.number().check(z.minimum(0)),
  detail: idText,
});
export type ScoreItem = z.output<typeof scoreItem>;

const softViolation = z.object({ constraintId: idText, reason: idText });
export type SoftViolation = z.output<typeof softViolation>;

/**
 * Ties the status to the rest: a feasible result has at least one assignment, the other two have
 * none, and an infeasible one also needs a conflict and a suggestion. Each of these checks has the
 * form "not this status, or the condition holds", so it passes for the other statuses. A student
 * or a seat that appears twice makes the Set smaller than the list.
 */
const seatingResult = z
  .object({
    /** Budget-exhausted: neither a plan was found nor the proof that there is none. */
    status: z.enum(['feasible', 'infeasible', 'budget-exhausted']),
    assignments: z.array(seatAssignment),
    score: z.optional(z.number()),
    scoreBreakdown: z.optional(z.array(scoreItem)),
    satisfiedConstraints: z.array(idText),
    softViolations: z.array(softViolation),
    explanations: z.array(idText),
    conflicts: z.optional(z.array(seatingConflict)),
    suggestions: z.optional(z.array(idText)),
    seed: whole(0),
    solverVersion: idText,
  })
  .check(
    ...[
      { part: 'studentId' as const, error: '排座结果不得为同一学生分配多个座位' },
      { part: 'seatId' as const, error: '排座结果不得让多个学生占用同一座位' },
    ].map(({ part, error }) =>
      z.refine<{ assignments: SeatAssignment[] }>(
        ({ assignments }) => new Set(assignments.map((one) => one[part])).size === assignments.length,
        { error, path: ['assignments'] },
      ),
    ),
    z.refine(({ status, assignments }) => status !== 'feasible' || assignments.length > 0, {
      error: '可行结果必须包含座位分配',
      path: ['assignments'],
    }),
    z.refine(({ status, assignments }) => status !== 'infeasible' || assignments.length === 0, {
      error: '不可行结果不得携带伪成功座位分配',
      path: ['assignments'],
    }),
    z.refine(({ status, assignments }) => status !== 'budget-exhausted' || assignments.length === 0, {
      error: '尚未判定结果不得携带未经完整求解确认的座位分配',
      path: ['assignments'],
    }),
    z.refine(({ status, conflicts }) => status !== 'infeasible' || Boolean(conflicts?.length), {
      error: '不可行结果必须返回可定位的冲突',
      path: ['conflicts'],
    }),
    z.refine(({ status, suggestions }) => status !== 'infeasible' || Boolean(suggestions?.length), {
      error: '不可行结果必须返回可执行的处理建议',
      path: ['suggestions'],
    }),
  );
export type SeatingResult = z.output<typeof seatingResult>;
export type SeatingResultStatus = SeatingResult['status'];

/** Everything that is wrong, each with its place, in one text: the page shows it as it comes. */
function parsed<Schema extends z.core.$ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  // The text given here serves only issues that bring none of their own, so the messages of the
  // refinements above are kept. A search budget of 0 becomes 数据无效（request.searchBudget）.
  const { data, error } = z.safeParse(schema, value, { error: () => '数据无效' });
  if (!error) return data;
  // An issue with the value as a whole has an empty path, so null as input gives empty brackets.
  throw new Error(error.issues.map(({ message, path }) => `${message}（${path.join('.')}）`).join('；'));
}

/**
 * Callers must go on with the returned value: only that copy has the trimmed ids and the defaults.
 */
export const parseSeatingSolverInput = (value: unknown): SeatingSolverInput => parsed(solverInput, value);
/**
 * Checks one student alone. That ids differ from each other is a rule of the list in the solver
 * input and is not tested here.
 */
export const parseSeatingStudent = (value: unknown): SeatingStudent => parsed(seatingStudent, value);

/** What was stored earlier, or undefined when it is damaged. */
export const readStoredLayout = (value: unknown): SeatLayout | undefined => seatLayout.safeParse(value).data;
/**
 * A damaged layout inside an entry makes the whole entry undefined, since a plan cannot be read
 * without its room.
 */
export const readStoredHistoryEntry = (value: unknown): SeatingHistoryEntry | undefined =>
  historyEntry.safeParse(value).data;

/** Every result leaves the solver through here. */
export const finalizeSeatingResult = (
  { request }: SeatingSolverInput,
  result: Omit<SeatingResult, 'seed' | 'solverVersion'>,
): SeatingResult => parsed(seatingResult, { ...result, seed: request.seed, solverVersion: SOLVER_VERSION });

// Parameters come from stored rules. What is no text, no list or no number counts as not given.

export const isFilledText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

/**
 * The text comes back as it was stored: ' c ' keeps its spaces, while '  ' counts as not given.
 */
export function stringParameter({ parameters }: SeatingConstraint, key: string): string | undefined {
  const value = parameters[key];
  return isFilledText(value) ? value : undefined;
}

/**
 * Bad items are dropped one by one, so ['a', ' ', 3] gives ['a']. A single text in place of a list
 * gives an empty list.
 */
export function stringListParameter({ parameters }: SeatingConstraint, key: string): string[] {
  const value = parameters[key];
  return Array.isArray(value) ? value.filter(isFilledText) : [];
}

/**
 * `Number.isFinite` converts nothing, so '3', NaN and Infinity all give the fallback. Zero and
 * negative numbers are returned, so a caller that needs a range has to check it.
 */
export function numberParameter({ parameters }: SeatingConstraint, key: string, fallback: number): number {
  const value = parameters[key];
  return Number.isFinite(value) ? (value as number) : fallback;
}

/** Everybody whom a rule names. */
export function constraintStudentIds(constraint: SeatingConstraint): string[] {
  const single = ['studentId', 'studentAId', 'studentBId'].map((key) => stringParameter(constraint, key));
  // Ids from the list come first, then the single ones in the order above, and the Set keeps the
  // first of each. With the list a, b and `studentAId` b the answer is a, b.
  return [...new Set([...stringListParameter(constraint, 'studentIds'), ...single.filter((id) => id !== undefined)])];
}

/**
 * The one place that decides which rules count as hard; the filters by type below build on it and
 * keep the order of the request.
 */
export const enabledHardConstraints = ({ request }: SeatingSolverInput): SeatingConstraint[] =>
  request.constraints.filter(({ enabled, strength }) => enabled && strength === 'hard');

/**
 * Takes the type first and the input later, so that a reader for one type can be made once and
 * exported.
 */
const hardConstraintsOf = (type: SeatingConstraintType) => (input: SeatingSolverInput) =>
  enabledHardConstraints(input).filter((constraint) => constraint.type === type);

export const hardNotAdjacentConstraints = hardConstraintsOf('not_adjacent');
export const hardFixedDeskMateConstraints = hardConstraintsOf('fixed_desk_mate');

/** Who must sit where, as pairs of student and seat. */
export const hardFixedSeats = (input: SeatingSolverInput): [string, string][] =>
  hardConstraintsOf('fixed_seat')(input).flatMap((constraint) => {
    // A rule that lacks the student or the seat gives no pair and no error here. Pairs are not
    // compared with each other: two rules for one student give two pairs, and a Map built from
    // them would keep only the last.
    const studentId = stringParameter(constraint, 'studentId');
    const seatId = stringParameter(constraint, 'seatId');
    return studentId && seatId ? [[studentId, seatId] as [string, string]] : [];
  });
