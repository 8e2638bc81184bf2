/*
 * Renders the name, the category shortcuts and the description, all held by the parent's form. A
 * shortcut writes its word into the name and has no field of its own, so whether it is pressed is
 * read back from the name. The children stand between the shortcuts and the description;
 * CreateTaskDialog puts its prefix controls there.
 */
import { type ReactNode, useRef } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { LONGEST_DESCRIPTION, LONGEST_TASK_NAME } from '../../../contract/checkin.ts';
import type { TaskBoardFraming } from '../framing.ts';
import type { TaskFormProps } from './task-form.ts';

/** What the students are to do. */
export function TaskContent({
  form,
  change,
  framing,
  categories,
  children,
}: TaskFormProps & { framing: TaskBoardFraming; categories: readonly string[]; children: ReactNode }) {
  // Lets a click on a category put the focus back into the name, so that typing can go on there.
  const nameField = useRef<HTMLInputElement>(null);
  // The name field stops 20 characters short of LONGEST_TASK_NAME, while taskInputOf may still put
  // a prefix and a separator in front of the name.
  return (
    <section aria-label="内容编辑" className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-ink">内容编辑</h3>
        <p className="text-note">填写学生需要完成的内容和说明</p>
      </div>
      <Field label="名称" required>
        <TextInput
          ref={nameField}
          data-unwatched
          data-initial-focus
          value={form.name}
          maxLength={LONGEST_TASK_NAME - 20}
          placeholder={framing.namePlaceholder}
          onChange={(event) => change({ name: event.target.value })}
        />
      </Field>
      {categories.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
        <div role="group" aria-label="作业分类" className="-mt-1 flex flex-wrap gap-1">
          {categories.map((category) => (
            <Chip
              key={category}
              pressed={form.name.includes(category)}
              onClick={() => {
                // A word already in the name is not added twice, and a second click does not
                // remove it. With '练习', a name of 'Unit 3 ' becomes 'Unit 3 练习', and a blank one
                // becomes just '练习'.
                if (!form.name.includes(category))
                  change({ name: [form.name.trim(), category].filter(Boolean).join(' ') });
                nameField.current?.focus();
              }}
            >
              {category}
            </Chip>
          ))}
        </div>
      )}
      {children}
      <Field label="说明">
        <LimitedTextarea
          data-unwatched
          value={form.description}
          maxLength={LONGEST_DESCRIPTION}
          placeholder="说明需要完成的内容，可补充要求、提交格式或评价标准"
          onValueChange={(description) => change({ description })}
          className="*:[textarea]:min-h-40"
        />
      </Field>
    </section>
  );
}
