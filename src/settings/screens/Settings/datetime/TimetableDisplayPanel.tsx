import { useState } from 'react';
import { Switch } from '#core/kit/Checkbox.tsx';
import { messageOf } from '#core/request/errors.ts';
import { savePreference } from '#shell/preferences/store.ts';
import { useTimetableDisplay } from '#timetable/parts/use-timetable-display.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';

const switches = [
  ['showSaturday', '显示周六课程', '单独控制周六课程列是否显示。'],
  ['showSunday', '显示周日课程', '单独控制周日课程列是否显示。'],
  ['showNonCurrentWeek', '显示非本周课程', '开启后将同时把单双周的所有课程全部混合列出。'],
  ['showDateInHeader', '显示课程表日期', '关闭后表头只显示周几，课程格子更紧凑。'],
  ['showDayPartSeparators', '显示早/中/晚时段分隔', '关闭后隐藏上午、下午和晚间之间的分隔行。'],
  ['showTeacherNames', '显示科任老师', '班级课表中在学科右下角显示教师姓名。'],
] as const;
type SwitchName = (typeof switches)[number][0];

/** How the teacher's and the classes' timetables look. */
export function TimetableDisplayPanel({ ownerId }: { ownerId: string | null }) {
  const { stored, pressed, message, press } = useSwitches(ownerId);
  return (
    <SettingsSection title="课程表显示" description="设置在个人及班级课程表视图中的偏好项。修改后自动保存。">
      {message ? (
        <p role="alert" className="text-bad text-small">
          {message}
        </p>
      ) : null}
      <SettingRows>
        {switches.map(([name, label, note]) => (
          <SettingRow key={name} label={label} description={note}>
            <Switch
              aria-label={label}
              checked={pressed[name] ?? stored[name]}
              onChange={({ target }) => press(name, target.checked)}
            />
          </SettingRow>
        ))}
      </SettingRows>
    </SettingsSection>
  );
}

/** A pressed switch shows so at once, and goes back when it could not be saved. */
function useSwitches(ownerId: string | null) {
  const { weekend, showNonCurrentWeek, showDates, showDayParts, showTeachers } = useTimetableDisplay();
  const [pressed, setPressed] = useState<Partial<Record<SwitchName, boolean>>>({});
  const [message, setMessage] = useState('');

  async function press(name: SwitchName, isOn: boolean) {
    setPressed((others) => ({ ...others, [name]: isOn }));
    setMessage('');
    if (!ownerId) return;
    try {
      const { warning } = await savePreference(ownerId, `personal.timetable.${name}`, isOn);
      if (warning) setMessage(warning);
    } catch (error) {
      setPressed(({ [name]: _, ...others }) => others);
      setMessage(messageOf(error, '课表显示设置保存失败'));
    }
  }

  const stored: Record<SwitchName, boolean> = {
    showSaturday: weekend.saturday,
    showSunday: weekend.sunday,
    showNonCurrentWeek,
    showDateInHeader: showDates,
    showDayPartSeparators: showDayParts,
    showTeacherNames: showTeachers,
  };
  return { stored, pressed, message, press };
}
