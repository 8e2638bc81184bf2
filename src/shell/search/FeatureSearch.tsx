/*
 * Renders a search field with a list of pages below it, worked by keyboard or pointer. Typing sets
 * the query, the query ranks the given routes, and one position marks the active result for arrow
 * keys, pointer and Enter alike. Choosing a result closes the list, empties the field and
 * navigates. Focus stays in the input throughout, and the active option is named to assistive
 * technology by its id. Listeners on the document and window open the search from elsewhere and
 * close it on a press outside.
 */
import { ArrowUpRight, Search, X } from 'lucide-react';
import { type FocusEvent, type FormEvent, type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { fieldBox } from '#core/kit/Field.tsx';
import { isComposing } from '#core/kit/is-composing.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { type FeatureSearchEntry, rankFeatureSearch, searchStatusChip } from './feature-search.ts';

const LIST_ID = 'kelvo-global-search-results';

/** Finds a page by its name and opens it. Ctrl+K or ⌘K leads here from anywhere. */
export function FeatureSearch({
  routes,
  placeholder = '搜索功能或应用',
  className,
  onNoMatch,
}: {
  /**
   * An empty query lists these in the order given. Pass a stable array, since a new one on each
   * render would rank everything again.
   */
  routes: readonly FeatureSearchEntry[];
  placeholder?: string;
  className?: string;
  /** Takes over, on Enter, what no page matches. */
  onNoMatch?: (query: string) => void;
}) {
  const navigate = useNavigate();
  // Marks what counts as inside: presses and focus that stay within the form leave the list open.
  const box = useRef<HTMLFormElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  // What is searched for: the text without the letters an input method still holds.
  const [query, setQuery] = useState('');
  const [open, setOpen] = useState(false);
  // Kept as last set, even when the results change; read it through `active`, which fits it to the
  // current list.
  const [position, setPosition] = useState(0);
  const results = useMemo(() => rankFeatureSearch(routes, query), [routes, query]);
  // With position 5 and two results left, this gives 1. With no results it gives 0, where
  // results[0] is undefined, so whoever reads the active entry has to check for that.
  const active = Math.max(0, Math.min(position, results.length - 1));

  // The handlers read only refs and state setters, so subscribing once on mount never leaves them
  // with stale values.
  useEffect(() => {
    const focus = () => {
      // What lies over the page keeps the focus: leaving it would lose what is typed there.
      if (input.current?.closest('[aria-hidden=true]') || document.querySelector('[aria-modal=true]')) return;
      input.current?.focus();
      // Focusing an input that already has the focus fires no focus event, so a list closed with
      // Escape is opened again here.
      setOpen(true);
    };
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      if (!(event.metaKey || event.ctrlKey) || event.key.toLowerCase() !== 'k') return;
      // Keeps the browser from using the same shortcut for itself.
      event.preventDefault();
      focus();
    };
    const onPointerDown = (event: PointerEvent) => {
      // A press on a result must not close the list, or the row would be gone before its click
      // arrives.
      if (event.target instanceof Node && !box.current?.contains(event.target)) setOpen(false);
    };
    document.addEventListener('keydown', onKeyDown);
    // In the capture phase: for guests the page keeps its presses to itself.
    document.addEventListener('pointerdown', onPointerDown, true);
    window.addEventListener('kelvo:desktop-focus-search', focus);
    // The capture flag has to be repeated for pointerdown; without it the listener would not be
    // found and would stay.
    return () => {
      document.removeEventListener('keydown', onKeyDown);
      document.removeEventListener('pointerdown', onPointerDown, true);
      window.removeEventListener('kelvo:desktop-focus-search', focus);
    };
  }, []);

  // Sets both states at once, for changes that involve no input method. Setting only one would
  // leave the field and the results apart.
  function search(next: string): void {
    setText(next);
    setQuery(next);
  }

  function choose(entry: FeatureSearchEntry): void {
    setOpen(false);
    search('');
    navigate(entry.path);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // While an input method is composing, arrows and Escape belong to its candidate window.
    if (isComposing(event)) return;
    if (event.key === 'Escape') setOpen(false);
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step === 0 || results.length === 0) return;
    // Otherwise the arrow would also move the caret within the text.
    event.preventDefault();
    setOpen(true);
    // Adding the length keeps the sum from going negative. With 8 results, up from 0 gives (0 - 1
    // + 8) % 8 = 7, and down from 7 gives 16 % 8 = 0.
    setPosition((active + step + results.length) % results.length);
  }

  /** The keyboard has led on. Another window that takes the focus closes nothing. */
  function onBlur({ relatedTarget }: FocusEvent): void {
    // A press on a result moves the focus to nothing focusable, so relatedTarget is null and the
    // list stays for the click. Tabbing to the clear button stays inside the form.
    if (relatedTarget && !box.current?.contains(relatedTarget)) setOpen(false);
  }

  function onSubmit(event: FormEvent): void {
    // Without this the browser would submit the form and load the page anew.
    event.preventDefault();
    // Even an empty query has results when there are routes, so Enter then opens the active one of
    // those offered first.
    const entry = results[active];
    const unmatched = query.trim();
    if (entry) choose(entry);
    else if (unmatched && onNoMatch) {
      setOpen(false);
      onNoMatch(unmatched);
    }
  }

  return (
    <form ref={box} onSubmit={onSubmit} onBlur={onBlur} className={classNames('relative', className)}>
      <Search aria-hidden="true" className="pointer-events-none absolute top-1/2 left-3 -translate-y-1/2 text-ink-2" />
      <input
        ref={input}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        spellCheck={false}
        role="combobox"
        aria-label={placeholder}
        aria-expanded={open}
        aria-controls={LIST_ID}
        aria-autocomplete="list"
        aria-activedescendant={open && results[active] ? optionId(results[active]) : undefined}
        placeholder={placeholder}
        value={text}
        onFocus={() => setOpen(true)}
        onChange={(event) => {
          // The controlled input must take every change, or composing would break. The query
          // waits: the letters of “kaoqin” show in the field, but ranking starts only once 考勤 is
          // committed and onCompositionEnd passes it on.
          setText(event.target.value);
          if (!(event.nativeEvent as InputEvent).isComposing) setQuery(event.target.value);
        }}
        onCompositionEnd={(event) => setQuery(event.currentTarget.value)}
        onKeyDown={onKeyDown}
        className={classNames(fieldBox, 'h-control text-ellipsis pr-11 pl-9')}
      />
      {text ? (
        <button
          type="button"
          aria-label="清空搜索"
          onClick={() => {
            search('');
            // The clear button disappears with the text, so the focus has to go back to the input
            // for typing to continue.
            input.current?.focus();
          }}
          className="absolute inset-y-0 right-0 grid w-9 place-items-center text-ink-3 hover:text-ink"
        >
          <X />
        </button>
      ) : (
        <kbd className="pointer-events-none absolute top-1/2 right-3 -translate-y-1/2 font-sans text-ink-3 text-note max-lg:hidden">
          ⌘K
        </kbd>
      )}
      {open ? (
        <div className="absolute inset-x-0 top-full z-60 mt-1 rounded-pop border border-line bg-raised p-1 shadow-pop">
          <div id={LIST_ID} role="listbox" aria-label="搜索结果">
            {results.map((entry, index) => (
              <Result
                key={entry.id}
                entry={entry}
                isActive={index === active}
                onPoint={() => setPosition(index)}
                onChoose={() => choose(entry)}
              />
            ))}
          </div>
          {results.length === 0 ? (
            <p role="status" className="px-2.5 py-3 text-small">
              {onNoMatch ? '未找到功能，按回车搜索成员' : '未找到匹配功能'}
            </p>
          ) : null}
          {query.trim() ? null : (
            <p className="mt-1 border-line border-t px-2.5 pt-2 pb-1 text-ink-3 text-note">
              输入名称或关键词，快速打开功能
            </p>
          )}
        </div>
      ) : null}
    </form>
  );
}

