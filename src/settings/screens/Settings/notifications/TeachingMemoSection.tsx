/*
 * Shows and edits the teacher's reminder settings: one switch with a lead time for the single
 * lessons, another with a time of day for the daily digest. Every control reads from the stored
 * preference and writes its own field back through `set`, so there is no save button. The time
 * field alone keeps a local copy of its text, because an unfinished time must not be stored. A
 * warning appears if the term has ended while either switch is on.
 */
import { useState } from 'react';
import { Switch } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import { type TeachingMemoConfig, teachingMemo } from '#shell/preferences/model/notifications.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { monthDayLabel } from '#timetable/model/weeks.ts';
import { useEndedTerm } from '#timetable/parts/personal/use-ended-term.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';

/**
 * Minutes before the lesson. A stored value outside this list is added to the choices when they
 * are drawn.
 */
const leadTimes = [5, 10, 15, 20, 30, 45, 60];

/** Reminders before the lessons of her own timetable. Each change holds at once. */
export function TeachingMemoSection({ ownerId }: { ownerId: OwnerId }) {
  const { value: memo, change } = usePreference(ownerId, 'personal.notifications.teachingMemo');
  /** While it is being typed it may be no time yet. */
  const [typedTime, setTypedTime] = useState<string>();
  // Merges the fields into what is stored at the time of the change, so two quick changes to
  // different fields don't undo each other. Without an owner nothing is written.
  const set = (fields: Partial<TeachingMemoConfig>) => {
    if (ownerId) void change((stored) => ({ ...stored, ...fields }));
  };
  const { enabled, leadMinutes, digestEnabled, digestTime } = memo;

  const endedOn = useEndedTerm();
  // The lead times pass through a set, so a stored 15 isn't offered twice, while a stored 25 lands
  // between 20 and 30. The comparison by number is needed because a plain sort orders as text and
  // would put 10 before 5.
  return (
    <SettingsSection
      title="教学备忘自动推送"
      description="根据个人课表在上课前自动推送备忘到通知中心；可再开启每日课表摘要。修改后自动保存。"
    >
      {endedOn && (enabled || digestEnabled) ? (
        <p role="status" className="mb-2 text-small text-warn">
          学期已于{monthDayLabel(endedOn)}结束，还没有设置下一学期：在设置新的开学日之前，不再推送每周的课程。
        </p>
      ) : null}
      <SettingRows>
        <SettingRow
          label="开启课前提醒"
          description="在个人课表中维护课程后，按设定时间推送「第几节 · 学科 · 地点」备忘。"
        >
          <Switch
            aria-label="开启课前提醒"
            checked={enabled}
            onChange={({ target }) => set({ enabled: target.checked })}
          />
        </SettingRow>
        {enabled ? (
          <SettingRow label="提醒时间">
            <Select
              aria-label="提醒时间"
              value={leadMinutes}
              onChange={({ target }) => set({ leadMinutes: Number(target.value) })}
            >
              {[...new Set([...leadTimes, leadMinutes])]
                .sort((a, b) => a - b)
                .map((minutes) => (
                  <option key={minutes} value={minutes}>
                    课前 {minutes} 分钟
                  </option>
                ))}
            </Select>
          </SettingRow>
        ) : null}
        <SettingRow label="每日课表摘要" description="每天到点推送当天全部课程一览。">
          <Switch
            aria-label="每日课表摘要"
            checked={digestEnabled}
            onChange={({ target }) => set({ digestEnabled: target.checked })}
          />
        </SettingRow>
        {digestEnabled ? (
          <SettingRow label="摘要时间">
            <TextInput
              type="time"
              aria-label="每日课表摘要时间"
              className="w-32"
              value={typedTime ?? digestTime}
              onChange={({ target }) => {
                // The typed text is kept even when it is no valid time; otherwise the field would
                // jump back to the stored time in the middle of typing.
                setTypedTime(target.value);
                // Only text that fits the preference's own schema is stored. A cleared field
                // leaves the last valid time in force.
                if (teachingMemo.shape.digestTime.safeParse(target.value).success) set({ digestTime: target.value });
              }}
            />
          </SettingRow>
        ) : null}
      </SettingRows>
    </SettingsSection>
  );
}
