/*
 * Edits the stored setting of the dashboard's countdown card: whether it is on, which countdown it
 * points to and whether it shows days alone. The controls hold no state of their own; they show
 * the stored setting and write to it through `set`, one field at a time.
 */
import { Switch } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { examCountdownPresets } from '#shell/calendar/countdowns.ts';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import type { CountdownCardSetting, CountdownEvent } from '#shell/preferences/model/countdown-preferences.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';

/** What the dashboard counts to. */
export function CardSettings({ ownerId, events }: { ownerId: OwnerId; events: readonly CountdownEvent[] }) {
  const { value: setting, change } = usePreference(ownerId, 'personal.countdownCard');
  // Merges into the setting handed to the updater, not the one last drawn, so changing one field
  // keeps the others as stored.
  const set = (changed: Partial<CountdownCardSetting>) => change((stored) => ({ ...stored, ...changed }));

  // The prefix tells the two kinds apart within one string: an event with the id `custom-17-ab`
  // gets the value `custom:custom-17-ab`.
  const sources = [
    ...examCountdownPresets.map(({ type, label }) => ({ value: `preset:${type}`, text: `${label}（预设）` })),
    ...events.map(({ id, name }) => ({ value: `custom:${id}`, text: `${name}（自定义）` })),
  ];
  // The setting may still name an event that is no longer listed. A disabled option then carries
  // that value, since a select without a matching option could not show the choice as deleted.
  const isGone = setting.source !== null && !sources.some(({ value }) => value === setting.source);

  return (
    <Sheet
      aria-label="工作台倒数日卡片设置"
      className="flex flex-wrap items-center gap-x-5 gap-y-2 px-5 py-3 max-md:px-4"
    >
      <Switch
        aria-label="启用工作台倒数日卡片"
        checked={setting.enabled}
        onChange={({ target }) => set({ enabled: target.checked })}
      >
        <span className="font-semibold text-ink">工作台卡片</span>
      </Switch>
      <Select
        aria-label="选择卡片"
        value={setting.source ?? ''}
        disabled={!setting.enabled}
        onChange={({ target }) => set({ source: target.value || null })}
        className="w-60 max-md:w-full"
      >
        <option value="">不选择</option>
        {isGone ? (
          <option value={setting.source ?? ''} disabled>
            已删除的倒数日
          </option>
        ) : null}
        {sources.map(({ value, text }) => (
          <option key={value} value={value}>
            {text}
          </option>
        ))}
      </Select>
      <Switch
        aria-label="工作台倒数日只显示天数"
        checked={setting.daysOnly}
        disabled={!setting.enabled}
        onChange={({ target }) => set({ daysOnly: target.checked })}
      >
        只显示天数
      </Switch>
    </Sheet>
  );
}