/**
 * The input's aria-activedescendant and the option's id must be the same string, so both are built
 * here. Entry ids therefore have to be unique within the list.
 */
function optionId(entry: FeatureSearchEntry): string {
  return `${LIST_ID}-${entry.id}`;
}

function Result({
  entry,
  isActive,
  onPoint,
  onChoose,
}: {
  entry: FeatureSearchEntry;
  /**
   * Drives aria-selected, which in turn drives the highlight, so what is seen and what is
   * announced agree.
   */
  isActive: boolean;
  /**
   * Moves the shared position, so the arrow keys go on from the row last pointed at.
   */
  onPoint: () => void;
  onChoose: () => void;
}) {
  const chip = searchStatusChip(entry.status);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the input keeps the focus and names the active result
    // biome-ignore lint/a11y/useKeyWithClickEvents: Enter in the input chooses it
    <div
      id={optionId(entry)}
      role="option"
      aria-selected={isActive}
      onPointerMove={onPoint}
      onClick={onChoose}
      className="flex cursor-pointer items-center gap-2.5 rounded-stamp px-2.5 py-1.5 aria-selected:bg-sunken"
    >
      <Search aria-hidden="true" className="text-ink-3" />
      <span className="min-w-0 flex-1">
        <span className="block text-ink">{entry.label}</span>
        <span className="block text-ink-3 text-note">{entry.domainLabel}</span>
      </span>
      {chip ? <StatusBadge>{chip}</StatusBadge> : null}
      <ArrowUpRight aria-hidden="true" className="text-ink-3" />
    </div>
  );
}
