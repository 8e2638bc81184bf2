/*
 * A row of buttons that acts as a radio group: one option is on, and the caller holds which.
 * Clicks and arrow keys both end in `choose`, which reports a new value through `onChange` and
 * ignores unavailable options. Only one button can be reached with Tab; arrow keys move the focus
 * among the rest.
 */
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { arrowTarget } from './arrow-keys.ts';
import { classNames } from './class-names.ts';

export type ViewOption<Value extends string = string> = {
  value: Value;
  label: ReactNode;
  /** Why it can't be chosen now. */
  unavailable?: string;
};

type SegmentedProps<Value extends string> = {
  options: readonly ViewOption<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  ariaLabel: string;
  size?: 'md' | 'sm';
  className?: string;
};

/** One of two to four views. Arrow keys choose at once, as in a group of radios. */
export function Segmented<Value extends string>({
  options,
  value,
  onChange,
  ariaLabel,
  size = 'md',
  className,
}: SegmentedProps<Value>) {
  // Indexed like `options`, not like the shorter list that the arrow keys walk through.
  const radios = useRef<(HTMLButtonElement | null)[]>([]);
  // -1 when no option has the value. Then none is checked, and the first button takes the Tab stop
  // so that the group stays reachable.
  const checked = options.findIndex((option) => option.value === value);

  function choose(option: ViewOption<Value>) {
    if (option.value !== value && !option.unavailable) onChange(option.value);
  }

  function onKeyDown(event: KeyboardEvent) {
    // The current option stays in even if it is unavailable, or there would be no position to
    // start from.
    const available = options.filter((option) => option.value === value || !option.unavailable);
    const from = available.findIndex((option) => option.value === value);
    // A key without a target becomes index -1, which finds nothing, and the event goes on
    // untouched.
    const option = available[arrowTarget(event.key, from, available.length) ?? -1];
    if (!option) return;
    // Keeps the arrow keys from scrolling the page as well.
    event.preventDefault();
    choose(option);
    // With the second of three options unavailable, the third has index 1 in `available` but 2
    // here, so its place is looked up again.
    radios.current[options.indexOf(option)]?.focus();
  }

  return (
    <div
      role="radiogroup"
      aria-label={ariaLabel}
      className={classNames(
        'inline-flex max-w-full shrink-0 print:hidden rounded-full bg-sunken',
        size === 'md' ? 'h-control p-[3px]' : 'h-small p-0.5',
        className,
      )}
    >
      {options.map((option, index) => (
        // biome-ignore lint/a11y/useSemanticElements: buttons, so that icons and text fill the whole option
        <button
          key={option.value}
          type="button"
          role="radio"
          aria-checked={index === checked}
          aria-disabled={option.unavailable ? true : undefined}
          data-tooltip={option.unavailable}
          tabIndex={index === Math.max(checked, 0) ? 0 : -1}
          ref={(element) => {
            // React passes null when a button goes away, which clears its entry.
            radios.current[index] = element;
          }}
          onClick={() => choose(option)}
          onKeyDown={onKeyDown}
          className={classNames(
            'inline-flex min-w-0 flex-auto items-center justify-center gap-1.5 whitespace-nowrap rounded-full border transition-colors',
            size === 'md' ? 'px-3.5 text-body' : 'px-2.5 text-small',
            index === checked
              ? 'border-line-strong bg-raised font-semibold text-ink'
              : 'border-transparent text-ink-2 hover:text-ink aria-disabled:text-ink-3',
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
