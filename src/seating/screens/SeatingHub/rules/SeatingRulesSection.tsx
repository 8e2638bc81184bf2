/*
 * Lays out the rule settings of the seating hub: basic switches first, then the hard limits, then
 * a folded panel with presets, advanced switches and weights. The parts do not pass data to one
 * another; each reads the shared draft and changes it through `useRuleChanges`, so applying a
 * preset shows up in the switches and weights at once. `RulesNotes` closes the section with what
 * the current settings mean for the next run.
 */
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { SEATING_RULE_DEFINITIONS } from '../../../model/strategy-tables.ts';
import { CollapsiblePanel } from '../CollapsiblePanel.tsx';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { Restrictions } from './Restrictions.tsx';
import { RuleToggles } from './RuleToggles.tsx';
import { StrategyPresets } from './StrategyPresets.tsx';
import { StrategyWeights } from './StrategyWeights.tsx';

export const RULES_LABEL = '排座偏好';

/** 排座规则: what a good plan is, and what must hold. */
export function SeatingRulesSection() {
  // Whether this panel is open is kept in the shared view, not here, so other code using that view
  // can open it. `openSection` holds a single value: opening this panel replaces the section named
  // there, and closing it writes null. The two panels inside keep their own state and start
  // closed.
  const { openSection, show } = useSeatingView();
  return (
    <CollapsiblePanel
      title="排座规则"
      ariaLabel={RULES_LABEL}
      description="按课堂实际情况选择规则，生成方案时会应用到当前班级。"
      open={openSection === 'rules'}
      onOpenChange={(open) => show({ openSection: open ? 'rules' : null })}
    >
      <h4 className="font-semibold text-ink text-small">基础规则</h4>
      <p className="text-note">先按学生在校状态决定是否进入本次排座。</p>
      <RuleToggles category="basic" />
      <Restrictions />
      <CollapsiblePanel
        title="高级策略"
        ariaLabel="高级策略"
        description="策略方案、画像策略与规则权重"
        defaultOpen={false}
        className="-mx-4"
      >
        <div className="flex flex-col gap-4">
          <StrategyPresets />
          <RuleToggles category="advanced" />
          <StrategyWeights />
        </div>
      </CollapsiblePanel>
      <RulesNotes />
    </CollapsiblePanel>
  );
}

function RulesNotes() {
  const { draft } = useSeatingWorkbench();
  const { reset } = useRuleChanges();
  const { algorithmRules, input, profile } = draft;
  // True as soon as one sensitive rule is on. The warning also needs the snapshot to be absent, so
  // it goes away when a snapshot exists or the last sensitive rule is switched off.
  const asksForProfiles = SEATING_RULE_DEFINITIONS.some(({ key, sensitive }) => sensitive && algorithmRules[key]);
  const studentCount = input.students.length;
  return (
    <div className="-mx-4 border-line border-t px-4 pt-3 text-note">
      {asksForProfiles && !input.request.profileSnapshotId && (
        <p className="text-warn">开启的规则包含敏感维度，点击“生成座位”时会请求画像授权。</p>
      )}
      {profile.message && (
        <p role="status" className={classNames(profile.kind === 'error' && 'text-bad')}>
          {profile.message}
        </p>
      )}
      <p>{studentCount > 0 ? `当前班级共有 ${studentCount} 名学生` : '当前班级还没有可排座学生'}</p>
      <p>规则只参与本次求解；保存的是最终座位关系，不保存学生画像原值。</p>
      <div className="mt-2 flex flex-wrap items-center gap-x-3">
        <Button variant="secondary" size="sm" onClick={reset}>
          恢复默认
        </Button>
        <span>设置完成后，点击座位图上方“生成座位”。</span>
      </div>
    </div>
  );
}
