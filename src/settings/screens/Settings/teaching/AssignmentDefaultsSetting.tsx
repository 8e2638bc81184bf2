/*
 * Offers two switches for the visibility that a new assignment starts with. Both are fields of one
 * stored preference, read and written through useSavedChange, whose remaining values feed the
 * status in the header. A guest sees the section without switches, and they also wait until
 * loading is over.
 */
import { Switch } from '#core/kit/Checkbox.tsx';
import { useSavedChange } from '../../../parts/use-saved-change.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { SavedStatus } from './SavedStatus.tsx';

/**
 * `as const` keeps each field name as a literal type, so that value[field] below is checked
 * against the preference.
 */
const switches = [
  { field: 'parentVisibleDefault', label: '家长默认可见', note: '发布新作业时「家长可见」开关的初始状态。' },
  { field: 'answerVisibleDefault', label: '答案默认可见', note: '发布新作业时「答案可见」开关的初始状态。' },
] as const;

export function AssignmentDefaultsSetting({ ownerId }: { ownerId: string | null }) {
  // Saved and kept here read the same, so the teacher isn't told which of the two happened.
  const { value, loading, change, ...saving } = useSavedChange(ownerId, 'personal.assignments', {
    saved: '已保存',
    keptHere: '已保存',
    failed: '保存失败',
  });
  return (
    <SettingsSection
      title="作业默认行为"
      description="设置发布作业时的默认可见性与分类偏好，可在每次发布时单独调整。"
      actions={<SavedStatus {...saving} />}
    >
      {loading ? <p className="text-small">加载中…</p> : null}
      {ownerId && !loading ? (
        <SettingRows>
          {switches.map(({ field, label, note }) => (
            <SettingRow key={field} label={label} description={note}>
              <Switch
                aria-label={`切换${label}`}
                checked={value[field]}
                aria-disabled={saving.isSaving}
                onChange={({ target }) => change((stored) => ({ ...stored, [field]: target.checked }))}
              />
            </SettingRow>
          ))}
        </SettingRows>
      ) : null}
    </SettingsSection>
  );
}
