import { defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { FirstClassWizard } from './use-first-class.ts';

export function TeachingFields({ wizard: { draft, errors, change } }: { wizard: FirstClassWizard }) {
  return (
    <div className="grid gap-4">
      <fieldset>
        <legend className="text-small">当前任教学科</legend>
        <p className="mb-2 text-ink-3 text-note">至少选择一项。实际授课范围将由组织的教学任务决定。</p>
        <div className="flex flex-wrap gap-2">
          {defaultSubjectNames.map((name) => (
            <Chip key={name} pressed={name === draft.subject} onClick={() => change({ subject: name })}>
              {name}
            </Chip>
          ))}
        </div>
        {errors.subject ? (
          <p role="alert" className="mt-2 text-bad text-note">
            ⚠️ {errors.subject}
          </p>
        ) : null}
      </fieldset>
      <Field label="当前学期" className="max-w-120">
        <TextInput
          value={draft.semester}
          placeholder="例如：2026-2027 学年 第一学期"
          onChange={({ target }) => change({ semester: target.value })}
        />
      </Field>
    </div>
  );
}
