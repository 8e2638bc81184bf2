/*
 * Sets how each fixed attendance session begins and which students count in the statistics. The
 * choices live in the teacher's stored preferences, and some also in this browser under the
 * selected account. A change writes the browser's copy first, where there is one, and then sends
 * the preference through useSavedChange. Until the preferences are loaded, the controls are
 * disabled and show what the browser has.
 */
import {
  getAttendanceDefaultMode,
  readExcludeLongLeaveFromDenominator,
  readExcludeSuspendedFromDenominator,
  setAttendanceDefaultMode,
  writeExcludeLongLeaveFromDenominator,
  writeExcludeSuspendedFromDenominator,
} from '#attendance/client/attendance-settings.ts';
import {
  attendanceSessionOptions,
  type FixedAttendanceSession,
  fixedAttendanceSessions,
} from '#attendance/model/attendance-sessions.ts';
import { attendanceDefaultModeOptions } from '#attendance/model/default-modes.ts';
import { Switch } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { useSelectedAccountId } from '#core/request/request-context.ts';
import type { TeachingPreferences } from '#shell/preferences/model/teaching-preferences.ts';
import { useSavedChange } from '../../../parts/use-saved-change.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { SavedStatus } from './SavedStatus.tsx';

/** `inBrowser`: kept here, too, for each account, so that a roll can be called without the service. */
const switches = [
  {
    field: 'excludeSuspendedFromDenominator',
    label: '休学排除统计分母',
    note: '开启后，休学学生不计入出勤率分母；普通请假计入分母但不计入出勤人数。',
    inBrowser: { read: readExcludeSuspendedFromDenominator, write: writeExcludeSuspendedFromDenominator },
  },
  {
    field: 'excludeLongLeaveFromDenominator',
    label: '长期请假排除统计分母',
    note: '开启后，长期请假学生不计入本场应到人数；普通请假计入分母但不计入出勤人数。',
    inBrowser: { read: readExcludeLongLeaveFromDenominator, write: writeExcludeLongLeaveFromDenominator },
  },
  {
    field: 'hideLongLeaveFromAttentionRanking',
    label: '关注榜屏蔽长期请假',
    note: '休学学生始终屏蔽；开启后长期请假学生不进入考勤关注榜。',
  },
  {
    field: 'showClubBadgesInAttendance',
    label: '晚修场显示社团徽标',
    note: '开启后，晚修场名单和座位点名会在学生姓名旁显示社团标签；关闭后仅隐藏徽标。',
  },
] satisfies {
  /**
   * Ties each field to the stored preferences, so a misspelt or removed one fails to compile.
   */
  field: keyof TeachingPreferences;
  label: string;
  note: string;
  inBrowser?: { read: (accountId: string | null) => boolean; write: (accountId: string | null, isOn: boolean) => void };
}[];

/**
 * A session without an option of its own is shown by its bare value.
 */
const sessionLabel = (session: FixedAttendanceSession) =>
  attendanceSessionOptions.find(({ value }) => value === session)?.label ?? session;

/** How a roll begins, and who counts in it. */
export function AttendanceDefaultsSetting({ ownerId }: { ownerId: string | null }) {
  // Keys the browser's copies, while ownerId keys the stored preferences. Without an account the
  // mode selects and the switches are disabled, except showClubBadgesInAttendance, which needs
  // only the loaded preferences.
  const accountId = useSelectedAccountId();
  const { value, loading, change, ...saving } = useSavedChange(ownerId, 'personal.teachingPreferences', {
    saved: '已同步',
    keptHere: '服务端不可用，已保存到当前设备',
    failed: '同步失败',
  });
  // Undefined for a guest and while loading, so that a value not yet read isn't shown as the
  // teacher's choice. A switch then falls back to the browser's copy, or to on if it has none, as
  // with hideLongLeaveFromAttentionRanking.
  const own = ownerId && !loading ? value : undefined;

  return (
    <SettingsSection
      title="考勤默认行为"
      description="为每个固定场次选择初始方式；自定义场次默认按正常处理。之后仍可逐个学生调整。"
      actions={<SavedStatus {...saving} savingText="同步中…" />}
    >
      <SettingRows>
        {fixedAttendanceSessions.map((session) => (
          <SettingRow key={session} label={sessionLabel(session)} description="本场没有记录时的默认方式。">
            <Select
              aria-label={`${sessionLabel(session)}默认方式`}
              value={getAttendanceDefaultMode(accountId, session, own?.attendanceDefaultModes)}
              disabled={!own || !accountId}
              aria-disabled={saving.isSaving}
              onChange={({ target }) => {
                // The select gives a plain string; finding it among the options turns it into a
                // typed mode, and an unknown value ends the handler here.
                const mode = attendanceDefaultModeOptions.find((option) => option.value === target.value)?.value;
                // aria-disabled only announces the state and doesn't stop the event, so a change
                // during a save has to be turned away here.
                if (!mode || saving.isSaving) return;
                // Written before the request, so the browser has the new mode even if the service
                // can't be reached.
                setAttendanceDefaultMode(accountId, session, mode);
                // Builds on the stored value and spreads the inner modes too: changing one session
                // would otherwise drop the modes of the others.
                void change((stored) => ({
                  ...stored,
                  attendanceDefaultModes: { ...stored.attendanceDefaultModes, [session]: mode },
                }));
              }}
            >
              {attendanceDefaultModeOptions.map((option) => (
                <option key={option.value} value={option.value}>
                  {option.label}
                </option>
              ))}
            </Select>
          </SettingRow>
        ))}
      </SettingRows>
      <p className="mb-2 border-line border-b pb-3 text-ink-3 text-note">
        “记忆上一场”按上午→下午→晚修顺序读取；上午场或上一场没有已提交记录时按正常处理。
      </p>
      <SettingRows>
        {switches.map(({ field, label, note, inBrowser }) => (
          <SettingRow key={field} label={label} description={note}>
            <Switch
              aria-label={label}
              checked={own ? own[field] : (inBrowser?.read(accountId) ?? true)}
              disabled={!own || (!accountId && field !== 'showClubBadgesInAttendance')}
              aria-disabled={saving.isSaving}
              onChange={({ target }) => {
                // The same guard as for the modes: it must come before the write, or the browser's
                // copy would change without the preference.
                if (saving.isSaving) return;
                // Does nothing for the two switches that have no copy in the browser.
                inBrowser?.write(accountId, target.checked);
                // Replaces just this field; the other switches and the session modes are carried
                // over from the stored value.
                void change((stored) => ({ ...stored, [field]: target.checked }));
              }}
            />
          </SettingRow>
        ))}
      </SettingRows>
    </SettingsSection>
  );
}
