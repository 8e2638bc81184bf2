/*
 * Shows a slider for each weight that currently matters: goals whose switch is on, and preferred
 * preset rules that carry a numeric weight. Both kinds use the same slider but are stored apart,
 * so goals are written with `setWeight` by key and rules with `setPresetRuleWeight` by id. With
 * neither present, a hint takes the place of the sliders.
 */
import { isPresetRule } from '../../../model/custom-rules.ts';
import { presetRuleLabel } from '../../../model/strategy-presets.ts';
import { normalizeStrategyWeight, STRATEGY_WEIGHT_DEFINITIONS } from '../../../model/strategy-tables.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { StrategyWeightSlider } from './StrategyWeightSlider.tsx';

const LEAST_WEIGHT = -1.5;

/** How much each goal counts that is switched on, and each rule of a preset. */
export function StrategyWeights() {
  const { draft } = useSeatingWorkbench();
  const { setWeight, setPresetRuleWeight } = useRuleChanges();
  const { algorithmRules, algorithmWeights, customRules } = draft;
  // A goal that is switched off loses its slider, but nothing here resets its weight.
  const goals = STRATEGY_WEIGHT_DEFINITIONS.filter(({ toggle }) => algorithmRules[toggle]);
  // Required rules are left out, as are the teacher's own rules.
  const rules = customRules.filter((rule) => isPresetRule(rule) && rule.strength === 'preferred');
  // Returning an empty array drops a rule without a numeric weight, and the check narrows the type
  // for the slider. A weight of 0 is a number and stays, so it can be raised again.
  const weighed = rules.flatMap((rule) => {
    const { weight } = rule.condition.parameters;
    return typeof weight === 'number' ? [{ rule, weight }] : [];
  });
  // Goals may go down to -1.5 and are normalized on release; preset rules start at 0 and are
  // reported as set.
  return (
    <section aria-label="权重微调">
      <h4 className="font-semibold text-ink text-small">权重微调</h4>
      <p className="text-note">
        这里显示已开启规则的实际权重。算法权重正值执行，负值反向执行，0 不参与评分；考试和最少变更只支持 0–1.5
        的软目标权重。
      </p>
      {goals.length + weighed.length === 0 ? (
        <p className="mt-2 text-ink-3 text-small">选择预设或开启上方规则后，可在这里调整权重。</p>
      ) : (
        <div className="mt-2 grid gap-x-8 gap-y-2 sm:grid-cols-2">
          {goals.map(({ key, label }) => (
            <StrategyWeightSlider
              key={key}
              label={label}
              value={algorithmWeights[key]}
              minimum={LEAST_WEIGHT}
              normalize={normalizeStrategyWeight}
              onChange={(weight) => setWeight(key, weight)}
            />
          ))}
          {weighed.map(({ rule, weight }) => (
            <StrategyWeightSlider
              key={rule.id}
              label={presetRuleLabel(rule)}
              value={weight}
              minimum={0}
              onChange={(next) => setPresetRuleWeight(rule.id, next)}
            />
          ))}
        </div>
      )}
    </section>
  );
}
