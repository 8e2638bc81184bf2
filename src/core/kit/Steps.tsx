/*
 * Draws a numbered row of steps with dashed lines between them. It keeps no state: comparing each
 * index with `current` decides whether a step is done, active or still to come. On narrow screens
 * only the active step shows its name, while the others keep theirs for screen readers.
 */
import { Check } from 'lucide-react';
import { Fragment } from 'react';
import { classNames } from './class-names.ts';

/** The way through a wizard; it stands in the dialog's `subhead`. */
export function Steps({
  steps,
  current,
  ariaLabel,
}: {
  /**
   * The texts serve as React keys, so no two may be alike.
   */
  steps: readonly string[];
  /**
   * Counts from 0. With 1 of three steps, the first shows a check, the second a filled 2, the
   * third a plain 3.
   */
  current: number;
  ariaLabel?: string;
}) {
  return (
    <ol aria-label={ariaLabel} className="flex items-center gap-2">
      {steps.map((step, index) => (
        <Fragment key={step}>
          {index > 0 ? (
            <li aria-hidden="true" className="min-w-3 flex-1 border-line-strong border-t border-dashed" />
          ) : null}
          <li
            aria-current={index === current ? 'step' : undefined}
            className={classNames('flex items-center gap-2', index === current && 'font-semibold text-ink')}
          >
            <span
              className={classNames(
                'grid size-6 shrink-0 place-items-center rounded-full border text-small',
                index < current && 'border-primary text-primary',
                index === current && 'border-primary bg-primary text-on-primary',
                index > current && 'border-field',
              )}
            >
              {index < current ? <Check className="size-3.5" aria-label="已完成" /> : index + 1}
            </span>
            <span className={index === current ? undefined : 'max-md:sr-only'}>{step}</span>
          </li>
        </Fragment>
      ))}
    </ol>
  );
}
