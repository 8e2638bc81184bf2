/*
 * These cases check how three states of a class's settings become one: `before` as the page began,
 * `now` as it stands there, and `stored` as it was saved elsewhere. The table runs through
 * `merge`, which first brings each partial memory into its record form. The last test covers a
 * class with nothing stored.
 */
import { expect, test } from 'vitest';
import type { CustomSeatRule, StrategyToggles } from '#shell/preferences/model/seating-rules.ts';
import { mergeSettings } from './merge-settings.ts';
import { type SeatingRuleMemory, toSeatingRuleMemoryRecord } from './rule-memory.ts';
import { DEFAULT_SEATING_RULES } from './strategy-tables.ts';

/**
 * Rules made here differ only in id and strength, so another strength is what counts as a changed
 * rule.
 */
const rule = (id: string, strength: CustomSeatRule['strength'] = 'required'): CustomSeatRule => ({
  id,
  subject: { kind: 'class', ids: [] },
  condition: { kind: 'staggered-rows', parameters: {} },
  strength,
});
const toggles = (...on: (keyof StrategyToggles)[]) => ({
  ...DEFAULT_SEATING_RULES,
  ...Object.fromEntries(on.map((key) => [key, true])),
});
/**
 * All three pass through the same conversion, so a field left out of a case looks alike on each
 * side. The cast restores the three arguments that `map` turns into a plain array.
 */
const merge = (before: SeatingRuleMemory, now: SeatingRuleMemory, stored: SeatingRuleMemory) =>
  mergeSettings(...([before, now, stored].map(toSeatingRuleMemoryRecord) as Parameters<typeof mergeSettings>));

// The columns are before, now, stored and expected. Rules, pairs and locks merge entry by entry,
// but aisles count as one value: from [4], with [2] here and [3] there, comes [2] and not both.
test.each<[string, SeatingRuleMemory, SeatingRuleMemory, SeatingRuleMemory, SeatingRuleMemory]>([
  [
    'a rule added here and one there',
    { customRules: [rule('old')] },
    { customRules: [rule('old'), rule('here')] },
    { customRules: [rule('old'), rule('there')] },
    { customRules: [rule('old'), rule('here'), rule('there')] },
  ],
  [
    'one deleted here, one there, one changed there',
    { customRules: [rule('a'), rule('b'), rule('c')] },
    { customRules: [rule('b'), rule('c')] },
    { customRules: [rule('a'), rule('c', 'preferred')] },
    { customRules: [rule('c', 'preferred')] },
  ],
  [
    'a page that began empty, with one lock set',
    {},
    { fixedSeats: { s1: 'R1C1' } },
    { fixedSeats: { s2: 'R1C2' }, customRules: [rule('there')], notAdjacentPairs: [['a', 'b']] },
    { fixedSeats: { s1: 'R1C1', s2: 'R1C2' }, customRules: [rule('there')], notAdjacentPairs: [['a', 'b']] },
  ],
  [
    'a pair taken out here while another was added there',
    { notAdjacentPairs: [['a', 'b']] },
    { notAdjacentPairs: [] },
    {
      notAdjacentPairs: [
        ['a', 'b'],
        ['c', 'd'],
      ],
    },
    { notAdjacentPairs: [['c', 'd']] },
  ],
  [
    'two switches',
    { algorithmRules: toggles() },
    { algorithmRules: toggles('gender') },
    { algorithmRules: toggles('vision') },
    { algorithmRules: toggles('gender', 'vision') },
  ],
  [
    'other aisles here, other groups there',
    { aisleAfterColumns: [4], groupedShape: 'block' },
    { aisleAfterColumns: [2], groupedShape: 'block' },
    { aisleAfterColumns: [3], groupedShape: 'row' },
    { aisleAfterColumns: [2], groupedShape: 'row' },
  ],
])('%s', (_, before, now, stored, expected) => {
  expect(merge(before, now, stored)).toEqual(toSeatingRuleMemoryRecord(expected));
});

test('a class that the account does not know gets all of it', () => {
  const now = toSeatingRuleMemoryRecord({ customRules: [rule('a')] });
  // `toBe` asks for the very same object, not an equal copy.
  expect(mergeSettings(toSeatingRuleMemoryRecord({}), now, undefined)).toBe(now);
});
