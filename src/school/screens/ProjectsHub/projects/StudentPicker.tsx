/*
 * Finds one student through a text field with a list of matches below it. The parent owns the
 * chosen id; query, open state and active row live here. A choice puts the student's name and
 * number in the field, and typing drops it and filters anew. Focus stays in the field while arrows
 * move the active row, and Enter or a click takes one through pick.
 */
import { type KeyboardEvent, useId, useState } from 'react';
import { arrowTarget } from '#core/kit/arrow-keys.ts';
import { isComposing } from '#core/kit/is-composing.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useComposedText } from '#core/kit/use-composed-text.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import type { StudentOption } from './use-personal-student-options.ts';

/**
 * Limits the rows drawn, not the search: of 200 matches the first 80 appear, and a narrower query
 * reaches the rest.
 */
const MOST_SHOWN = 80;
const CLOSING_MS = 120;

const nameOf = ({ fullName, studentNo }: StudentOption) => `${fullName} · ${studentNo}`;

/** One student of many, found by name, number or initials. */
export function StudentPicker({
  options,
  studentId,
  onChange,
  disabled = false,
  placeholder = '搜索姓名、学号或首字母',
}: {
  /** Undefined while they are read. */
  options: StudentOption[] | undefined;
  studentId: string;
  onChange: (studentId: string) => void;
  disabled?: boolean;
  placeholder?: string;
}) {
  const listId = useId();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [active, setActive] = useState(0);
  const chosen = options?.find(({ id }) => id === studentId);
  const matches = options?.filter((option) => matchesStudentQuery(option, query)).slice(0, MOST_SHOWN) ?? [];
  // With 'A · 07' chosen, deleting the 7 clears the id and makes 'A · 0' the query. Without
  // onChange('') the chosen name would remain in the field. The active row returns to 0, as its
  // old index may lie beyond the new matches.
  const text = useComposedText(chosen ? nameOf(chosen) : query, (typed) => {
    onChange('');
    setQuery(typed);
    setActive(0);
    setOpen(true);
  });

  function pick(option: StudentOption | undefined) {
    // Enter without a match arrives here as undefined, and the list stays open.
    if (!option) return;
    onChange(option.id);
    // An old query would reappear in the field once the parent clears the id.
    setQuery('');
    setOpen(false);
  }

  function onKeyDown(event: KeyboardEvent) {
    // While an input method composes, these keys belong to it.
    if (isComposing(event)) return;
    if (event.key === 'Escape') return setOpen(false);
    if (event.key === 'Enter' && isOpen) {
      // Keeps Enter from submitting a surrounding form; with the list closed it may.
      event.preventDefault();
      return pick(matches[active]);
    }
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
    event.preventDefault();
    setOpen(true);
    // On a closed list the first arrow press only opens it at row 0.
    setActive(isOpen ? (arrowTarget(event.key, active, matches.length) ?? 0) : 0);
  }

  return (
    <div className="min-w-0 flex-1">
      <TextInput
        role="combobox"
        aria-label="选择学生"
        aria-expanded={isOpen}
        aria-controls={listId}
        aria-activedescendant={isOpen && matches[active] ? `${listId}-${active}` : undefined}
        autoComplete="off"
        disabled={disabled || !options}
        placeholder={options ? placeholder : '正在读取班级学生…'}
        {...text}
        onFocus={() => setOpen(true)}
        onBlur={() => setTimeout(() => setOpen(false), CLOSING_MS)}
        onKeyDown={onKeyDown}
      />
      {isOpen && options && (
        <div
          id={listId}
          role="listbox"
          aria-label="学生"
          className="mt-1 max-h-72 overflow-y-auto rounded-pop border border-line bg-raised p-1"
        >
          {matches.map((option, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the field moves among the options and takes one
            <div
              key={option.id}
              id={`${listId}-${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={index === active}
              ref={(row) => {
                if (index === active) row?.scrollIntoView({ block: 'nearest' });
              }}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => pick(option)}
              className="flex min-h-9 cursor-pointer items-center justify-between gap-3 rounded-stamp px-2.5 text-ink hover:bg-sunken aria-selected:bg-sunken max-md:min-h-11"
            >
              {nameOf(option)}
              <span className="text-ink-3 text-note">{option.className}</span>
            </div>
          ))}
          {matches.length === 0 && <p className="px-2.5 py-2 text-small">没有匹配的学生</p>}
        </div>
      )}
    </div>
  );
}
