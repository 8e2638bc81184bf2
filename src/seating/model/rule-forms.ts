/*
 * Turns the teacher's form for a seating rule or a temporary lock into the record that is kept,
 * and such records back into text. On the way in, the ending and the wish are worked out
 * separately, and either one can hold the result back as null while something is missing. Numbers
 * are treated in two ways: distances and remaining counts are pulled into range, while group sizes
 * and steps that make no sense are refused. On the way out, the descriptions also cope with rules
 * that these forms cannot make, such as those for the whole class.
 */
import type { CustomSeatRule, RuleExpiry, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { isPresetRule, newTeacherRuleId } from './custom-rules.ts';
import { compareCodeUnits } from './seat-geometry.ts';
import { presetRuleLabel } from './strategy-presets.ts';

// The teacher's own rules and temporary locks: from what is filled in, and back into words.

export type OwnRuleKind =
  | 'student-zone'
  | 'group-leader-anchor'
  | 'minimum-distance'
  | 'group-together'
  | 'group-separate'
  | 'group-capacity'
  | 'group-rotation';

/**
 * The Record type demands a label for each kind, so a kind added to OwnRuleKind does not compile
 * until it has one here.
 */
export const OWN_RULE_KINDS: Readonly<Record<OwnRuleKind, string>> = {
  'student-zone': '指定学生（含小组长）进入区域',
  'group-leader-anchor': '指定学生/小组长固定到座位',
  'minimum-distance': '两名学生保持间距',
  'group-together': '两名学生安排在同组',
  'group-separate': '两名学生分到不同组',
  'group-capacity': '限制物理小组人数',
  'group-rotation': '学习小组整组轮换',
};

/**
 * Must agree with the cases of wishOf that use its pair: these kinds need two different students.
 */
export const isPairKind = (kind: OwnRuleKind): boolean =>
  kind === 'minimum-distance' || kind === 'group-together' || kind === 'group-separate';

export interface ExpiryForm {
  /**
   * 'never' exists only in the form; expiryOf turns it into undefined, and the rule then has no
   * expiry field.
   */
  kind: 'never' | RuleExpiry['kind'];
  date: string;
  remaining: number;
}

/** What was filled in for one kind of rule stays while another one is looked at. */
export interface RuleForm {
  /**
   * Decides which of the fields below wishOf reads; the others are ignored, whatever they hold.
   */
  kind: OwnRuleKind;
  strength: CustomSeatRule['strength'];
  studentA: string;
  studentB: string;
  members: readonly string[];
  step: number;
  seatId: string;
  zone: string;
  distance: number;
  groupId: string;
  minimum: number;
  maximum: number;
  expiry: ExpiryForm;
}

/**
 * Not yet a rule: ruleFromForm gives null until a student and a zone are chosen.
 */
export const EMPTY_RULE_FORM: RuleForm = {
  kind: 'student-zone',
  strength: 'required',
  studentA: '',
  studentB: '',
  members: [],
  step: 1,
  seatId: '',
  zone: '',
  distance: 2,
  groupId: '',
  minimum: 0,
  maximum: 8,
  expiry: { kind: 'never', date: '', remaining: 3 },
};

export interface LockForm {
  kind: TemporaryLock['kind'];
  studentA: string;
  studentB: string;
  seatId: string;
  expiry: ExpiryForm;
}

export const EMPTY_LOCK_FORM: LockForm = {
  kind: 'fixed-seat',
  studentA: '',
  studentB: '',
  seatId: '',
  expiry: { kind: 'once', date: '', remaining: 3 },
};

export const LEAST_DISTANCE = 2;
export const MOST_DISTANCE = 20;
/** A rule or lock applies to no more saves. */
export const MOST_REMAINING = 50;

/**
 * Drops the fraction, then clamps: for 2 to 20, 7.9 becomes 7 and 99 becomes 20. NaN, as from an
 * emptied number field, counts as 0 and so ends at the least.
 */
const within = (value: number, least: number, most: number) => Math.min(Math.max(Math.trunc(value) || 0, least), most);

/** Undefined for one without end, null while its day is missing. */
function expiryOf({ kind, date, remaining }: ExpiryForm): RuleExpiry | undefined | null {
  // Callers must tell undefined from null: a rule may go without an end, but a missing day has to
  // stop it.
  if (kind === 'never') return undefined;
  if (kind === 'untilDate') return date ? { kind, date } : null;
  return kind === 'once' ? { kind } : { kind, remaining: within(remaining, 1, MOST_REMAINING) };
}

/** Null while something is missing. */
export function ruleFromForm(form: RuleForm): CustomSeatRule | null {
  const expiry = expiryOf(form.expiry);
  const meant = wishOf(form);
  if (expiry === null || !meant) return null;
  // Sorting the ids makes the choice of A and B, or the order in which members were ticked,
  // irrelevant to the rule.
  return {
    id: newTeacherRuleId(),
    subject: { kind: form.kind === 'group-capacity' ? 'group' : 'student', ids: [...meant.ids].sort(compareCodeUnits) },
    condition: { kind: form.kind, parameters: meant.parameters },
    strength: form.strength,
    ...(expiry && { expiry }),
  };
}

/**
 * The ids and parameters for the chosen kind, or undefined while a field it needs is empty or out
 * of range.
 */
function wishOf(form: RuleForm): { ids: string[]; parameters: CustomSeatRule['condition']['parameters'] } | undefined {
  const { studentA, studentB, members, seatId, zone, groupId, minimum, maximum } = form;
  // Picking the same student twice counts as no pair, so all three pair kinds stay incomplete.
  const pair = studentA && studentB && studentA !== studentB ? [studentA, studentB] : undefined;
  switch (form.kind) {
    case 'student-zone':
      return studentA && zone ? { ids: [studentA], parameters: { zone } } : undefined;
    case 'group-leader-anchor':
      return studentA && seatId ? { ids: [studentA], parameters: { seatId } } : undefined;
    case 'minimum-distance': {
      const minimumDistance = within(form.distance, LEAST_DISTANCE, MOST_DISTANCE);
      return pair && { ids: pair, parameters: { minimumDistance, metric: 'physical', includeDiagonals: true } };
    }
    case 'group-together':
    case 'group-separate':
      return pair && { ids: pair, parameters: {} };
    case 'group-capacity': {
      // Refused rather than clamped: 3 to 2 is no range, while 0 to 0 is one. The integer check
      // also keeps out NaN.
      const isRange = Number.isInteger(minimum) && Number.isInteger(maximum) && minimum >= 0 && maximum >= minimum;
      return groupId && isRange ? { ids: [groupId], parameters: { minimum, maximum } } : undefined;
    }
    case 'group-rotation': {
      const isStep = Number.isInteger(form.step) && form.step >= 1;
      // A single member does not make a group, so at least two are needed.
      return members.length > 1 && isStep ? { ids: [...members], parameters: { step: form.step } } : undefined;
    }
  }
}

/**
 * Null while something is missing. The students stay in the order chosen, unlike those of a rule.
 */
export function lockFromForm({ kind, studentA, studentB, seatId, expiry: ending }: LockForm): TemporaryLock | null {
  const expiry = expiryOf(ending);
  // Stops at undefined as well as null: a lock must have an end, so 'never' yields no lock.
  if (!expiry || !studentA) return null;
  const lock = { id: newTeacherRuleId(), expiry };
  if (kind === 'fixed-seat') return seatId ? { ...lock, kind, studentIds: [studentA], seatId } : null;
  return studentB && studentB !== studentA ? { ...lock, kind, studentIds: [studentA, studentB] } : null;
}

// In words

type Names = ReadonlyMap<string, string>;
/**
 * An id without a name is still shown, so a rule about a student who is no longer listed stays
 * recognisable.
 */
const namesOf = (ids: readonly string[], names: Names) =>
  ids.map((id) => names.get(id) ?? `未匹配学生（${id}）`).join('、');

/** `names` by student. Groups, zones and seats are named as they stand. */
export function describeCustomRule(rule: CustomSeatRule, names: Names): string {
  const { subject, condition, strength } = rule;
  const { kind, parameters } = condition;
  // A rule without ids is read as one for the whole class.
  const who = subject.ids.length === 0 ? '全班' : namesOf(subject.ids, names);
  const wish = strength === 'required' ? '必须' : '尽量';
  switch (kind) {
    case 'student-zone': {
      const zones = Array.isArray(parameters.zones) ? parameters.zones.join('/') : '';
      // || rather than ??, so that an empty zone also gives way to the list: zones of front and
      // middle read front/middle. The forms here fill in only zone.
      return `${who} · ${parameters.mode === 'exclude' ? '避开' : '安排到'} ${parameters.zone || zones || '指定区域'}`;
    }
    case 'minimum-distance':
      return `${who} · 座位至少间隔 ${parameters.minimumDistance ?? 2} 格`;
    case 'group-together':
      return `${who} · ${wish}安排在同一物理小组`;
    case 'group-separate':
      return `${who} · ${wish}分到不同物理小组`;
    case 'group-rotation':
      return `${who} · 整组轮到下一物理小组，保留组内座序`;
    case 'group-leader-anchor':
      return `${who} · 锚定座位 ${parameters.seatId ?? '未选择'}`;
    case 'group-capacity':
      // The ids are those of groups, so they are not looked up among the students. ?? keeps a
      // maximum of 0 as a number; only a missing one reads as unlimited.
      return `物理小组 ${subject.ids.join('、')} · 人数 ${parameters.minimum ?? 0}–${parameters.maximum ?? '不限'}`;
    default:
      // Kinds that the forms do not offer end here: a preset has its own label, and anything else
      // shows its bare kind.
      return `${who} · ${isPresetRule(rule) ? presetRuleLabel(rule) : kind}`;
  }
}

export const describeLock = ({ studentIds, ...lock }: TemporaryLock, names: Names): string =>
  `${namesOf(studentIds, names)} ${lock.kind === 'fixed-seat' ? `锁定在 ${lock.seatId}` : '固定同桌'}`;

export const lockedNames = ({ studentIds }: TemporaryLock, names: Names): string => namesOf(studentIds, names);

/** When a rule or lock ends; an empty text for one that stays. `pending` is what one is called that waits for its save. */
export function describeExpiry(
  { expiry, lastAppliedSnapshotId }: Pick<CustomSeatRule, 'expiry' | 'lastAppliedSnapshotId'>,
  pending: string,
): string {
  // Only 'once' looks at the snapshot id. A rule without an expiry falls through to the empty
  // text.
  switch (expiry?.kind) {
    case 'once':
      return lastAppliedSnapshotId ? '已执行' : pending;
    case 'untilDate':
      return `至 ${expiry.date}`;
    case 'rotationsRemaining':
      return `剩余 ${expiry.remaining} 次`;
    default:
      return '';
  }
}
