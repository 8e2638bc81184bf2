/*
 * Translates the teacher's rules and temporary locks into solver constraints, and keeps track of
 * when they end. For a rule, the way goes from the check of its expiry to the students it means,
 * and then to the compiler for its kind, which returns constraints or undefined. Locks take a
 * shorter way with ids of their own. After a save, the ids of the constraints in the plan lead
 * back to the rules and locks that made them, so the form of those ids matters on both sides.
 */
import { localDateString } from '#core/kit/calendar-days.ts';
import { randomUuidV4 } from '#core/random-uuid.ts';
import type {
  CustomSeatRule,
  RuleExpiry,
  StrategyToggles,
  StrategyWeights,
  TemporaryLock,
} from '#shell/preferences/model/seating-rules.ts';
import type { SeatingConstraint, SeatingConstraintType, SeatingStudent, SeatLayout } from './solver-records.ts';

// What the teacher asked for in her own rules and locks, as the solver reads it.

/** What presets and templates carry. */
export interface SeatRuleSettings {
  algorithmRules: StrategyToggles;
  algorithmWeights: StrategyWeights;
  customRules: CustomSeatRule[];
}

type RuleParameters = CustomSeatRule['condition']['parameters'];

/** Rules that a preset brought begin like this, and only those. */
export const PRESET_RULE_PREFIX = 'preset:seating:';
export const isPresetRule = ({ id }: Pick<CustomSeatRule, 'id'>): boolean => id.startsWith(PRESET_RULE_PREFIX);

/** For a rule or lock that the teacher adds. */
export const newTeacherRuleId = (): string => `teacher:seating:${randomUuidV4()}`;

/** The most pairs that one rule may mean. */
const PAIR_EXPANSION_LIMIT = 2000;

/**
 * A rule adds to at most one of these lists. One that means nobody, such as a zone for an academic
 * group without seated students, adds to none.
 */
interface CustomRuleCompilation {
  constraints: SeatingConstraint[];
  expiredRuleIds: string[];
  /** They can't apply now, as when a student that they name is not seated. */
  unsupportedRuleIds: string[];
}

interface RuleContext {
  /** Those who are seated. */
  students: readonly SeatingStudent[];
  layout: SeatLayout;
  now?: Date;
}

export function compileCustomRules(
  rules: readonly CustomSeatRule[],
  { students, layout, now = new Date() }: RuleContext,
): CustomRuleCompilation {
  const compiled: CustomRuleCompilation = { constraints: [], expiredRuleIds: [], unsupportedRuleIds: [] };
  const room = { students, layout, groupIds: physicalGroupIds(layout) };
  for (const rule of rules) {
    // Comes before the other checks, so an ended rule counts as expired even when its students are
    // gone.
    if (isExpired(rule, now)) {
      compiled.expiredRuleIds.push(rule.id);
      continue;
    }
    const constraints = constraintsOf(rule, room);
    // An empty list is truthy, so a rule that means nobody is not reported as unsupported. Only
    // undefined is.
    if (constraints) compiled.constraints.push(...constraints);
    else compiled.unsupportedRuleIds.push(rule.id);
  }
  return compiled;
}

/** The groups of desks, in the order of the seats. */
export const physicalGroupIds = ({ seats }: SeatLayout): string[] => [
  ...new Set(seats.flatMap(({ groupId }) => groupId || [])),
];

interface Room {
  students: readonly SeatingStudent[];
  layout: SeatLayout;
  groupIds: readonly string[];
}

/** Undefined when the rule can't apply. */
function constraintsOf(rule: CustomSeatRule, room: Room): SeatingConstraint[] | undefined {
  const { subject, condition } = rule;
  const known = new Set(room.students.map(({ id }) => id));
  // Without this a rule for three friends would quietly shrink to the two who are seated. Ids of
  // groups are not checked here, because they may name academic groups or groups of desks,
  // depending on the kind.
  if (subject.kind === 'student' && !subject.ids.every((id) => known.has(id))) return undefined;
  const targets = customRuleStudents(rule, room.students).map(({ id }) => id);
  // An unknown kind has no compiler, and the undefined that results marks the rule as unsupported.
  return CONDITIONS.get(condition.kind)?.({ rule, targets, parameters: condition.parameters, room });
}

