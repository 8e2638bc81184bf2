/*
 * Lists the categories of the assignment draft and lets the teacher add or remove one. Each change
 * sends a new array through onChange, while the text being typed is the section's own state and
 * reaches the draft only on submit.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { EnteredName } from '#core/kit/EnteredName.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { SettingsSection } from '../SettingsSection.tsx';
import type { AssignmentSectionProps } from './AssignmentSettingsPanel.tsx';

export function CategoriesSection({ preferences: { categories }, onChange }: AssignmentSectionProps) {
  const [text, setText] = useState('');

  function add() {
    const category = text.trim();
    // Names must stay unique, since they serve as React keys and removal filters by value. The
    // comparison is exact after trimming: with 练习 in the list, " 练习 " is ignored and its text
    // stays in the field.
    if (!category || categories.includes(category)) return;
    onChange({ categories: [...categories, category] });
    setText('');
  }

  return (
    <SettingsSection title="作业分类" description="自定义分类，发布作业时可选。">
      <div className="mt-3 flex flex-wrap gap-1.5">
        {categories.length === 0 ? <p className="text-ink-3 text-small">尚未添加分类</p> : null}
        {categories.map((category) => (
          <EnteredName
            key={category}
            name={category}
            removeLabel={`删除分类 ${category}`}
            onRemove={() => onChange({ categories: categories.filter((one) => one !== category) })}
          />
        ))}
      </div>
      <form
        className="mt-3 flex gap-2"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would reload the page and
          // lose the draft.
          event.preventDefault();
          add();
        }}
      >
        <TextInput
          aria-label="新分类"
          placeholder="输入新分类，如：练习"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit" variant="secondary" disabled={!text.trim()}>
          添加
        </Button>
      </form>
    </SettingsSection>
  );
}
