/*
 * Takes filled-in forms through to rules and locks, and rules back into words. Each case overrides
 * a few fields of the empty form, so what it leaves out has the default value. Null stands for a
 * form that is not complete yet.
 */
import { expect, test } from 'vitest';
import {
  describeCustomRule,
  describeExpiry,
  EMPTY_LOCK_FORM,
  EMPTY_RULE_FORM,
  type LockForm,
  lockFromForm,
  type RuleForm,
  ruleFromForm,
} from './rule-forms.ts';

const names = new Map([
  ['a', '王芳'],
  ['b', '李雷'],
]);

// Ids are sorted when the rule is made, so b and a read as a, then b, and gone comes after a. A
// distance of 99 is cut to 20.
test.each<[string, Partial<RuleForm>, string | null]>([
  ['a zone', { studentA: 'a', zone: 'front' }, '王芳 · 安排到 front'],
  ['no zone yet', { studentA: 'a' }, null],
  ['a seat', { kind: 'group-leader-anchor', studentA: 'a', seatId: 'R3C5' }, '王芳 · 锚定座位 R3C5'],
  [
    'a pair',
    { kind: 'minimum-distance', studentA: 'b', studentB: 'a', distance: 99 },
    '王芳、李雷 · 座位至少间隔 20 格',
  ],
  ['twice the same', { kind: 'group-together', studentA: 'a', studentB: 'a' }, null],
  [
    'a wish',
    { kind: 'group-separate', studentA: 'a', studentB: 'b', strength: 'preferred' },
    '王芳、李雷 · 尽量分到不同物理小组',
  ],
  ['a group', { kind: 'group-capacity', groupId: 'group-2', maximum: 6 }, '物理小组 group-2 · 人数 0–6'],
  ['less than the least', { kind: 'group-capacity', groupId: 'group-2', minimum: 3, maximum: 2 }, null],
  ['one member', { kind: 'group-rotation', members: ['a'] }, null],
  [
    'a stranger',
    { kind: 'group-rotation', members: ['gone', 'a'] },
    '王芳、未匹配学生（gone） · 整组轮到下一物理小组，保留组内座序',
  ],
  [
    'an end without its day',
    { studentA: 'a', zone: 'front', expiry: { kind: 'untilDate', date: '', remaining: 3 } },
    null,
  ],
])('a rule of the teacher: %s', (_, form, summary) => {
  const rule = ruleFromForm({ ...EMPTY_RULE_FORM, ...form });
  // A null rule passes through the && untouched, so one assertion serves both outcomes.
  expect(rule && describeCustomRule(rule, names)).toBe(summary);
});

// Unlike a rule, a lock keeps its two students in the order given. A remaining count of 0 is
// raised to 1.
test.each<[Partial<LockForm>, object | null]>([
  [
    { studentA: 'a', seatId: 'R1C1' },
    { kind: 'fixed-seat', studentIds: ['a'], seatId: 'R1C1', expiry: { kind: 'once' } },
  ],
  [{ studentA: 'a' }, null],
  [
    { kind: 'fixed-desk-mate', studentA: 'b', studentB: 'a' },
    { kind: 'fixed-desk-mate', studentIds: ['b', 'a'] },
  ],
  [
    { studentA: 'a', seatId: 'R1C1', expiry: { kind: 'rotationsRemaining', date: '', remaining: 0 } },
    { expiry: { kind: 'rotationsRemaining', remaining: 1 } },
  ],
])('a temporary lock', (form, expected) => {
  const lock = lockFromForm({ ...EMPTY_LOCK_FORM, ...form });
  if (expected) expect(lock).toMatchObject(expected);
  else expect(lock).toBeNull();
});

test('a rule for one save says whether it was used', () => {
  const expiry = { kind: 'once' } as const;
  // The same expiry reads differently once a snapshot id is recorded, so the text depends on both
  // fields.
  expect(describeExpiry({ expiry }, '仅下一次保存')).toBe('仅下一次保存');
  expect(describeExpiry({ expiry, lastAppliedSnapshotId: 'snap-1' }, '仅下一次保存')).toBe('已执行');
});