/** In the order of the students. */
function customRuleStudents<Student extends Pick<SeatingStudent, 'id' | 'academicGroup'>>(
  { subject }: CustomSeatRule,
  students: readonly Student[],
): Student[] {
  // The order comes from the class and not from the rule, so a rule that names s4 and s1 still
  // gives the pair id 'rule:s1:s4'.
  if (subject.kind === 'class') return [...students];
  return students.filter(({ id, academicGroup }) =>
    subject.ids.includes(subject.kind === 'student' ? id : (academicGroup ?? '')),
  );
}

interface Condition {
  rule: CustomSeatRule;
  targets: string[];
  parameters: RuleParameters;
  room: Room;
}

/**
 * Undefined means that the rule can't apply, an empty list that it applies to nobody.
 */
type Compiler = (condition: Condition) => SeatingConstraint[] | undefined;

/**
 * A Map finds only the kinds listed here. On a plain object a kind such as 'constructor' would
 * reach an inherited function.
 */
const CONDITIONS: ReadonlyMap<string, Compiler> = new Map(
  Object.entries<Compiler>({
    'student-zone': inZone,
    'seat-zone': inZone,
    'minimum-distance': apart,
    'not-adjacent': apart,
    'group-together': (condition) => inGroups('group_together', condition),
    'group-separate': (condition) => inGroups('group_separate', condition),
    'group-capacity': groupSize,

    'group-rotation': ({ rule, targets, parameters }) =>
      targets.length < 2
        ? undefined
        : [
            constraint(rule, rule.id, 'group_rotation', {
              studentIds: targets,
              step: Math.max(1, Math.trunc(numberOr(parameters.step, 1))),
            }),
          ],

    'group-leader-anchor': ({ rule, targets, parameters, room }) => {
      // Takes exactly one student and a seat that is switched on. The result is a zone of a single
      // seat.
      const [studentId, ...others] = targets;
      const seatId = typeof parameters.seatId === 'string' ? parameters.seatId.trim() : '';
      const isThere = room.layout.seats.some((seat) => seat.seatId === seatId && seat.active);
      if (!studentId || others.length > 0 || !isThere) return undefined;
      return [constraint(rule, rule.id, 'student_zone', { studentId, seatIds: [seatId] })];
    },

    'minimize-changes': ({ rule, targets }) =>
      targets.length < 1 ? undefined : [constraint(rule, rule.id, 'minimize_changes', { studentIds: targets })],

    'staggered-rows': ({ rule, targets }) =>
      targets.length < 2 ? undefined : [constraint(rule, rule.id, 'staggered_rows', { studentIds: targets })],
  }),
);

function inZone({ rule, targets, parameters }: Condition) {
  const { zone, mode } = parameters;
  // `zones` may be one text or a list. The single `zone` counts only when `zones` is neither.
  const given = typeof parameters.zones === 'string' ? [parameters.zones] : parameters.zones;
  const place = {
    zones: distinctTexts(Array.isArray(given) ? given : [zone]),
    seatIds: distinctTexts(parameters.seatIds),
    rows: rowsOf(parameters),
  };
  // Zones, seats and rows may each be empty, but not all three, or the constraint would name no
  // place.
  if (Object.values(place).every((list) => list.length === 0)) return undefined;
  return targets.map((studentId) =>
    constraint(rule, `${rule.id}:${studentId}`, 'student_zone', {
      studentId,
      ...place,
      ...(mode === 'exclude' && { mode }),
    }),
  );
}

function apart({ rule, targets, parameters }: Condition) {
  // The pairs are counted before they are built, so a large class can't produce a flood of
  // constraints. 63 students give 1953 pairs and pass, 64 give 2016 and don't.
  const pairCount = (targets.length * (targets.length - 1)) / 2;
  if (targets.length < 2 || pairCount > PAIR_EXPANSION_LIMIT) return undefined;
  const wanted = Math.trunc(numberOr(parameters.minimumDistance, 2));
  const isNeighbourRule = rule.condition.kind === 'not-adjacent';
  const distance = {
    minimumDistance: isNeighbourRule ? Math.max(2, wanted) : Math.min(Math.max(wanted, 1), 20),
    metric: parameters.metric === 'logical' ? 'logical' : 'physical',
    includeDiagonals: parameters.includeDiagonals !== false,
  };
  // Pairs each student only with those further on, so no pair comes twice.
  return targets.flatMap((studentAId, index) =>
    targets.slice(index + 1).map((studentBId) =>
      constraint(rule, `${rule.id}:${studentAId}:${studentBId}`, 'minimum_distance', {
        studentAId,
        studentBId,
        ...distance,
      }),
    ),
  );
}

