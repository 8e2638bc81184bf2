/*
 * Works out the full settings a preset would give, lists how two settings differ, and from that
 * difference tells which preset is in force. applyStrategyPreset builds new settings and passes
 * them with the old ones to diffSeatRuleSettings; presetInForce makes the same trial application
 * for the presets in turn and takes an empty diff as a match. The settings passed in are not
 * written to: results are new objects, though rules that stay as they are may be shared.
 */
import { isSameValue } from '#core/merge-changes.ts';
import type { CustomSeatRule, StrategyToggles, StrategyWeights } from '#shell/preferences/model/seating-rules.ts';
import { isPresetRule, type SeatRuleSettings } from './custom-rules.ts';
import { compareCodeUnits } from './seat-geometry.ts';
import {
  findStrategyPreset,
  STRATEGY_PRESETS,
  type StrategyPreset,
  type StrategyPresetId,
} from './strategy-presets.ts';
import { DEFAULT_SEATING_RULES, DEFAULT_STRATEGY_WEIGHTS } from './strategy-tables.ts';

// Presets over the teacher's settings: what one changes, which one is in force.

interface SeatRuleSettingsDiff {
  fields: { field: string; before: boolean | number; after: boolean | number }[];
  constraints: {
    id: string;
    kind: 'added' | 'removed' | 'updated';
    before?: CustomSeatRule;
    after?: CustomSeatRule;
  }[];
}

export interface PresetApplication {
  presetId: StrategyPresetId;
  settings: SeatRuleSettings;
  diff: SeatRuleSettingsDiff;
}

/** Whatever the last preset brought goes; the teacher's own rules stay unless she wants them replaced. */
export function applyStrategyPreset(
  settings: SeatRuleSettings,
  presetId: string,
  customRuleMode: 'preserve' | 'replace' = 'preserve',
): PresetApplication | null {
  const preset = findStrategyPreset(presetId);
  if (!preset) return null;
  const { algorithmRules, algorithmWeights, customRules = [] } = preset.patch;
  // These four weights go back to their defaults before the preset's own are laid on top, so no
  // value from an earlier preset lingers. Other weights, such as height, keep the teacher's value
  // unless the preset names them.
  const { previousSeat, previousNeighbor, previousGroup, groupBalance } = DEFAULT_STRATEGY_WEIGHTS;
  const kept = customRuleMode === 'replace' ? [] : settings.customRules.filter((rule) => !isPresetRule(rule));
  // The later spread wins: the teacher's settings, then the reset, then the preset. If
  // rotation-fairness was on and the preset names only group-balance, the result has rotation off
  // and balance on.
  const next: SeatRuleSettings = {
    algorithmRules: {
      ...settings.algorithmRules,
      'rotation-fairness': false,
      'group-balance': false,
      ...algorithmRules,
    },
    algorithmWeights: {
      ...settings.algorithmWeights,
      previousSeat,
      previousNeighbor,
      previousGroup,
      groupBalance,
      ...algorithmWeights,
    },
    customRules: structuredClone([...kept, ...customRules]),
  };
  // Compared with the settings as they came in, so rules of an earlier preset that were dropped
  // above show up as 'removed'.
  return { presetId: preset.id, settings: next, diff: diffSeatRuleSettings(settings, next) };
}

export function diffSeatRuleSettings(before: SeatRuleSettings, after: SeatRuleSettings): SeatRuleSettingsDiff {
  // Keyed by id, so a mere change of order is no difference; of two rules with one id in the same
  // list, the last counts.
  const rulesById = ({ customRules }: SeatRuleSettings) => new Map(customRules.map((rule) => [rule.id, rule]));
  const [oldRules, newRules] = [rulesById(before), rulesById(after)];
  const ids = [...new Set([...oldRules.keys(), ...newRules.keys()])].sort(compareCodeUnits);
  return {
    fields: (['algorithmRules', 'algorithmWeights'] as const).flatMap((part) => changedFields(part, before, after)),
    constraints: ids.flatMap((id) => {
      const [old, now] = [oldRules.get(id), newRules.get(id)];
      if (isSameValue(old, now)) return [];
      const kind = !old ? 'added' : !now ? 'removed' : 'updated';
      // Only the side that exists gets a key: an added rule has no `before`. The clone keeps the
      // diff apart from the settings it describes.
      return [{ id, kind, ...structuredClone({ ...(old && { before: old }), ...(now && { after: now }) }) } as const];
    }),
  };
}

