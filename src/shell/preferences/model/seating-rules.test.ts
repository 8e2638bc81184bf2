/*
 * Checks the sanitizer of seating rules and the messages about what it drops. Small valid fixtures
 * are spread and changed in one spot, so a failure points at that spot. The cases go from whole
 * classes to single choices, to items of the four lists, to the byte budget of a class, and at
 * last to the sentences for the teacher.
 */
import { expect, test } from 'vitest';
import { sanitizeSeatingRules } from './seating-rules.ts';
import { describeSeatingRulesSyncLoss } from './seating-rules-loss.ts';

/**
 * Exactly the six toggles that a class must have. The three newer ones are missing so that their
 * defaults show.
 */
const algorithmRules = {
  height: true,
  vision: false,
  gender: false,
  'peer-support': false,
  'exclude-suspended': true,
  'exclude-long-leave': true,
};
const settings = { algorithmRules, algorithmWeights: {}, fixedSeats: {}, notAdjacentPairs: [], fixedDeskMatePairs: [] };
const rule = {
  id: 'r1',
  subject: { kind: 'student', ids: ['s1'] },
  condition: { kind: 'front' },
  strength: 'required',
};
/**
 * A seed of 0 is the lowest allowed, so this valid round also covers that edge.
 */
const round = { id: 'w1', scheduledFor: '2026-09-07', seed: 0, searchBudget: 100 };
const plan = { id: 'p1', name: '每周轮换', createdAt: '2026-09-01T08:00:00Z', rounds: [round] };
const lock = { id: 'l1', kind: 'fixed-seat', studentIds: ['s1'], seatId: 'a1', expiry: { kind: 'once' } };
const template = { id: 't1', name: '考试', algorithmRules, algorithmWeights: {}, customRules: [rule] };

/**
 * Gives undefined when the class is dropped whole.
 */
const ofClass = (change: object) => sanitizeSeatingRules({ c1: { ...settings, ...change } }).c1;

test('a class is kept with everything it needs, or not at all', () => {
  // The unknown layout is stripped without harm to the class, and missing toggles and weights are
  // filled in.
  expect(ofClass({ layout: 'left out' })).toMatchObject({
    schemaVersion: 2,
    showGender: false,
    algorithmRules: { height: true, 'group-balance': false },
    algorithmWeights: { vision: 1.1 },
    customRules: [],
    temporaryLocks: [],
  });
  expect(ofClass({})).not.toHaveProperty('layout');
  // The bound is 1.5, and one weight beyond it costs the whole class.
  expect(ofClass({ algorithmWeights: { vision: 1.6 } })).toBeUndefined();
  expect(ofClass({ algorithmRules: { ...algorithmRules, 'peer-support': undefined } })).toBeUndefined();
  expect(ofClass({ fixedSeats: [] })).toBeUndefined();
  // Optional means undefined here; null is a wrong value.
  expect(ofClass({ aisleAfterColumns: null })).toBeUndefined();
  expect(sanitizeSeatingRules({ ' ': settings })).toEqual({});
});

test('of the choices of a class only sound ones stay', () => {
  // Of the columns, 0 and 51 lie outside 1 to 50, 7.5 is not whole, and the second 3 is a repeat,
  // which leaves [3].
  const kept = ofClass({
    aisleAfterColumns: [0, 3, 3, 51, 7.5],
    groupedShape: 'circle',
    groupedSeatsPerGroup: 4,
    emptySeatZone: ' ',
    fixedSeats: { s1: 'a1', s2: ' ', s3: 4 },
    notAdjacentPairs: [['s1', 's2'], ['s1', 's1'], ['s1'], 's1'],
  });
  expect(kept).toMatchObject({
    aisleAfterColumns: [3],
    groupedSeatsPerGroup: 4,
    fixedSeats: { s1: 'a1' },
    notAdjacentPairs: [['s1', 's2']],
  });
  expect(kept?.groupedShape).toBeUndefined();
  expect(kept?.emptySeatZone).toBeUndefined();
});

