/*
 * Checks how a preset is laid over a teacher's settings, removed again and recognised later. Tests
 * that need settings start from `usual`, which has a rule and a changed weight of the teacher's
 * that should survive. Several apply one preset on top of another, since that is where leftovers
 * of the first would show. At the end every preset goes through the solver and into a plan that
 * must pass the schema for saved plans.
 */
import { expect, test } from 'vitest';
import { seatPlan } from '#roster/contract/seating-plan.ts';
import type { CustomSeatRule } from '#shell/preferences/model/seating-rules.ts';
import type { SeatRuleSettings } from './custom-rules.ts';
import { buildSeatingPlan } from './saved-plan.ts';
import { solveSeating } from './solve-seating.ts';
import { createInitialSeatingInput, rebuildSeatingInput, strategyWeightsFromToggles } from './solver-input.ts';
import { findStrategyPreset, presetSummary, STRATEGY_PRESETS, type StrategyPreset } from './strategy-presets.ts';
import {
  applyStrategyPreset,
  inferStrategyPreset,
  presetInForce,
  resetStrategySettings,
  setPresetRuleWeight,
} from './strategy-settings.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';
import { buildClass } from './testing-draft.ts';

/**
 * Of the same kind as a rule that 'exam' brings, so only the id tells the two apart.
 */
const ownRule: CustomSeatRule = {
  id: 'teacher:seating:1',
  subject: { kind: 'class', ids: [] },
  condition: { kind: 'staggered-rows', parameters: {} },
  strength: 'preferred',
};
/**
 * No preset names `vision`, so its switch and its 0.5 show whether the teacher's choices are left
 * alone.
 */
const usual: SeatRuleSettings = {
  algorithmRules: { ...DEFAULT_SEATING_RULES, vision: true },
  algorithmWeights: { ...DEFAULT_STRATEGY_WEIGHTS, vision: 0.5 },
  customRules: [ownRule],
};
/**
 * Turns the null for an unknown preset into an error, so that the tests can read the settings
 * directly.
 */
const apply = (settings: SeatRuleSettings, id: string, mode?: 'replace') => {
  const applied = applyStrategyPreset(settings, id, mode);
  if (!applied) throw new Error(id);
  return applied;
};
/**
 * Cuts the common prefix off the ids of preset rules; the teacher's id lacks it and stays whole.
 */
const ruleIds = ({ customRules }: SeatRuleSettings) => customRules.map(({ id }) => id.replace('preset:seating:', ''));

test('a preset changes what it names, puts the rotation back and leaves the rest', () => {
  const { settings, diff } = apply(usual, 'rotation-first');
  expect(settings.algorithmRules).toEqual({ ...usual.algorithmRules, 'rotation-fairness': true });
  // `groupBalance` stays at 0.8 because 'rotation-first' does not name it.
  expect(settings.algorithmWeights).toMatchObject({
    vision: 0.5,
    previousSeat: 1.4,
    previousGroup: 1.1,
    groupBalance: 0.8,
  });
  // The diff lists only what really changed, switches before weights. Applying the same preset
  // again therefore gives an empty one.
  expect(diff.fields.map(({ field }) => field)).toEqual([
    'algorithmRules.rotation-fairness',
    'algorithmWeights.previousSeat',
    'algorithmWeights.previousNeighbor',
    'algorithmWeights.previousGroup',
  ]);
  expect(apply(settings, 'rotation-first').diff).toEqual({ fields: [], constraints: [] });
  const grouped = apply(settings, 'group-work').settings;
  // What the earlier preset set and the new one does not name goes back: the rotation is off
  // again, and `previousSeat` falls from 1.4 to 1.
  expect(grouped.algorithmRules['rotation-fairness']).toBe(false);
  expect(grouped.algorithmWeights).toMatchObject({ previousSeat: 1, previousNeighbor: 0.9, groupBalance: 1.3 });
  expect(applyStrategyPreset(usual, 'none')).toBeNull();
});