function changedFields(part: 'algorithmRules' | 'algorithmWeights', before: SeatRuleSettings, after: SeatRuleSettings) {
  const values = new Map<string, boolean | number>(Object.entries(after[part]));
  return Object.entries<boolean | number>(before[part]).flatMap(([key, old]) => {
    // `??` lets false and 0 through as real new values; only a key missing from `after` counts as
    // unchanged.
    const now = values.get(key) ?? old;
    return now === old ? [] : [{ field: `${part}.${key}`, before: old, after: now }];
  });
}

/** The preset that is in force, and how many things were changed since it was applied. */
export function presetInForce(settings: SeatRuleSettings): { preset: StrategyPreset; changes: number } | null {
  // Counts what applying the preset again would alter. The teacher's own rules are preserved in
  // that trial, so they add nothing.
  const changesFrom = (id: string) => {
    const { fields, constraints } = applyStrategyPreset(settings, id)?.diff ?? { fields: [], constraints: [] };
    return fields.length + constraints.length;
  };
  const exact = STRATEGY_PRESETS.find(({ id }) => changesFrom(id) === 0);
  if (exact) return { preset: exact, changes: 0 };
  const inferred = findStrategyPreset(inferStrategyPreset(settings) ?? '');
  return inferred ? { preset: inferred, changes: changesFrom(inferred.id) } : null;
}

/** By its rules, else by what is switched on. */
export function inferStrategyPreset({ algorithmRules, customRules }: SeatRuleSettings): StrategyPresetId | null {
  const presetRuleIds = new Set(customRules.filter(isPresetRule).map(({ id }) => id));
  // Rules of a preset outrank the switches: once there is one, the switches are not asked, even if
  // the rules fit no preset or several and the answer is null.
  if (presetRuleIds.size > 0) {
    const matching = STRATEGY_PRESETS.filter(({ patch }) => patch.customRules?.some(({ id }) => presetRuleIds.has(id)));
    return matching.length === 1 ? (matching[0]?.id ?? null) : null;
  }
  const { 'rotation-fairness': isRotating, 'group-balance': isBalanced } = algorithmRules;
  if (isRotating) return isBalanced ? 'daily-balanced' : 'rotation-first';
  return isBalanced ? 'group-work' : null;
}

/** Null when nothing changes. Only a preset's rules have a weight of their own. */
export function setPresetRuleWeight(
  customRules: readonly CustomSeatRule[],
  ruleId: string,
  value: number,
): CustomSeatRule[] | null {
  if (!isPresetRule({ id: ruleId }) || !Number.isFinite(value)) return null;
  // To hundredths, then into 0 to 1.5: 1.237 gives 1.24, 1.7 gives 1.5 and −0.2 gives 0.
  const weight = Math.min(Math.max(Math.round(value * 100) / 100, 0), 1.5);
  // Used both to see whether anything changes and to pick what to rewrite, so null and the
  // returned list can't disagree.
  const isMeant = ({ id, strength, condition }: CustomSeatRule) =>
    id === ruleId &&
    strength === 'preferred' &&
    typeof condition.parameters.weight === 'number' &&
    condition.parameters.weight !== weight;
  if (!customRules.some(isMeant)) return null;
  return customRules.map((rule) => {
    if (!isMeant(rule)) return rule;
    const { condition } = rule;
    return { ...rule, condition: { ...condition, parameters: { ...condition.parameters, weight } } };
  });
}

/** Everything as at the start but for the teacher's own rules. */
export const resetStrategySettings = ({ customRules }: Pick<SeatRuleSettings, 'customRules'>): SeatRuleSettings => ({
  algorithmRules: { ...DEFAULT_SEATING_RULES } as StrategyToggles,
  algorithmWeights: { ...DEFAULT_STRATEGY_WEIGHTS } as StrategyWeights,
  customRules: customRules.filter((rule) => !isPresetRule(rule)),
});
