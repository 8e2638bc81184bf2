/*
 * Saves seating rules under a name and carries them to another class. One walker, `mapRuleIds`,
 * visits the ids in a rule, and both collecting and rewriting go through it, so they agree on what
 * an id is. Mapping first collects the references, then looks each up in the target class, and
 * copies the settings with the new ids only if none is left open. The functions return new lists
 * and report refusals as values, leaving what they were given unchanged.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import type { CustomSeatRule, SeatingRuleTemplate } from '#shell/preferences/model/seating-rules.ts';
import type { SeatRuleSettings } from './custom-rules.ts';
import { compareCodeUnits, compareCollated } from './seat-geometry.ts';
import { seatLabelOf } from './seat-grid.ts';
import type { SeatingStudent, SeatLayout } from './solver-records.ts';

// Rules saved under a name, for other classes too. There every id that a rule names needs a counterpart; names are never
// used to guess one.

export const SEAT_RULE_TEMPLATE_LIMIT = 12;
/**
 * Counted by string length after trimming, so blanks at the ends do not use it up.
 */
export const SEAT_RULE_TEMPLATE_NAME_MAX = 40;
const LONGEST_ID = 64;

export type SeatRuleTemplate = SeatingRuleTemplate;
export type ReferenceKind = 'student' | 'group' | 'seat';

/** Somebody or something that a rule names. */
export interface TemplateIdReference {
  /**
   * Kind and trimmed id, such as `student:a`. A student and a group with the same id therefore
   * stay apart.
   */
  key: string;
  kind: ReferenceKind;
  sourceId: string;
}

export interface UnresolvedTemplateReference extends TemplateIdReference {
  /**
   * No choice was made, the choice is not in the class, or several references ended at the same
   * target.
   */
  reason: 'mapping-required' | 'target-not-found' | 'duplicate-target';
}

export interface TemplateIdentity {
  id: string;
  name: string;
}

/**
 * Where `groups` or `seats` is left out, the class offers none, and references of that kind stay
 * unresolved.
 */
export interface TemplateTargetClass {
  id: string;
  name: string;
  students: readonly TemplateIdentity[];
  groups?: readonly TemplateIdentity[];
  seats?: readonly TemplateIdentity[];
}

/** Ids of the target by the key of the reference. */
export type ReferenceMapping = Readonly<Record<string, string>>;

export interface TemplateMapping {
  /** Null while anything is unresolved. */
  template: SeatRuleSettings | null;
  /**
   * Also filled while `template` is null, with what has been settled so far. References that clash
   * are not in it.
   */
  mappedIds: ReferenceMapping;
  unresolved: UnresolvedTemplateReference[];
}

export const templateReferenceKey = (kind: ReferenceKind, id: string): string => `${kind}:${id}`;

/**
 * Case is ignored and the whole name must fit. Only students may have something in between, as in
 * `studentBId`; `seat` alone names nothing.
 */
export function referenceKindOfParameter(name: string): ReferenceKind | undefined {
  if (/^student\w*ids?$/i.test(name)) return 'student';
  return /^groupids?$/i.test(name) ? 'group' : /^seatids?$/i.test(name) ? 'seat' : undefined;
}

/** Rewrites every id that a rule names. All that is no id stays. */
function mapRuleIds(rule: CustomSeatRule, mapId: (kind: ReferenceKind, id: string) => string): CustomSeatRule {
  const { subject, condition, expiry } = rule;
  const parameters = Object.entries(condition.parameters).map(([name, value]) => {
    const kind = referenceKindOfParameter(name);
    // Numbers, flags and other values that are no text pass through, as does everything under a
    // parameter that names no ids.
    const mapOne = <Value>(one: Value) => (kind && typeof one === 'string' ? mapId(kind, one) : one);
    return [name, Array.isArray(value) ? value.map(mapOne) : mapOne(value)];
  });
  const { kind } = subject;
  // The ids of a class subject are copied but not mapped, since a class is no kind of reference.
  // The lists of ids are new ones, so a copy can be edited alone.
  return {
    ...rule,
    subject: { ...subject, ids: kind === 'class' ? [...subject.ids] : subject.ids.map((id) => mapId(kind, id)) },
    condition: { ...condition, parameters: Object.fromEntries(parameters) },
    ...(expiry && { expiry: { ...expiry } }),
  };
}

export function collectTemplateIdReferences({
  customRules,
}: Pick<SeatRuleSettings, 'customRules'>): TemplateIdReference[] {
  const references = new Map<string, TemplateIdReference>();
  for (const rule of customRules) {
    // The walker is used only to visit: each id is handed back as it is and the rewritten rule is
    // dropped.
    mapRuleIds(rule, (kind, id) => {
      const sourceId = id.trim();
      const key = templateReferenceKey(kind, sourceId);
      // The key makes `' a '` and `a` one entry. An id of blanks alone is no reference and needs
      // no target.
      if (sourceId) references.set(key, { key, kind, sourceId });
      return id;
    });
  }
  return [...references.values()].sort(byKind);
}

const byKind = (a: TemplateIdReference, b: TemplateIdReference) =>
  compareCodeUnits(a.kind, b.kind) || compareCollated(a.sourceId, b.sourceId);

/** A deep copy, with the ids of another class where there are any. */
export const copyRuleSettings = (
  { algorithmRules, algorithmWeights, customRules }: SeatRuleSettings,
  mapping: ReferenceMapping = {},
): SeatRuleSettings => ({
  algorithmRules: { ...algorithmRules },
  algorithmWeights: { ...algorithmWeights },
  customRules: customRules.map((rule) =>
    mapRuleIds(rule, (kind, id) => mapping[templateReferenceKey(kind, id.trim())] ?? id),
  ),
});

