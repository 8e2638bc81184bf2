/*
 * Renders a row of toggle buttons for a choice that the caller holds: a press is reported through
 * `onPress`, and the look changes once a new `value` comes back.
 */
import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** Buttons of which at most one is pressed. Pressing that one again counts, too. */
export function PressGroup<Value extends string | number>({
  label,
  options,
  value,
  onPress,
}: {
  label: string;
  /**
   * Each `value` is also the React key, so no two options may share one.
   */
  options: readonly { value: Value; label: ReactNode }[];
  /**
   * Compared with `===`: the string '7' doesn't press the option 7, and a value that is not among
   * the options leaves no button pressed.
   */
  value: Value;
  onPress: (value: Value) => void;
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form
    <div
      role="group"
      aria-label={label}
      className="inline-flex h-small w-fit min-w-0 max-w-full overflow-x-auto rounded-full bg-sunken p-0.5 [scrollbar-width:none]"
    >
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          aria-pressed={option.value === value}
          onClick={() => onPress(option.value)}
          className={classNames(
            'shrink-0 whitespace-nowrap rounded-full border px-2.5 text-small transition-colors focus-visible:-outline-offset-2',
            option.value === value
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
