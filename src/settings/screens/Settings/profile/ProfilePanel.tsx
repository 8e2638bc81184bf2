/*
 * Lets the teacher edit her name, stage, default subject and picture, saving each choice without a
 * common save button. Each displayed value is layered: a change still on its way in
 * `changes.shown` comes first, then what the session or the server's profile holds, then a
 * fallback. All edits go through the one `useProfileChanges` instance, which is also handed to the
 * avatar menu, so they share a single saving state and a single status text. The name has its own
 * small editor, which keeps a draft until it is submitted.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { gradeRangeLabel, gradeRanges, type OnboardingProfile } from '#shell/preferences/model/onboarding-profile.ts';
import type { PreferenceSaveResult } from '#shell/preferences/store.ts';
import { SettingRow, SettingRows } from '../SettingRow.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import { OwnAvatarSettings } from './OwnAvatarSettings.tsx';
import { useProfileChanges } from './use-profile-changes.ts';
import { useSubjectOptions } from './use-subject-options.ts';
import { usualStage } from './usual-stage.ts';

export type ProfilePanelProps = {
  /** Null until it has been read. */
  serverOnboardingProfile: OnboardingProfile | null;
  /** What is not given stays as it is stored. */
  onWriteOnboardingProfile: (change: Partial<OnboardingProfile>) => Promise<PreferenceSaveResult>;
  /**
   * Null stands for no default subject and is shown as the "none" option.
   */
  serverDefaultSubject: string | null;
};

/**
 * Limits typing in the input through `maxLength`; `saveName` itself does not check the length.
 */
const LONGEST_NAME = 100;

/** The teacher as others see her. Whatever she chooses is saved at once. */
export function ProfilePanel({
  serverOnboardingProfile,
  onWriteOnboardingProfile,
  serverDefaultSubject,
}: ProfilePanelProps) {
  const { session, schoolContext } = useSession();
  const changes = useProfileChanges(onWriteOnboardingProfile);
  const { shown, isSaving, status } = changes;
  // Stays empty when neither a pending change nor the session has a name, so that the label below
  // can tell a real name from a substitute.
  const storedName = shown.displayName ?? session?.displayName ?? '';
  // `||` rather than `??`, because an empty name must also fall through to the account label. With
  // no name and no label the result is 未设置姓名.
  const name = isDemoBuild ? '开发预览账户' : storedName || session?.accountLabel || '未设置姓名';
  // A stage just chosen wins over the stored grade range; the guess from her classes counts when
  // neither gives a label. A guess that matches no entry of `gradeRanges` leaves the select on its
  // hidden blank option.
  const stage = shown.stage ?? gradeRangeLabel(serverOnboardingProfile?.gradeRange) ?? usualStage(schoolContext);
  // Undefined means no change is pending, while null means she has just chosen none. With "数学"
  // stored and null chosen, this gives null; a plain `??` would bring "数学" back during the save.
  const subject = shown.defaultSubject === undefined ? serverDefaultSubject : shown.defaultSubject;
  // The current subject is passed along so that the select has an option for it even when the
  // subject list lacks it.
  const subjects = useSubjectOptions(subject);

  return (
    <SettingsSection
      title="个人信息"
      description={
        // What was saved stands for a moment in the place of the hint, so that nothing moves.
        <span className="grid *:[grid-area:1/1]">
          <span className={status ? 'invisible' : undefined}>
            头像、姓名、学段与默认学科点击即可修改，选择或输入即保存。
          </span>
          <span role="status">{status}</span>
        </span>
      }
      actions={<OwnAvatarSettings name={name} changes={changes} />}
    >
      <SettingRows>
        <SettingRow label="姓名">
          <NameField
            name={name}
            storedName={storedName || name}
            disabled={isDemoBuild || isSaving}
            onSave={changes.saveName}
          />
        </SettingRow>
        <SettingRow label="学段">
          <Select
            aria-label="学段"
            value={gradeRanges.some(({ label }) => label === stage) ? stage : ''}
            disabled={isDemoBuild}
            aria-disabled={isSaving}
            onChange={({ target }) => changes.saveStage(target.value)}
          >
            <option value="" disabled hidden />
            {gradeRanges.map(({ value, label }) => (
              <option key={value}>{label}</option>
            ))}
          </Select>
        </SettingRow>
        <SettingRow
          label="学科"
          description="学科选项来自全局学科列表，会影响课程表等可用学科，可在“设置 → 数据”中维护。"
        >
          <Select
            id="teacher-default-subject"
            aria-label="学科"
            value={subject ?? 'none'}
            disabled={isDemoBuild}
            aria-disabled={isSaving}
            onChange={({ target }) => changes.saveSubject(target.value === 'none' ? null : target.value)}
          >
            <option value="none">未设置</option>
            {subjects.length === 0 ? <option disabled>暂无学科，请先到“设置 → 数据”新增。</option> : null}
            {subjects.map((option) => (
              <option key={option} value={option}>
                {option}
              </option>
            ))}
          </Select>
        </SettingRow>
      </SettingRows>
    </SettingsSection>
  );
}

/**
 * Switches between a button that shows the name and a form that edits it. The draft alone decides
 * which one is rendered, so cancelling is just dropping the draft.
 */
function NameField({
  name,
  storedName,
  disabled,
  onSave,
}: {
  name: string;
  /**
   * What editing starts from; it can differ from `name`, which is the text on the button.
   */
  storedName: string;
  disabled: boolean;
  onSave: (name: string) => void;
}) {
  // Undefined before it is first changed, null afterwards: then the button takes the keyboard's focus back.
  const [draft, setDraft] = useState<string | null>();
  // Tests the type and not the truth of the draft: an emptied field is still a string and must
  // keep the form open.
  if (typeof draft !== 'string') {
    return (
      <Button
        variant="ghost"
        autoFocus={draft === null}
        aria-label={`修改姓名，当前为 ${name}`}
        data-tooltip="点击修改"
        className="relative left-3.5 max-w-full"
        onClick={() => setDraft(storedName)}
      >
        <span className="truncate text-ink">{name}</span>
        <Pencil aria-hidden="true" className="size-3.5" />
      </Button>
    );
  }
  return (
    <form
      className="flex min-w-0 gap-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // A name of nothing but spaces is not saved, and the form stays open with what was typed.
        if (disabled || !draft.trim()) return;
        onSave(draft.trim());
        // The form closes without waiting for the save. `saveName` puts the new name into `shown`,
        // so the button carries it meanwhile; if the save fails, the earlier name returns.
        setDraft(null);
      }}
    >
      <TextInput
        autoFocus
        aria-label="姓名"
        placeholder="请输入姓名"
        maxLength={LONGEST_NAME}
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={(event) => {
          // While an input method is composing, Escape belongs to it and must not throw the draft
          // away.
          if (event.key !== 'Escape' || isComposing(event)) return;
          event.stopPropagation(); // the settings stay open
          setDraft(null);
        }}
      />
      <Button type="submit" variant="secondary" disabled={disabled || !draft.trim()}>
        保存
      </Button>
    </form>
  );
}
