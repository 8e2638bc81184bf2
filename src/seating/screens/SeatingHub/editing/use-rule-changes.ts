/*
 * Turns each edit of the seating rules into a change of the draft. Toggles, weights, custom rules,
 * temporary locks and empty seats go through `recordChange`, while pairs, fixed seats and a
 * template for the open class go through `rearrangeWith`, whose answer says whether the change was
 * applied. When strategy toggles or weights change, the solver input is worked out from them again
 * and handed over in the same change, so the two stay in step. The handlers read `latest()` when
 * they are called, not the draft of the render they were made in.
 */
import type {
  CustomSeatRule,
  StrategyToggles,
  StrategyWeights,
  TemporaryLock,
} from '#shell/preferences/model/seating-rules.ts';
import { applyTemplateElsewhere } from '../../../client/account-settings.ts';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { switchesApplied } from '../../../model/class-settings.ts';
import type { SeatRuleSettings } from '../../../model/custom-rules.ts';
import type { SeatRuleTemplate } from '../../../model/rule-templates.ts';
import type { FixedSeats, StudentPair } from '../../../model/solver-input.ts';
import type { EmptySeatStrategy } from '../../../model/solver-records.ts';
import { resetStrategySettings, setPresetRuleWeight } from '../../../model/strategy-settings.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useDraftChanges } from './use-draft-changes.ts';

/**
 * Passed as `count` when a template is applied to the open class; the other calls of
 * `rearrangeWith` here leave the count out.
 */
const PROPOSALS = 3;

/** Changes of the rules. Pairs and locks bring a new plan at once, everything else waits for 生成座位. */
export function useRuleChanges() {
  const { currentClass, ownerId, latest, take, giveUp } = useSeatingWorkbench();
  const { recordChange, rearrangeWith } = useDraftChanges();

  /** Who is seated follows the rules, too. */
  const inputOf = (settings: Omit<SeatRuleSettings, 'customRules'>) =>
    switchesApplied(latest().input, settings, readSeatingRuleMemory(currentClass.id));

  // Replaces toggles, weights and custom rules in one change, for presets and for the reset. The
  // list of custom rules is copied, so the draft does not share the caller's array.
  function applySettings({ algorithmRules, algorithmWeights, customRules }: SeatRuleSettings): void {
    const settings = { algorithmRules, algorithmWeights, customRules: [...customRules] };
    // A falsy answer ends it here, because the notice below would otherwise announce an update
    // that was not recorded.
    if (!recordChange({ settings, input: inputOf(settings) }, { keepUndo: true })) return;
    const text = '策略权重已更新，当前手动座位保持不变；点击“生成座位”预览新方案。';
    take((draft) => ({ ...draft, adjustment: { text } }));
  }

  return {
    setToggle(key: keyof StrategyToggles, on: boolean): void {
      const { algorithmRules, algorithmWeights } = latest();
      const settings = { algorithmRules: { ...algorithmRules, [key]: on }, algorithmWeights };
      recordChange({ settings, input: inputOf(settings) });
    },
    setWeight(key: keyof StrategyWeights, weight: number): void {
      const { algorithmRules, algorithmWeights } = latest();
      const settings = { algorithmRules, algorithmWeights: { ...algorithmWeights, [key]: weight } };
      recordChange({ settings, input: inputOf(settings) }, { keepUndo: true });
    },
    setPresetRuleWeight(ruleId: string, weight: number): void {
      // Inside the method this name means the imported function, not the method itself, so nothing
      // recurses. A falsy result records no change.
      const customRules = setPresetRuleWeight(latest().customRules, ruleId, weight);
      if (customRules) recordChange({ settings: { customRules } }, { keepUndo: true });
    },
    setCustomRules: (customRules: CustomSeatRule[]) => void recordChange({ settings: { customRules } }),
    setTemporaryLocks: (temporaryLocks: TemporaryLock[]) => void recordChange({ settings: { temporaryLocks } }),
    // False when the teacher would rather keep what she moved by hand.
    setNotAdjacentPairs: (notAdjacentPairs: StudentPair[]) => rearrangeWith({ input: { notAdjacentPairs } }),
    setFixedDeskMatePairs: (fixedDeskMatePairs: StudentPair[]) => rearrangeWith({ input: { fixedDeskMatePairs } }),
    setFixedSeats: (fixedSeats: FixedSeats) => rearrangeWith({ input: { fixedSeats } }),

    // An omitted zone is still handed over as a key with the value undefined.
    setEmptySeats: (emptySeatStrategy: EmptySeatStrategy, emptySeatZone?: string) =>
      void recordChange({ input: { emptySeatStrategy, emptySeatZone } }),
    applyPreset: applySettings,
    reset(): void {
      giveUp('profile');
      applySettings(resetStrategySettings(latest()));
      // Runs even if `applySettings` recorded nothing, since its early return ends only that
      // function.
      take((draft) => ({ ...draft, profile: { kind: 'idle', message: '' } }));
    },
    setTemplates: (templates: SeatRuleTemplate[]) => take((draft) => ({ ...draft, templates })),

    /** Rejects with the words to show. */
    async applyTemplate({
      targetClassId,
      settings,
    }: {
      targetClassId: string;
      settings: SeatRuleSettings;
    }): Promise<void> {
      // Settings for another class do not touch the draft of the open one. The promise is
      // returned, so a failure there rejects this call as well.
      if (targetClassId !== currentClass.id) return applyTemplateElsewhere(ownerId, targetClassId, settings);
      const isApplied = rearrangeWith({ settings, input: inputOf(settings) }, { count: PROPOSALS });
      if (!isApplied) throw new Error('模板没有应用，手动调整保持不变。');
    },
  };
}
