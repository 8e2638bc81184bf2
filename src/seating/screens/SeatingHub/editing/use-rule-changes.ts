import type {
  CustomSeatRule,
  StrategyToggles,
  StrategyWeights,
  TemporaryLock,
} from '#shell/preferences/model/seating-rules.ts';
import type { SeatRuleSettings } from '../../../model/custom-rules.ts';
import type { SeatRuleTemplate } from '../../../model/rule-templates.ts';
import type { FixedSeats, StudentPair } from '../../../model/solver-input.ts';
import type { EmptySeatStrategy } from '../../../model/solver-records.ts';

/** Changes of the rules. Pairs and locks bring a new plan at once, everything else waits for 生成座位. */
export interface RuleChanges {
  setToggle(key: keyof StrategyToggles, on: boolean): void;
  setWeight(key: keyof StrategyWeights, weight: number): void;
  setPresetRuleWeight(ruleId: string, weight: number): void;
  setCustomRules(rules: CustomSeatRule[]): void;
  setTemporaryLocks(locks: TemporaryLock[]): void;
  setNotAdjacentPairs(pairs: StudentPair[]): void;
  setFixedDeskMatePairs(pairs: StudentPair[]): void;
  setFixedSeats(fixedSeats: FixedSeats): void;
  setEmptySeats(strategy: EmptySeatStrategy, zone?: string): void;
  applyPreset(settings: SeatRuleSettings): void;
  reset(): void;
  setTemplates(templates: SeatRuleTemplate[]): void;
  /** Rejects with the words to show. */
  applyTemplate(application: { targetClassId: string; settings: SeatRuleSettings }): Promise<void>;
}

export function useRuleChanges(): RuleChanges {
  const nothingYet = () => {};
  return {
    setToggle: nothingYet,
    setWeight: nothingYet,
    setPresetRuleWeight: nothingYet,
    setCustomRules: nothingYet,
    setTemporaryLocks: nothingYet,
    setNotAdjacentPairs: nothingYet,
    setFixedDeskMatePairs: nothingYet,
    setFixedSeats: nothingYet,
    setEmptySeats: nothingYet,
    applyPreset: nothingYet,
    reset: nothingYet,
    setTemplates: nothingYet,
    applyTemplate: async () => {},
  };
}