/** `choices` are what the teacher picked by hand. */
export function mapTemplateToClass(
  settings: SeatRuleSettings,
  target: TemplateTargetClass,
  choices: ReferenceMapping = {},
): TemplateMapping {
  const unresolved: UnresolvedTemplateReference[] = [];
  // By target, which references ended there. A list longer than one is a clash, which can be seen
  // only after all have been looked up.
  const sources = new Map<string, TemplateIdReference[]>();
  const targetIds = new Map<string, string>();
  for (const reference of collectTemplateIdReferences(settings)) {
    const { key, kind, sourceId } = reference;
    const known = targetOptionsOfKind(target, kind).map(({ id }) => id);
    // The reference's own id comes first, so a choice counts only where the class lacks that id.
    // With a in the class, a choice of x for a is ignored.
    const targetId = [sourceId, choices[key]].find((id) => id !== undefined && known.includes(id));
    if (!targetId) {
      // An empty choice counts as none made.
      unresolved.push({ ...reference, reason: choices[key] ? 'target-not-found' : 'mapping-required' });
      continue;
    }
    targetIds.set(key, targetId);
    const place = templateReferenceKey(kind, targetId);
    sources.set(place, [...(sources.get(place) ?? []), reference]);
  }
  // All who share a target are taken out, not just the later ones. If a stays a and b is mapped to
  // a, both are open again.
  for (const reference of [...sources.values()].filter(({ length }) => length > 1).flat()) {
    targetIds.delete(reference.key);
    unresolved.push({ ...reference, reason: 'duplicate-target' });
  }
  const mappedIds = Object.fromEntries(targetIds);
  return {
    template: unresolved.length === 0 ? copyRuleSettings(settings, mappedIds) : null,
    mappedIds,
    unresolved: unresolved.sort(byKind),
  };
}

/** What the rules of a template can name in a class. */
export function templateTargetOf(
  { id, name }: TemplateIdentity,
  students: readonly SeatingStudent[],
  { seats }: SeatLayout,
): TemplateTargetClass {
  // Students without a group add nothing to the list.
  const academicGroups = students.flatMap(({ academicGroup }) => academicGroup ?? []);
  const groups = new Map(academicGroups.map((group) => [group, `成绩组 ${group}`]));
  // Both sorts of group share one space of ids. If a group of seats has the id of an academic one,
  // a single entry remains, with the name given here.
  for (const { groupId } of seats) if (groupId) groups.set(groupId, `物理小组 ${groupId}`);
  return {
    id,
    name,
    students: students.map((student) => ({ id: student.id, name: student.displayName })),
    groups: [...groups].map(([groupId, groupName]) => ({ id: groupId, name: groupName })),
    seats: seats.map((seat) => ({ id: seat.seatId, name: seatLabelOf(seat) })),
  };
}

const OPTIONS = { student: 'students', group: 'groups', seat: 'seats' } as const;
export const targetOptionsOfKind = (target: TemplateTargetClass, kind: ReferenceKind): readonly TemplateIdentity[] =>
  target[OPTIONS[kind]] ?? [];

export const referenceKindLabel = (kind: ReferenceKind): string =>
  ({ student: '学生', group: '小组', seat: '座位' })[kind];

/** What stands in the way of saving a template, in words for the teacher. */
export const TEMPLATE_REFUSALS = {
  'invalid-name': `请输入 1 至 ${SEAT_RULE_TEMPLATE_NAME_MAX} 个字符的模板名称。`,
  'invalid-id': '模板标识无效，请重试。',
  'duplicate-id': '模板标识重复，请重试。',
  'limit-reached': `每个班级最多保存 ${SEAT_RULE_TEMPLATE_LIMIT} 个座位规则模板。`,
} as const;

/**
 * 14 characters and a UUID of 36 make 50, within the 64 that an id may have.
 */
export const newTemplateId = (): string => `seat-template-${randomUuidV4()}`;

/**
 * A refusal comes back as an error code with a copy of the unchanged list, so the caller can take
 * over `templates` either way.
 */
export function addSeatRuleTemplate(
  templates: readonly SeatRuleTemplate[],
  name: string,
  id: string,
  settings: SeatRuleSettings,
): { templates: SeatRuleTemplate[]; error?: keyof typeof TEMPLATE_REFUSALS } {
  const refuse = (error: keyof typeof TEMPLATE_REFUSALS) => ({ templates: [...templates], error });
  // Copied at once, so later edits to the rules on screen do not reach the saved template.
  const template = { id: id.trim(), name: name.trim(), ...copyRuleSettings(settings) };
  if (!template.name || template.name.length > SEAT_RULE_TEMPLATE_NAME_MAX) return refuse('invalid-name');
  if (!template.id || template.id.length > LONGEST_ID) return refuse('invalid-id');
  // Asked before the limit, so a repeated id is named as such even when the list is full. Names
  // may repeat.
  if (templates.some((other) => other.id === template.id)) return refuse('duplicate-id');
  if (templates.length >= SEAT_RULE_TEMPLATE_LIMIT) return refuse('limit-reached');
  return { templates: [...templates, template] };
}

export const removeTemplate = (templates: readonly SeatRuleTemplate[], id: string): SeatRuleTemplate[] =>
  templates.filter((template) => template.id !== id);