function inGroups(type: SeatingConstraintType, { rule, targets, parameters, room }: Condition) {
  const isByGroup = parameters.source === 'academic-group' || parameters.source === 'learning-group';
  // Only a rule for the whole class is split by academic group. Otherwise its students form one
  // group, whatever the source says.
  const groups = isByGroup && rule.subject.kind === 'class' ? academicGroups(room.students) : [targets];
  // Catches both a lone student and a class in which no academic group has two members.
  if (groups.flat().length < 2) return undefined;
  // The number in the id is the group's place in the list, from 1, and not its name.
  return groups.map((studentIds, index) => constraint(rule, `${rule.id}:${index + 1}`, type, { studentIds }));
}

/** Those of more than one student. */
function academicGroups(students: readonly SeatingStudent[]): string[][] {
  const names = new Set(students.flatMap(({ academicGroup }) => academicGroup ?? []));
  return [...names]
    .map((name) => students.filter(({ academicGroup }) => academicGroup === name).map(({ id }) => id))
    .filter(({ length }) => length > 1);
}

function groupSize({ rule, parameters, room }: Condition) {
  const { subject } = rule;
  // Here the ids of the subject are groups of desks, so the students it would select play no part.
  // A subject of students matches no group and makes the rule unsupported.
  const groupIds = room.groupIds.filter(
    (groupId) => subject.kind === 'class' || (subject.kind === 'group' && subject.ids.includes(groupId)),
  );
  const minimum = Math.max(0, Math.trunc(numberOr(parameters.minimum, 0)));
  // A minimum of 0 without a maximum would limit nothing.
  const isLimited = Number.isFinite(parameters.maximum) || minimum > 0;
  if (groupIds.length === 0 || !isLimited) return undefined;
  // A maximum below the minimum is raised to it: 5 and 3 become 5 and 5. Without a maximum, the
  // number of seats in the room stands in, switched-off ones included.
  const maximum = Math.max(minimum, Math.trunc(numberOr(parameters.maximum, room.layout.seats.length)));
  return groupIds.map((groupId) =>
    constraint(rule, `${rule.id}:${groupId}`, 'group_capacity', { groupId, minimum, maximum }),
  );
}

/** A preset's rule whose slider stands at 0 takes no part. Anywhere else a weight of 0 counts like 1. */
function constraint(
  rule: CustomSeatRule,
  id: string,
  type: SeatingConstraintType,
  parameters: SeatingConstraint['parameters'],
): SeatingConstraint {
  // Held between 0 and 1.5, with 1 when no usable number is given. The check of `enabled` below
  // relies on it not being negative.
  const weight = Math.min(Math.max(numberOr(rule.condition.parameters.weight, 1), 0), 1.5);
  return {
    id,
    type,
    strength: rule.strength === 'required' ? 'hard' : 'soft',
    weight,
    parameters,
    enabled: weight > 0 || !isPresetRule(rule),
    source: 'teacher',
  };
}

/**
 * Number.isFinite doesn't convert, so a text such as '3' gives the fallback, as do NaN and
 * Infinity.
 */
const numberOr = (value: unknown, fallback: number): number => (Number.isFinite(value) ? (value as number) : fallback);

function distinctTexts(value: unknown): string[] {
  const texts = (Array.isArray(value) ? value : []).filter((one) => typeof one === 'string');
  // Trimmed before the Set, so that ' front ' and 'front' count as one. Texts of mere spaces are
  // dropped last.
  return [...new Set(texts.map((text) => text.trim()))].filter(Boolean);
}

function rowsOf({ rows, row }: RuleParameters): number[] {
  const isRow = (value: unknown): value is number => Number.isInteger(value) && Number(value) > 0;
  // A list in `rows` wins over `row`, even an empty one. Numbers that aren't whole or lie below 1
  // are dropped, not rounded: [2, 0, 2, 1.5] leaves [2].
  return [...new Set<unknown>(Array.isArray(rows) ? rows : [row])].filter(isRow);
}

// Locks that end by themselves

const LOCK_PREFIX = 'temporary-lock:';
/**
 * Both the making of the constraint and the later search in the applied ids use this, so the two
 * can't drift apart.
 */