test.each([
  ['customRules', rule, true],
  ['customRules', { ...rule, subject: { kind: 'student' } }, false],
  ['customRules', { ...rule, subject: { kind: 'class' } }, true],
  ['customRules', { ...rule, condition: { kind: 'front', parameters: { rows: 2, names: ['a'] } } }, true],
  ['customRules', { ...rule, condition: { kind: 'front', parameters: { rows: { no: 1 } } } }, false],
  ['customRules', { ...rule, expiry: { kind: 'untilDate', date: '2026-02-29' } }, false],
  ['customRules', { ...rule, expiry: { kind: 'untilDate', date: '2028-02-29' } }, true],
  ['templates', template, true],
  ['templates', { ...template, customRules: Array(101).fill(rule) }, false],
  ['rotationPlans', plan, true],
  ['rotationPlans', { ...plan, rounds: [round, round] }, false],
  ['rotationPlans', { ...plan, rounds: [{ ...round, seed: 2_147_483_648 }] }, false],
  ['rotationPlans', { ...plan, rounds: [{ ...round, completedSnapshotId: 'x'.repeat(129) }] }, true],
  ['temporaryLocks', lock, true],
  ['temporaryLocks', { ...lock, seatId: undefined }, false],
  ['temporaryLocks', { ...lock, kind: 'fixed-desk-mate' }, false],
  ['temporaryLocks', { ...lock, kind: 'fixed-desk-mate', studentIds: ['s1', 's2'] }, true],
])('%s: %j is kept: %s', (list, item, isKept) => {
  // One item is placed in one list, and the class itself has to survive either way. An overlong
  // completedSnapshotId is dropped without its plan, which is why that case counts as kept.
  const kept = ofClass({ [list]: [item] });
  expect(kept).toMatchObject({ [list]: isKept ? [{ id: item.id }] : [] });
  // Sanitizing a kept class again, after a trip through JSON, must change nothing. toEqual
  // disregards properties that are undefined, which JSON leaves out.
  expect(sanitizeSeatingRules(JSON.parse(JSON.stringify({ c1: kept })))).toEqual({ c1: kept });
});

test('rules fill the room of a class to the last byte', () => {
  const empty = { ...rule, condition: { kind: 'front', parameters: { note: '' } } };
  // r100 to r199 have the same length, so the rules are equally large.
  const ids = Array.from({ length: 100 }, (_, index) => `r${100 + index}`);
  // The rule with an empty note takes 131 bytes, which leaves 869 to fill.
  const padding = 1_000 - JSON.stringify({ ...empty, id: 'r100' }).length;
  const parameters = Object.fromEntries(
    Array.from({ length: 12 }, (_, index) => [`p${index}`, '']).slice(0, 12),
  ) as Record<string, string>;
  // Twelve empty parameters take 88 bytes more than the empty note, so 781 remain. A text may hold
  // 128 characters: six are filled, the seventh gets 13, and the rest stay empty.
  let left = padding - (JSON.stringify(parameters).length - JSON.stringify({ note: '' }).length);
  for (const name in parameters) {
    parameters[name] = 'x'.repeat(Math.min(left, 128));
    left -= parameters[name].length;
  }
  const customRules = ids.map((id) => ({ ...rule, id, condition: { kind: 'front', parameters } }));
  expect(JSON.stringify(customRules[0]).length).toBe(1_000);

  const small = { ...template, customRules: [] };
  const kept = ofClass({ customRules, templates: [small] });
  // 65 rules of 1,000 bytes leave 536 of the 65,536, too few for another rule but enough for the
  // small template that comes after them.
  expect(kept?.customRules).toHaveLength(65);
  expect(kept?.templates).toHaveLength(1);
});

test('the teacher is told what the account leaves out', () => {
  // The index is appended to the id, so r1 becomes r10, r11 and so on.
  const many = (count: number, item: { id: string }) =>
    Array.from({ length: count }, (_, index) => ({ ...item, id: `${item.id}${index}` }));
  expect(describeSeatingRulesSyncLoss({ c1: { ...settings, customRules: many(100, rule) } })).toEqual([]);
  expect(describeSeatingRulesSyncLoss([])).toEqual(['座位规则数据格式无效，未同步到云端。']);

  // One class more than the 200 that are looked at.
  const classes = Object.fromEntries(Array.from({ length: 201 }, (_, index) => [`c${index}`, settings]));
  expect(describeSeatingRulesSyncLoss(classes)).toEqual(['部分班级设置超出云端保存上限，未同步。']);

  // Two of the five rules are invalid. The template itself stays, so the loss shows only inside
  // it.
  const broken = { ...template, customRules: [...many(3, rule), {}, {}] };
  // The locks are given first but reported after the rules, since the messages follow the order of
  // the labels.
  expect(
    describeSeatingRulesSyncLoss({
      c1: { ...settings, temporaryLocks: [{}], customRules: many(101, rule), templates: [broken] },
    }),
  ).toEqual([
    'c1 的自定义规则超出安全保存上限或含无效项目，超出部分未同步。',
    'c1 的临时座位锁超出安全保存上限或含无效项目，超出部分未同步。',
    'c1 的模板“考试”规则超出安全保存上限，超出部分未同步。',
  ]);
});
