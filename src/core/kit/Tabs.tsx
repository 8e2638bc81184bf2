/*
 * Draws a tab list whose selection belongs to the caller: a click or an arrow key reports the new
 * value through `onChange`, and the next render marks it. One tab at a time is in the Tab order,
 * and the arrow keys move both selection and focus from there. The panels themselves are rendered
 * elsewhere and tied to their tabs by id.
 */
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { arrowTarget } from './arrow-keys.ts';
import { classNames } from './class-names.ts';

export type TabOption<Value extends string = string> = { value: Value; label: ReactNode; count?: number };

/**
 * More than four views, or views with counts, on a line. With an `id` a tab names the panel that it shows:
 * `<id>-tab-<value>` and `<id>-panel-<value>`.
 */
export function Tabs<Value extends string>({
  tabs,
  value,
  onChange,
  onPoint,
  ariaLabel,
  id,
  disabled,
  className,
}: {
  tabs: readonly TabOption<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  /** The pointer or the focus has reached a tab: time to fetch what it shows. */
  onPoint?: (value: Value) => void;
  ariaLabel: string;
  id?: string;
  disabled?: boolean;
  className?: string;
}) {
  // Filled by the ref callbacks at the index of each tab, so that a key press can focus a button
  // other than its own.
  const buttons = useRef<(HTMLButtonElement | null)[]>([]);
  // -1 when no tab has the value. Arrow keys then do nothing, and the `Math.max` below keeps the
  // first tab reachable by keyboard.
  const selected = tabs.findIndex((tab) => tab.value === value);

  function onKeyDown(event: KeyboardEvent) {
    // Counts from the selected tab. With three tabs and the last one selected, ArrowRight gives (2
    // + 1) % 3 = 0, the first.
    const target = arrowTarget(event.key, selected, tabs.length);
    const tab = target === null ? undefined : tabs[target];
    if (target === null || !tab) return;
    // Only for keys that lead somewhere, as this stops the scrolling they would cause; Tab, Enter
    // and Space keep their own effect.
    event.preventDefault();
    if (tab.value !== value) onChange(tab.value);
    // Works although that tab may still have `tabIndex` -1, which only takes it out of the Tab
    // order. The focus also triggers `onPoint`.
    buttons.current[target]?.focus();
  }

  return (
    <div
      role="tablist"
      aria-label={ariaLabel}
      className={classNames(
        'flex gap-6 overflow-x-auto overflow-y-hidden border-line border-b print:hidden',
        className,
      )}
    >
      {tabs.map((tab, index) => (
        <button
          key={tab.value}
          type="button"
          role="tab"
          id={id && `${id}-tab-${tab.value}`}
          aria-controls={id && `${id}-panel-${tab.value}`}
          disabled={disabled}
          aria-selected={index === selected}
          tabIndex={index === Math.max(selected, 0) ? 0 : -1}
          ref={(element) => {
            buttons.current[index] = element;
          }}
          onPointerEnter={() => onPoint?.(tab.value)}
          onFocus={() => onPoint?.(tab.value)}
          onClick={() => tab.value !== value && onChange(tab.value)}
          onKeyDown={onKeyDown}
          className={classNames(
            'flex h-10 shrink-0 items-center gap-1.5 border-b-2 pt-0.5 text-body transition-colors focus-visible:-outline-offset-2 max-md:h-11',
            index === selected
              ? 'border-primary font-semibold text-ink'
              : 'border-transparent text-ink-2 hover:text-ink',
          )}
        >
          {tab.label}
          {tab.count === undefined ? null : <span className="font-normal text-ink-3 text-note">{tab.count}</span>}
        </button>
      ))}
    </div>
  );
}
