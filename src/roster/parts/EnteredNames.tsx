import { Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { usePhone } from '#core/kit/use-phone.ts';
import { LONGEST_TAG } from '../contract.ts';
import { tidyName } from './entered-name.ts';

/** The line in which a new name is typed. `onAdd` returns whether it was taken; the text stays when not. */
export function NameInput({
  placeholder,
  isFull,
  onTyping,
  onAdd,
}: {
  placeholder: string;
  isFull: boolean;
  onTyping?: () => void;
  onAdd: (name: string) => boolean;
}) {
  const [text, setText] = useState('');
  const isPhone = usePhone();
  return (
    <form
      className="flex gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        event.stopPropagation();
        const name = tidyName(text);
        if (name && onAdd(name)) setText('');
      }}
    >
      <TextInput
        // Not the first name's remove button; on phones the keyboard would cover the suggestions.
        data-initial-focus={isPhone ? undefined : true}
        aria-label={placeholder}
        placeholder={placeholder}
        maxLength={LONGEST_TAG}
        value={text}
        onChange={(event) => {
          setText(event.target.value);
          onTyping?.();
        }}
      />
      <Button type="submit" variant="secondary" disabled={isFull || !text.trim()}>
        添加
      </Button>
    </form>
  );
}

/** Names to be taken over with one press. */
export function NameSuggestions({
  caption,
  groupName,
  names,
  disabled,
  onAdd,
}: {
  caption: ReactNode;
  groupName: string;
  names: readonly string[];
  disabled?: boolean;
  onAdd: (name: string) => void;
}) {
  if (names.length === 0) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <div role="group" aria-label={groupName}>
      <p className="mb-1 text-ink-3 text-note">{caption}</p>
      <div className="-mx-1.5 grid grid-cols-2 gap-x-2">
        {names.map((name) => (
          <Button
            key={name}
            variant="ghost"
            size="sm"
            title={`添加${name}`}
            disabled={disabled}
            className="min-w-0 justify-start px-1.5!"
            onClick={() => onAdd(name)}
          >
            <Plus className="size-3.5" />
            <span className="truncate">{name}</span>
          </Button>
        ))}
      </div>
    </div>
  );
}
