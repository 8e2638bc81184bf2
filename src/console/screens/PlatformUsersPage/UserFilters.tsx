/*
 * Gathers the ways to narrow the user directory: a search text, three selects and the saved
 * filters. The applied filters belong to the parent and change through `onApply`. The search text
 * alone is a draft held here and waits for the submit, while a select applies at once and sends
 * just its own field. A saved filter replaces all four fields and the draft with them. `Choice`
 * and `SearchInput` are controlled and keep no state.
 */
import { RefreshCw, Search } from 'lucide-react';
import { type FormEvent, type ReactNode, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet, SheetPart } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { ACTIVATION_STAGES, PLANS, USER_SEGMENTS, type UserDirectoryFilters } from '../../contract/people.ts';
import { SavedFilters } from './SavedFilters.tsx';

/**
 * Built once when the module loads, for the note that explains the segments beneath the saved
 * filters.
 */
const segments = Object.values(USER_SEGMENTS).map(({ label, description }) => `${label}（${description}）`);

export function UserFilters({
  filters,
  onApply,
  onRefresh,
  children,
}: {
  filters: UserDirectoryFilters;
  onApply: (filters: Partial<UserDirectoryFilters>) => void;
  onRefresh: () => void;
  /** What else is done with the people found. */
  children: ReactNode;
}) {
  // Takes the applied query at mount only. Whoever changes the query by another way than this
  // field must set the draft too, as `use` does.
  const [text, setText] = useState(filters.query);

  function search(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The applied query is trimmed, the draft is not. An empty draft lifts the search.
    onApply({ query: text.trim() });
  }

  function use(saved: UserDirectoryFilters) {
    // `onApply` alone would filter by the saved query while the field still showed the old text,
    // and the next submit would bring that text back.
    setText(saved.query);
    onApply(saved);
  }

  return (
    <Sheet aria-label="用户筛选">
      <div className="flex flex-wrap items-end gap-3 px-5 py-4 max-md:px-4">
        <form onSubmit={search} className="flex min-w-64 flex-1 items-end gap-2 max-md:w-full max-md:flex-none">
          <Field label="搜索用户" className="flex-1">
            <SearchInput value={text} onChange={setText} />
          </Field>
          <Button type="submit" variant="secondary">
            查询
          </Button>
        </form>
        <Choice
          label="会员方案"
          all="全部方案"
          choices={Object.entries(PLANS)}
          value={filters.plan}
          onChange={(plan) => onApply({ plan })}
        />
        <Choice
          label="激活阶段"
          all="全部阶段"
          choices={Object.entries(ACTIVATION_STAGES)}
          value={filters.activation}
          onChange={(activation) => onApply({ activation })}
        />
        <Choice
          label="预设分群"
          all="全部分群"
          choices={Object.entries(USER_SEGMENTS).map(([key, { label }]) => [key, label])}
          value={filters.segment}
          onChange={(segment) => onApply({ segment })}
        />
        <IconButton label="刷新用户列表" variant="secondary" onClick={onRefresh}>
          <RefreshCw />
        </IconButton>
      </div>
      <SheetPart>
        <SavedFilters filters={filters} onUse={use} />
        <p className="mt-3 text-ink-3 text-note">
          预设分群按 Core 实时事实筛选：{segments.join('；')}。保存筛选仅保存在当前浏览器。
        </p>
      </SheetPart>
      {children}
    </Sheet>
  );
}

/** Searches when it is asked to, not with each letter. */
function SearchInput({ value, onChange, ...control }: { value: string; onChange: (text: string) => void }) {
  // Further props go to the input, not to the span around it. They are spread first, so they can't
  // override the props written after them.
  return (
    <span className="relative flex items-center">
      <Search aria-hidden="true" className="pointer-events-none absolute left-2.5 text-ink-3" />
      <TextInput
        {...control}
        type="search"
        placeholder="姓名、用户编号或邮箱"
        maxLength={100}
        className="pl-8.5"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </span>
  );
}

/**
 * A select over string keys, where `ALL` stands for no restriction. A value that none of the
 * choices has gets an option of its own, labelled with the raw key: with the value GOLD and no
 * such choice, the select reads GOLD instead of seeming to show another entry.
 */
function Choice({
  label,
  all,
  choices,
  value,
  onChange,
}: {
  label: string;
  all: string;
  choices: [key: string, label: string][];
  value: string;
  onChange: (value: string) => void;
}) {
  return (
    <Field label={label} className="w-40 max-md:w-auto max-md:flex-[1_1_40%]">
      <Select value={value} onChange={(event) => onChange(event.target.value)}>
        <option value="ALL">{all}</option>
        {choices.map(([key, name]) => (
          <option key={key} value={key}>
            {name}
          </option>
        ))}
        {/* A saved filter may name what there is no more. */}
        {value === 'ALL' || choices.some(([key]) => key === value) ? null : <option value={value}>{value}</option>}
      </Select>
    </Field>
  );
}
