/*
 * Edits the defaults for new homework as one draft and writes them together on submit. The panel
 * waits for an owner and a loaded preference, then mounts the form, which keeps the draft and
 * passes the current values with a single onChange to the title, state and category sections.
 * Those sections keep no copy of the preferences; they send back changed fields, which the form
 * lays over the draft. Submitting validates the draft, merges it into what the store holds at that
 * moment and then drops it.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Switch } from '#core/kit/Checkbox.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { mergeChanges } from '#core/merge-changes.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { type AssignmentPreferences, validateAssignmentPreferences } from '#shell/preferences/model/assignments.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';
import { CategoriesSection } from './CategoriesSection.tsx';
import { StatesSection } from './StatesSection.tsx';
import { TitleSection } from './TitleSection.tsx';

const ASSIGNMENTS = 'personal.assignments';

/**
 * The contract between the form and its sections. Fields are merged at the top level only, so a
 * section that changes part of a nested object or list must send the whole of it.
 */
export interface AssignmentSectionProps {
  preferences: AssignmentPreferences;
  onChange: (fields: Partial<AssignmentPreferences>) => void;
}

/** What new homework begins with. Nothing is stored before 保存设置. */
export function AssignmentSettingsPanel({ ownerId }: SettingsPanelProps) {
  const { value: stored, loading } = usePreference(ownerId, ASSIGNMENTS);
  if (!ownerId) {
    return (
      <StatusPanel
        tone="error"
        title="作业偏好暂时无法读取"
        action={
          <Button variant="secondary" onClick={() => location.reload()}>
            重试
          </Button>
        }
      />
    );
  }
  if (loading) return <p className="text-small">正在加载作业偏好…</p>;
  // The form mounts only after loading, so its first render already has the stored values to fall
  // back on.
  return <AssignmentForm ownerId={ownerId} stored={stored} />;
}

function AssignmentForm({ ownerId, stored }: { ownerId: string; stored: AssignmentPreferences }) {
  /** As they were when the first change was made, and as they are now. */
  const [draft, setDraft] = useState<{ before: AssignmentPreferences; now: AssignmentPreferences }>();
  const [isSaved, setSaved] = useState(false);
  const { isSaving, message, setMessage, save } = useSaving();
  // Until the first edit there is no draft and the form follows the stored preference, also when
  // that changes.
  const preferences = draft?.now ?? stored;
  // The first edit fixes the stored value as before; later edits move only now. Both spreads read
  // this render's values, so fields that change together belong in one call.
  const onChange = (fields: Partial<AssignmentPreferences>) =>
    setDraft({ before: draft?.before ?? stored, now: { ...preferences, ...fields } });
  const section = { preferences, onChange };

  function submit() {
    setSaved(false);
    // An invalid draft stops here with a message, before any request, and stays in the form for
    // correction.
    const now = validateAssignmentPreferences(preferences);
    if (!now) return setMessage('作业偏好格式无效，请检查设置。');
    void save(async () => {
      // Each edit makes a new draft object, so comparing with the one captured at submit shows
      // whether something was edited during the save. If so, the values just saved become the new
      // before.
      const before = draft?.before ?? stored;
      await changePreference(ownerId, ASSIGNMENTS, (present) => mergeChanges(before, now, present, { id: 'status' }));
      // What was changed while it was on its way is still to be saved.
      setDraft((latest) => (latest && latest !== draft ? { before: now, now: latest.now } : undefined));
      // Reached only when the write went through; a failed one leaves the draft as it was.
      setSaved(true);
    }, '保存失败，请稍后重试');
  }

  return (
    <>
      <TitleSection {...section} />
      <StatesSection {...section} />
      <CategoriesSection {...section} />
      <SettingsSection title="家长与答案可见性" description="发布作业时的默认值，可在发布面板逐作业调整。">
        <SettingRows>
          <SettingRow label="家长默认可见" description="开启后新作业默认对家长可见。">
            <Switch
              aria-label="家长默认可见"
              checked={preferences.parentVisibleDefault}
              onChange={({ target }) => onChange({ parentVisibleDefault: target.checked })}
            />
          </SettingRow>
          <SettingRow label="答案默认可见" description="开启后新作业默认对学生可见答案。">
            <Switch
              aria-label="答案默认可见"
              checked={preferences.answerVisibleDefault}
              onChange={({ target }) => onChange({ answerVisibleDefault: target.checked })}
            />
          </SettingRow>
        </SettingRows>
      </SettingsSection>
      <footer className="-bottom-4 lg:-bottom-6 sticky -mx-1 -mb-4 flex items-center justify-end gap-3 border-line border-t bg-sheet px-1 py-3 lg:-mb-6">
        {isSaved ? (
          <p role="status" className="flex items-center gap-1 text-good text-small">
            <Check aria-hidden="true" />
            作业偏好已保存。
          </p>
        ) : null}
        {message ? (
          <p role="alert" className="text-bad text-small">
            {message}
          </p>
        ) : null}
        <Button loading={isSaving} onClick={submit}>
          保存设置
        </Button>
      </footer>
    </>
  );
}
