/*
 * Checks how rules saved under a name are carried to another class: which parameters count as ids,
 * how those ids are collected and mapped, that a copy is independent, and when saving is refused.
 * The small builders make rules and a target class, and `everything` is the shared source for most
 * cases. It is only read, so an edit to it in one test would upset the others.
 */
import { expect, test } from 'vitest';
import type { CustomSeatRule } from '#shell/preferences/model/seating-rules.ts';
import type { SeatRuleSettings } from './custom-rules.ts';
import {
  addSeatRuleTemplate,
  collectTemplateIdReferences,
  copyRuleSettings,
  mapTemplateToClass,
  referenceKindOfParameter,
  type TemplateTargetClass,
} from './rule-templates.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';

/**
 * The expiry and the snapshot id are there so that whole-rule comparisons also show that fields
 * without mapped ids survive.
 */
const rule = (
  subject: CustomSeatRule['subject'],
  parameters: CustomSeatRule['condition']['parameters'] = {},
): CustomSeatRule => ({
  id: 'rule',
  subject,
  condition: { kind: 'student-zone', parameters },
  strength: 'required',
  expiry: { kind: 'once' },
  lastAppliedSnapshotId: 'snap',
});
const settings = (...customRules: CustomSeatRule[]): SeatRuleSettings => ({
  algorithmRules: { ...DEFAULT_SEATING_RULES },
  algorithmWeights: { ...DEFAULT_STRATEGY_WEIGHTS },
  customRules,
});
const named = (...ids: string[]) => ids.map((id) => ({ id, name: id }));
/**
 * Without `groups` the class offers no groups at all. The seat R1C1 is in it whatever is passed,
 * so that seat needs no choice.
 */
const target = (students: string[], groups?: string[]): TemplateTargetClass => ({
  id: 'other',
  name: '初二4班',
  students: named(...students),
  groups: groups && named(...groups),
  seats: named('R1C1'),
});

test.each([
  ['studentBId', 'student'],
  ['studentIds', 'student'],
  ['groupIds', 'group'],
  ['SEATID', 'seat'],
  ['seat', undefined],
  ['studentName', undefined],
])('%s names a %s', (parameter, kind) => {
  expect(referenceKindOfParameter(parameter)).toBe(kind);
});

/**
 * The student a stands here twice, once with blanks around it; both must count as one reference.
 * `zone` is text too, but its name marks no id.
 */
const everything = settings(
  rule({ kind: 'student', ids: ['b', ' a '] }, { seatId: 'R1C1', studentIds: ['a'], zone: 'front' }),
  rule({ kind: 'group', ids: ['g1'] }),
  rule({ kind: 'class', ids: [] }, { minimumDistance: 2 }),
);

test('every id that a rule names is found once', () => {
  expect(collectTemplateIdReferences(everything).map(({ key }) => key)).toEqual([
    'group:g1',
    'seat:R1C1',
    'student:a',
    'student:b',
  ]);
});

test('ids that the other class has too stay; the rest is mapped by hand', () => {
  // Here a and R1C1 are found under their own ids. For b the choice is not in the class, and for
  // g1 there is no choice, hence two different reasons.
  const other = target(['a', 'x', 'y'], ['g9']);
  const open = mapTemplateToClass(everything, other, { 'student:b': 'gone' });
  expect(open.template).toBeNull();
  expect(open.unresolved.map(({ key, reason }) => `${key} ${reason}`)).toEqual([
    'group:g1 mapping-required',
    'student:b target-not-found',
  ]);
  const { template, unresolved } = mapTemplateToClass(everything, other, { 'student:b': 'x', 'group:g1': 'g9' });
  expect(unresolved).toEqual([]);
  // The blanks around a are gone, because the mapping is looked up by the trimmed id and gives
  // back the target's own.
  expect(template?.customRules[0]).toEqual({
    ...everything.customRules[0],
    subject: { kind: 'student', ids: ['x', 'a'] },
    condition: { kind: 'student-zone', parameters: { seatId: 'R1C1', studentIds: ['a'], zone: 'front' } },
  });
  expect(template?.customRules[1]?.subject.ids).toEqual(['g9']);
});

// The id a finds itself and b is sent to a as well. Both are reported and neither stays mapped, so
// no order decides who wins.
test('two students can not become one', () => {
  const two = settings(rule({ kind: 'student', ids: ['a', 'b'] }));
  const clash = mapTemplateToClass(two, target(['a']), { 'student:b': 'a' });
  expect(clash.unresolved.map(({ key, reason }) => `${key} ${reason}`)).toEqual([
    'student:a duplicate-target',
    'student:b duplicate-target',
  ]);
  expect(clash.mappedIds).toEqual({});
});

test('a copy shares nothing with its source', () => {
  const copy = copyRuleSettings(everything);
  expect(copy).toEqual(everything);
  copy.customRules[0]?.subject.ids.push('c');
  copy.algorithmRules.vision = true;
  expect(everything.customRules[0]?.subject.ids).toEqual(['b', ' a ']);
  expect(everything.algorithmRules.vision).toBe(false);
});

const saved = Array.from({ length: 12 }, (_, index) => ({ id: `t${index}`, name: '常用', ...settings() }));
// The order of the checks shows in the row with t0 and 12 others: the list is full too, yet the
// duplicate is named. With 11 others the twelfth still fits.
test.each([
  [' ', 'new', 0, 'invalid-name'],
  ['名'.repeat(41), 'new', 0, 'invalid-name'],
  ['常用', ' ', 0, 'invalid-id'],
  ['常用', 'x'.repeat(65), 0, 'invalid-id'],
  ['常用', 't0', 12, 'duplicate-id'],
  ['常用', 'new', 12, 'limit-reached'],
  [' 常用 ', ' new ', 11, undefined],
])('saving %j as %j beside %d others: %s', (name, id, others, error) => {
  const outcome = addSeatRuleTemplate(saved.slice(0, others), name, id, everything);
  expect(outcome.error).toBe(error);
  expect(outcome.templates).toHaveLength(others + (error ? 0 : 1));
  if (!error) expect(outcome.templates.at(-1)).toEqual({ id: 'new', name: '常用', ...everything });
});
