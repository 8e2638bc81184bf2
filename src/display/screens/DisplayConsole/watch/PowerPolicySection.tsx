import { ChevronDown } from 'lucide-react';
import { useId, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { DEFAULT_POWER_POLICY, type PowerPolicy } from '../../../contract/power-policy.ts';
import { minuteText, readMinute, toggleWeekday } from '../../../model/minutes.ts';
import { doPoliciesClash, samePowerPolicy } from '../../../model/watch.ts';
import { WeekdayChips } from '../WeekdayChips.tsx';

const SCHOOL_DAYS = [1, 2, 3, 4, 5];
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

interface PowerPolicySectionProps {
  policy: PowerPolicy | null;
  busy: boolean;
  canControl: boolean;
  /** Answers whether it was saved. */
  onSave(policy: PowerPolicy): Promise<boolean>;
}

/** What the display does by itself. Edits lie over what it has until they are saved. */
export function PowerPolicySection({ policy, busy, canControl, onSave }: PowerPolicySectionProps) {
  const [isOpen, setOpen] = useState(false);
  const [edits, setEdits] = useState<Partial<PowerPolicy>>({});
  const body = useId();
  const draft = { ...(policy ?? DEFAULT_POWER_POLICY), ...edits };
  const isUnsaved = policy !== null && !samePowerPolicy(draft, policy);
  const isLocked = busy || policy === null;
  const edit = (change: Partial<PowerPolicy>) => setEdits((former) => ({ ...former, ...change }));
  /** What was saved may hold more than her own changes. */
  const save = async () => (await onSave(draft)) && setEdits({});
  const setDays = (days: number[]) => edit({ shutdownWeekdays: days, lockWeekdays: days });

  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? body : undefined}
        onClick={() => setOpen(!isOpen)}
        className="flex w-full items-center gap-3 text-left"
      >
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-ink">设备策略</span>
          <span className="block text-note">登录自启 · 定时关机 · 定时锁屏</span>
        </span>
        <ChevronDown className={classNames('text-ink-2 transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen ? (
        <div id={body} className="mt-4 flex flex-col gap-4">
          <div className="flex flex-wrap items-center gap-2">
            <p role="status" className={classNames('mr-auto text-small', isUnsaved && 'text-warn')}>
              {isUnsaved ? '有未保存修改' : policy ? '策略已同步' : '策略暂不可用'}
            </p>
            <Button variant="secondary" size="sm" disabled={isLocked} onClick={() => setDays(SCHOOL_DAYS)}>
              工作日
            </Button>
            <Button variant="secondary" size="sm" disabled={isLocked} onClick={() => setDays(EVERY_DAY)}>
              每天
            </Button>
            <Button variant="secondary" size="sm" disabled={isLocked || !isUnsaved} onClick={() => setEdits({})}>
              恢复已同步
            </Button>
          </div>
          <div>
            <Checkbox
              checked={draft.startupEnabled}
              disabled={isLocked}
              onChange={({ target }) => edit({ startupEnabled: target.checked })}
            >
              开机后自动进入大屏
            </Checkbox>
            <p className="text-ink-3 text-note">Windows 登录自启；电脑完全断电时需配合系统唤醒或 BIOS 定时开机。</p>
          </div>
          <TimedDeed
            label="每天自动关机"
            timeLabel="关机时间"
            weekdaysLabel="关机生效星期"
            isOn={draft.shutdownEnabled}
            minute={draft.shutdownTimeMinute}
            weekdays={draft.shutdownWeekdays}
            disabled={isLocked}
            onSwitch={(shutdownEnabled) => edit({ shutdownEnabled })}
            onTime={(shutdownTimeMinute) => edit({ shutdownTimeMinute })}
            onWeekdays={(shutdownWeekdays) => edit({ shutdownWeekdays })}
          />
          <TimedDeed
            label="定时软件锁屏"
            note="锁屏是大屏软件锁定，可由教师远程解除。"
            timeLabel="锁屏时间"
            weekdaysLabel="锁屏生效星期"
            isOn={draft.lockEnabled}
            minute={draft.lockTimeMinute}
            weekdays={draft.lockWeekdays}
            disabled={isLocked}
            onSwitch={(lockEnabled) => edit({ lockEnabled })}
            onTime={(lockTimeMinute) => edit({ lockTimeMinute })}
            onWeekdays={(lockWeekdays) => edit({ lockWeekdays })}
          />
          {doPoliciesClash(draft) ? (
            <p role="alert" className="text-small text-warn">
              关机和锁屏设置在同一时间，系统会优先关机，锁屏不会单独显示。
            </p>
          ) : null}
          <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
            <Button variant="secondary" loading={busy} paused={!canControl || !isUnsaved} onClick={() => void save()}>
              {isUnsaved ? '保存并同步' : '已同步'}
            </Button>
            <p className="text-small">{policy ? '策略会保存在云端并同步到设备' : '请刷新后重试'}</p>
          </div>
          <p className="text-ink-3 text-note">
            设备离线时策略会保留在云端，恢复连接后自动同步。定时关机前请确保课件和登记数据已保存。
          </p>
        </div>
      ) : null}
    </>
  );
}

function TimedDeed({
  label,
  note,
  timeLabel,
  weekdaysLabel,
  isOn,
  minute,
  weekdays,
  disabled,
  onSwitch,
  onTime,
  onWeekdays,
}: {
  label: string;
  note?: string;
  timeLabel: string;
  weekdaysLabel: string;
  isOn: boolean;
  minute: number;
  weekdays: readonly number[];
  disabled: boolean;
  onSwitch(isOn: boolean): void;
  onTime(minute: number): void;
  onWeekdays(days: number[]): void;
}) {
  return (
    <div className="flex flex-col gap-2">
      <div>
        <Checkbox checked={isOn} disabled={disabled} onChange={({ target }) => onSwitch(target.checked)}>
          {label}
        </Checkbox>
        {note ? <p className="text-ink-3 text-note">{note}</p> : null}
      </div>
      <Field label={timeLabel} className="w-32">
        <TextInput
          type="time"
          value={minuteText(minute)}
          disabled={disabled}
          onChange={({ target }) => onTime(readMinute(target.value) ?? 0)}
        />
      </Field>
      <WeekdayChips
        label={weekdaysLabel}
        prefix="周"
        days={weekdays}
        disabled={disabled}
        onToggle={(day) => {
          const days = toggleWeekday(weekdays, day);
          // One day stays.
          if (days.length > 0) onWeekdays(days);
        }}
      />
    </div>
  );
}
