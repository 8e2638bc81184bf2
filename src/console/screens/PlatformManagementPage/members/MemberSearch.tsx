import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';

/** Searches on demand, for what was typed as it stands. */
export function MemberSearch({ label, onSearch }: { label: string; onSearch: (text: string) => void }) {
  const [text, setText] = useState('');
  return (
    <search className="w-full max-w-108">
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          event.stopPropagation();
          onSearch(text);
        }}
      >
        <TextInput
          aria-label={label}
          placeholder="姓名、邮箱、手机号或用户 ID"
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
        <Button type="submit" variant="secondary">
          搜索
        </Button>
      </form>
    </search>
  );
}
