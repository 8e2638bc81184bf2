/*
 * Offers ready-made strategies as cards and applies the pressed one to the draft's settings. A
 * press applies at once and keeps the teacher's own rules, unless the checkbox asks to replace
 * them; then the preset waits in `waiting` until the dialog is confirmed. Both ways end in
 * `apply`, which computes the new settings from the draft and hands them to `applyPreset`. The
 * card in force and its number of changes are derived from the draft on each render, not
 * remembered.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Dialog } from '#core/kit/Dialog.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { isPresetRule } from '../../../model/custom-rules.ts';
import { presetSummary, STRATEGY_PRESETS, type StrategyPreset } from '../../../model/strategy-presets.ts';
import { applyStrategyPreset, presetInForce } from '../../../model/strategy-settings.ts';
import { useRuleChanges } from '../editing/use-rule-changes.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** Ready-made strategies. One that was changed since can be pressed again. */
export function StrategyPresets() {
  const { draft } = useSeatingWorkbench();
  const { applyPreset } = useRuleChanges();
  const [replacesRules, setReplacesRules] = useState(false);
  // Both the dialog's switch and its subject: a preset here means the dialog is open, null means
  // it is closed.
  const [waiting, setWaiting] = useState<StrategyPreset | null>(null);
  // Compared with the listed presets by identity, so it must refer to an entry of
  // `STRATEGY_PRESETS` itself; an equal copy would leave every card unmarked.
  const present = presetInForce(draft);
  // Rules that belong to a preset are left out, because the dialog names only the teacher's own
  // rules as those to be removed.
  const ownRuleCount = draft.customRules.filter((rule) => !isPresetRule(rule)).length;

  function apply({ id }: StrategyPreset, mode: 'preserve' | 'replace') {
    const application = applyStrategyPreset(draft, id, mode);
    // Without a result the draft is left alone; the dialog closes in either case.
    if (application) applyPreset(application.settings);
    setWaiting(null);
  }

  return (
    <section aria-label="选择策略方案">
      <h4 className="font-semibold text-ink text-small">选择策略方案</h4>
      <p className="text-note">
        点击修改规则和权重，当前手动座位保留；再点“生成座位”预览新方案。教师自定义规则默认保留。
      </p>
      <div className="mt-2 grid gap-2 sm:grid-cols-2 lg:grid-cols-3">
        {STRATEGY_PRESETS.map((preset) => (
          <PresetCard
            key={preset.id}
            preset={preset}
            changes={preset === present?.preset ? present.changes : null}
            onPress={() => (replacesRules ? setWaiting(preset) : apply(preset, 'preserve'))}
          />
        ))}
      </div>
      <Checkbox className="mt-3" checked={replacesRules} onChange={({ target }) => setReplacesRules(target.checked)}>
        替换教师自定义规则（下次套用时会移除当前自定义条件）
      </Checkbox>
      {present && (
        <p role="status" className="mt-2 text-small">
          <strong className="font-semibold text-ink">{present.preset.name}</strong>{' '}
          {present.changes > 0 ? `已微调 ${present.changes} 项` : '与预设一致'}
          <span className="ml-2 text-ink-3">再次点击该策略可恢复预设权重。</span>
        </p>
      )}
      <Dialog
        open={waiting !== null}
        onClose={() => setWaiting(null)}
        title="替换教师自定义规则？"
        cancellable
        footer={<Button onClick={() => waiting && apply(waiting, 'replace')}>确认替换并应用</Button>}
      >
        <p>
          将移除当前 {ownRuleCount} 条教师自定义规则，再应用“{waiting?.name ?? '所选'}
          ”。当前座位保持不变，生成新方案后才能保存。
        </p>
      </Dialog>
    </section>
  );
}

function PresetCard({
  preset,
  changes,
  onPress,
}: {
  preset: StrategyPreset;
  /** Since it was applied; null for one that is not in force. */
  changes: number | null;
  onPress: () => void;
}) {
  // Zero is a valid count, so the test is for null and not for truthiness: null is a card not in
  // force, 0 one that matches its preset, and 2 one with two changes, which gets the warning
  // badge.
  const isInForce = changes !== null;
  return (
    <button
      type="button"
      aria-label={`套用${preset.name}策略`}
      aria-pressed={isInForce}
      onClick={onPress}
      className={classNames(
        'flex flex-col items-start rounded-control border px-3 py-2.5 text-left transition-colors',
        isInForce ? 'border-primary bg-primary-soft' : 'border-line-strong hover:bg-sunken',
      )}
    >
      <span className="flex w-full items-center justify-between gap-2 font-semibold text-body text-ink">
        {preset.name}
        {isInForce && (
          <StatusBadge tone={changes > 0 ? 'warning' : 'success'}>{changes > 0 ? '已微调' : '当前设置'}</StatusBadge>
        )}
      </span>
      <span className="text-note">{preset.description}</span>
      <span className="mt-1.5 text-ink-3 text-note">
        预设值{' '}
        {presetSummary(preset)
          .map(({ label, value }) => `${label.replace(/权重$/, '')} ${value.toFixed(2)}`)
          .join(' · ')}
      </span>
    </button>
  );
}