export const temporaryLockConstraintId = ({ id }: Pick<TemporaryLock, 'id'>): string => `${LOCK_PREFIX}${id}`;
export const isTemporaryLockConstraint = ({ id }: Pick<SeatingConstraint, 'id'>): boolean => id.startsWith(LOCK_PREFIX);

/**
 * Locks are hard and enabled whatever their weight, which is 0 here. An ended or incomplete lock
 * is left out without a report, unlike a rule.
 */
export function temporaryLockConstraints(locks: readonly TemporaryLock[], now: Date = new Date()): SeatingConstraint[] {
  return locks.flatMap((lock) => {
    const asked = isExpired(lock, now) ? undefined : wishOf(lock);
    const id = temporaryLockConstraintId(lock);
    return asked ? [{ id, strength: 'hard', weight: 0, enabled: true, source: 'teacher', ...asked }] : [];
  });
}

/**
 * Desk mates need two students. A fixed seat needs a seat and uses only the first student.
 */
function wishOf(lock: TemporaryLock): Pick<SeatingConstraint, 'type' | 'parameters'> | undefined {
  const [studentAId, studentBId] = lock.studentIds;
  if (lock.kind === 'fixed-desk-mate') {
    return studentAId && studentBId ? { type: 'fixed_desk_mate', parameters: { studentAId, studentBId } } : undefined;
  }
  const { seatId } = lock;
  return seatId && studentAId ? { type: 'fixed_seat', parameters: { studentId: studentAId, seatId } } : undefined;
}

// How rules and locks end

interface Ending {
  expiry?: RuleExpiry | undefined;
  lastAppliedSnapshotId?: string | undefined;
}

/** On its last day a rule still holds. */
export function isExpired({ expiry, lastAppliedSnapshotId }: Ending, now: Date = new Date()): boolean {
  switch (expiry?.kind) {
    case 'once':
      return Boolean(lastAppliedSnapshotId);
    case 'untilDate':
      // Compared as text, which for dates written like 2026-09-01 is also the order of the
      // calendar. On the day itself the two are equal, so the rule holds.
      return expiry.date < localDateString(now);
    case 'rotationsRemaining':
      return expiry.remaining <= 0;
    default:
      return false;
  }
}

/** After a save, which the snapshot stands for. `appliedIds` are the constraints of the plan that was saved. */
export function advanceCustomRuleExpiry(
  rules: readonly CustomSeatRule[],
  snapshotId: string,
  appliedIds?: ReadonlySet<string>,
): CustomSeatRule[] {
  const ids = appliedIds && [...appliedIds];
  // One rule can make many constraints, whose ids are its own or begin with it and a colon. The
  // colon keeps rule 'a' from claiming 'ab:s1'. Without applied ids each rule counts as having
  // taken part.
  const tookPart = ({ id }: CustomSeatRule) =>
    ids?.some((applied) => applied === id || applied.startsWith(`${id}:`)) ?? true;
  return rules.map((rule) => (tookPart(rule) ? usedOnce(rule, snapshotId) : rule));
}

export function advanceTemporaryLockExpiry(
  locks: readonly TemporaryLock[],
  snapshotId: string,
  appliedIds?: ReadonlySet<string>,
): TemporaryLock[] {
  // A lock makes at most one constraint, so its exact id is enough.
  const tookPart = (lock: TemporaryLock) => appliedIds?.has(temporaryLockConstraintId(lock)) ?? true;
  return locks.map((lock) => (tookPart(lock) ? usedOnce(lock, snapshotId) : lock));
}

/**
 * Returns the same object when nothing changes: without an expiry, with a date, or when this
 * snapshot was the last one counted. Otherwise it returns a copy and leaves the item as it was.
 */
function usedOnce<Item extends Ending>(item: Item, snapshotId: string): Item {
  const { expiry, lastAppliedSnapshotId } = item;
  if (!expiry || expiry.kind === 'untilDate' || lastAppliedSnapshotId === snapshotId) return item;
  if (expiry.kind === 'once') return { ...item, lastAppliedSnapshotId: snapshotId };
  const remaining = Math.max(0, expiry.remaining - 1);
  // The snapshot id is kept for rotations too, though isExpired ignores it there. It is what stops
  // a repeated call for the same save from taking off another rotation.
  return { ...item, expiry: { ...expiry, remaining }, lastAppliedSnapshotId: snapshotId };
}
