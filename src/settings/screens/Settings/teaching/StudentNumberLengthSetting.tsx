/*
 * Sets how many final digits of the formal student number serve as the number within a class. The
 * value lives in the same stored teaching preferences as the default class, read and changed
 * through useSavedChange, whose saving state goes to SavedStatus in the head of the section.
 */
import { Select } from '#core/kit/Select.tsx';
import { studentNumberLengths } from '#roster/model/student-numbers.ts';
import { useSavedChange } from '../../../parts/use-saved-change.ts';
import { SettingRow } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { SavedStatus } from './SavedStatus.tsx';

export function StudentNumberLengthSetting({ ownerId }: { ownerId: string | null }) {
  // What is left in saving, among it isSaving, status and failure, is spread into SavedStatus as
  // props.
  const { value, loading, change, ...saving } = useSavedChange(ownerId, 'personal.teachingPreferences', {
    saved: '已同步',
    keptHere: '服务端暂不可用，已保存到当前浏览器',
    failed: '保存失败',
  });
  return (
    <SettingsSection
      title="作业登记号数"
      description="默认从正式学号末尾提取班级内学号；重复号数会标记“*”，便于识别可能的复学生。"
      actions={<SavedStatus {...saving} />}
    >
      {loading ? (
        <p className="text-small">加载中…</p>
      ) : (
        <SettingRow label={<label htmlFor="class-student-number-length">班级内学号取末尾</label>}>
          <Select
            id="class-student-number-length"
            value={value.classStudentNumberLength}
            disabled={!ownerId}
            aria-disabled={saving.isSaving}
            onChange={({ target }) => {
              // The DOM gives the option's value as a string, so the lengths are compared as
              // strings and the list's own entry is stored: '4' would match a 4 in the list and
              // save that 4. A value outside the list saves nothing.
              const length = studentNumberLengths.find((one) => String(one) === target.value);
              if (length) void change((stored) => ({ ...stored, classStudentNumberLength: length }));
            }}
          >
            {studentNumberLengths.map((length) => (
              <option key={length} value={length}>
                末 {length} 位
              </option>
            ))}
          </Select>
        </SettingRow>
      )}
    </SettingsSection>
  );
}