test('rules of a preset come and go with it', () => {
  // Applied twice on purpose: the rules of a preset must not pile up.
  const exam = apply(apply(usual, 'exam').settings, 'exam').settings;
  expect(ruleIds(exam)).toEqual(['teacher:seating:1', 'exam:minimum-distance', 'exam:staggered-rows']);
  expect(ruleIds(apply(exam, 'daily-balanced').settings)).toEqual(['teacher:seating:1']);
  // With 'replace' the teacher's own rule goes too, while the calls without a mode keep it.
  expect(ruleIds(apply(exam, 'minimum-change', 'replace').settings)).toEqual(['minimum-change:baseline']);
  expect(ruleIds(resetStrategySettings(exam))).toEqual(['teacher:seating:1']);
});

test('the page knows which preset is in force, also after it was changed a little', () => {
  for (const { id } of STRATEGY_PRESETS) {
    // Holds for every preset, so a new one must differ enough from the others to be recognised by
    // its settings alone.
    expect(presetInForce(apply(usual, id).settings)).toMatchObject({ preset: { id }, changes: 0 });
  }
  const { settings } = apply(usual, 'exam');
  // One weight goes from 1.2 to 1, which counts as one change but leaves the preset recognised.
  const customRules = setPresetRuleWeight(settings.customRules, 'preset:seating:exam:minimum-distance', 1);
  expect(presetInForce({ ...settings, customRules: customRules ?? [] })).toMatchObject({
    preset: { id: 'exam' },
    changes: 1,
  });
  expect(presetInForce(usual)).toBeNull();
  // Rules of two presets at once point to no single one, so the answer is null and not the first
  // match.
  const mixed = [...settings.customRules, ...apply(usual, 'minimum-change').settings.customRules];
  expect(inferStrategyPreset({ ...settings, customRules: mixed })).toBeNull();
  // Only the switches are set and the weights stay as they were. Both switches together belong to
  // 'daily-balanced'; 'rotation-first' and 'group-work' name one each.
  const both = { ...usual.algorithmRules, 'rotation-fairness': true, 'group-balance': true };
  expect(inferStrategyPreset({ ...usual, algorithmRules: both })).toBe('daily-balanced');
});

// Weights are rounded to two places and held between 0 and 1.5, so 2 becomes 1.5 and -1 becomes 0.
// The rule already has 0.9, so setting that again gives no new list, and neither does NaN.
test.each([
  ['preset:seating:exam:staggered-rows', 1.234, 1.23],
  ['preset:seating:exam:staggered-rows', 2, 1.5],
  ['preset:seating:exam:staggered-rows', -1, 0],
  ['preset:seating:exam:staggered-rows', 0.9, undefined],
  ['preset:seating:exam:staggered-rows', Number.NaN, undefined],
  ['teacher:seating:1', 1, undefined],
])('the weight of %s set to %d becomes %s', (id, value, expected) => {
  const changed = setPresetRuleWeight(apply(usual, 'exam').settings.customRules, id, value);
  expect(changed?.find((rule) => rule.id === id)?.condition.parameters.weight).toBe(expected);
});

// The three weights of 0 in 'minimum-change' are left out of its card, so only its rule remains.
test.each([
  ['minimum-change', '优先减少学生换座 1.5'],
  ['exam', '尽量间隔 2 格 1.2 考试座位隔行错列 0.9'],
  ['group-work', '小组均衡 1.3'],
])('the card of %s says %s', (id, text) => {
  const chips = presetSummary(findStrategyPreset(id) as StrategyPreset);
  expect(chips.map(({ label, value }) => `${label} ${value}`).join(' ')).toBe(text);
});

test.each(STRATEGY_PRESETS.map(({ id }) => id))('a plan made with %s can be saved', (id) => {
  // The ids have the form of a UUID and differ by the index, padded to 12 digits: child 7 ends in
  // 000000000007.
  const students = buildClass(45, (index) => ({ id: `00000000-0000-4000-8000-${String(index).padStart(12, '0')}` }));
  const { algorithmRules, algorithmWeights, customRules } = apply(usual, id).settings;
  const input = rebuildSeatingInput(createInitialSeatingInput('class', students, 1), {
    customRules,
    strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
  });
  const plan = buildSeatingPlan(input, solveSeating(input));
  // The trip through JSON drops keys that are undefined, so the plan is checked in the form it has
  // once written as text.
  expect(seatPlan().safeParse(JSON.parse(JSON.stringify(plan))).error).toBeUndefined();
  // A plan can fit the schema and still leave somebody out, so the number of seated children is
  // checked as well.
  expect(plan.generation.assignments).toHaveLength(45);
});
