import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { arrowTarget } from './arrow-keys.ts';
import { classNames } from './class-names.ts';

export type ViewOption<Value extends string = string> = { value: Value; label: ReactNode };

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
  const radios = useRef<(HTMLButtonElement | null)[]>([]);
  const checked = options.findIndex((option) => option.value === value);

  function onKeyDown(event: KeyboardEvent) {
    const target = arrowTarget(event.key, checked, options.length);
    const option = target === null ? undefined : options[target];
    if (target === null || !option) return;
    event.preventDefault();
    if (option.value !== value) onChange(option.value);
    radios.current[target]?.focus();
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
          tabIndex={index === Math.max(checked, 0) ? 0 : -1}
          ref={(element) => {
            radios.current[index] = element;
          }}
          onClick={() => option.value !== value && onChange(option.value)}
          onKeyDown={onKeyDown}
          className={classNames(
            'inline-flex min-w-0 flex-auto items-center justify-center gap-1.5 whitespace-nowrap rounded-full border transition-colors',
            size === 'md' ? 'px-3.5 text-body' : 'px-2.5 text-small',
            index === checked
              ? 'border-line-strong bg-raised font-semibold text-ink'
              : 'border-transparent text-ink-2 hover:text-ink',
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  );
}
