/*
 * Lets the user mark, setting by setting, whether it is personal or follows the organization.
 * Choices are collected locally as edits and laid over the stored preference, both on screen and
 * when saving. Only the save button writes them, and the result is told by an error or a success
 * line.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSaving } from '#core/request/use-saving.ts';
import {
  type OrgManagedSubscriptions,
  orgManagedSettingKeys,
  orgManagedSettingLabels,
} from '#shell/preferences/model/org-managed-settings.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';

/**
 * Named once because the read and the write must use the same key.
 */
const SUBSCRIPTIONS = 'personal.orgManagedSettingsSubscriptions';

/**
 * Keyed by the subscription type, so a new setting without a description does not compile.
 */
const descriptions: Record<keyof OrgManagedSubscriptions, string> = {
  subjectList: '设置页学科选项、课程表可选学科、任教与班干部科代表使用的学科列表。',
  periods: '每日各节次的上课/下课时间，影响教师课程表与班级课程表。',
  weekStart: '每周第一天，影响所有日历组件与周数计算。',
  timetableDisplay: '周末展示与非本周课程显示偏好，影响课表展示。',
  calendarSubscriptions: '日历中显示的事件来源（待办、节假日、课表、考试等）。',
  dateOverrides: '全校调休与按班级调课映射。',
};

/**
 * The ORG choice is marked unavailable but keeps its place in the list, so its value stays within
 * the options.
 */
const owners = [
  { value: 'PERSONAL', label: '个人自定义' },
  { value: 'ORG', label: '跟随组织（即将支持）', unavailable: '即将支持' },
] as const;

/** Which settings are to follow the school one day. Until then each has the teacher's own value. */
export function OrgManagedSettingsPanel({ ownerId }: { ownerId: string | null }) {
  const { value: stored, loading } = usePreference(ownerId, SUBSCRIPTIONS);
  // Holds only the settings touched here. A key that is absent shows the stored value: with an
  // edit for periods alone, weekStart still follows the preference.
  const [edits, setEdits] = useState<Partial<OrgManagedSubscriptions>>({});
  const [isSaved, setSaved] = useState(false);
  const { isSaving, message, save } = useSaving();

  function submit() {
    // Takes away the earlier success line, so that it cannot stand beside a new failure.
    setSaved(false);
    void save(async () => {
      // Merges into the value present at the time of writing, so settings not touched here keep
      // whatever they have by then.
      await changePreference(ownerId, SUBSCRIPTIONS, (present) => ({ ...present, ...edits }));
      // Reached only if the write did not throw.
      setSaved(true);
    }, '保存失败');
  }

  return (
    <SettingsSection
      title="订阅组织管理设置"
      description="选择哪些设置跟随组织统一配置。当前全部使用“个人自定义”。"
      actions={
        <Button size="sm" loading={isSaving} disabled={loading || isDemoBuild} onClick={submit}>
          保存
        </Button>
      }
    >
      {loading ? <p className="text-small">正在加载订阅设置…</p> : null}
      {message ? (
        <p role="alert" className="text-bad text-small">
          {message}
        </p>
      ) : null}
      {isSaved ? (
        <p role="status" className="text-good text-small">
          订阅偏好已保存，“跟随组织”的项目将在开放后生效。
        </p>
      ) : null}
      <SettingRows>
        {orgManagedSettingKeys.map((key) => (
          <SettingRow key={key} label={orgManagedSettingLabels[key]} description={descriptions[key]}>
            <Segmented
              size="sm"
              ariaLabel={orgManagedSettingLabels[key]}
              options={owners}
              value={edits[key] ?? stored[key]}
              onChange={(value) => setEdits({ ...edits, [key]: value })}
            />
          </SettingRow>
        ))}
      </SettingRows>
    </SettingsSection>
  );
}
