/*
 * Switches the automatic title prefix on or off and, while it is on, offers a choice of template
 * with a preview. Both controls go through change, which sends a complete titlePrefix object to
 * the form.
 */
import { Switch } from '#core/kit/Checkbox.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { type AssignmentPreferences, formatAssignmentTitlePrefix } from '#shell/preferences/model/assignments.ts';
import { SettingsSection } from '../SettingsSection.tsx';
import type { AssignmentSectionProps } from './AssignmentSettingsPanel.tsx';

/**
 * Derived from the preference type, so the options below are checked against the templates it
 * allows.
 */
type TitlePrefix = AssignmentPreferences['titlePrefix'];

/**
 * The select offers just these entries. A new template in the type must be added here by hand, as
 * the compiler does not ask for it.
 */
const templates: { value: TitlePrefix['template']; label: string }[] = [
  { value: 'WEEK', label: '周前缀（第N周·周几）' },
  { value: 'DATE', label: '日期前缀（如 0616）' },
  { value: 'WEEK_DATE', label: '日期+周前缀' },
];

export function TitleSection({ preferences: { titlePrefix }, onChange }: AssignmentSectionProps) {
  // The form merges only top-level fields, so the rest of titlePrefix has to be carried along.
  // Switching off { enabled: true, template: 'DATE' } gives { enabled: false, template: 'DATE' },
  // and the template is still chosen when the prefix is switched on again.
  const change = (fields: Partial<TitlePrefix>) => onChange({ titlePrefix: { ...titlePrefix, ...fields } });
  return (
    <SettingsSection
      title="作业标题"
      description="发布作业时自动在名称前加上固定前缀，帮助归类。"
      actions={
        <Switch
          aria-label="启用作业标题前缀"
          checked={titlePrefix.enabled}
          onChange={({ target }) => change({ enabled: target.checked })}
        />
      }
    >
      {titlePrefix.enabled ? (
        <div className="mt-3 flex flex-wrap items-end gap-x-4 gap-y-2">
          <Field label="前缀模板">
            <Select
              className="w-60"
              value={titlePrefix.template}
              onChange={({ target }) => change({ template: target.value as TitlePrefix['template'] })}
            >
              {templates.map(({ value, label }) => (
                <option key={value} value={value}>
                  {label}
                </option>
              ))}
            </Select>
          </Field>
          <p className="flex min-h-control items-center">
            预览：
            <span className="text-ink">{formatAssignmentTitlePrefix(titlePrefix.template)} · 作业</span>
          </p>
          <p className="w-full text-ink-3 text-note">
            周前缀依赖学期开学日与每周起始日（个人偏好里设置）；日期为发布当天，写入作业名后不再变化。
          </p>
        </div>
      ) : null}
    </SettingsSection>
  );
}
