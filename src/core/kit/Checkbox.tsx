import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names.ts';

type ChoiceProps = Omit<ComponentProps<'input'>, 'type' | 'children'> & { children?: ReactNode };

const box =
  'kit-check size-4.5 shrink-0 appearance-none border-[1.5px] border-field bg-sheet transition-colors hover:border-ink-2 ' +
  'checked:border-primary checked:bg-primary indeterminate:border-primary indeterminate:bg-primary ' +
  'disabled:border-line-strong disabled:bg-sunken';

/** With `indeterminate` it shows a dash: some, but not all. Without children give it an `aria-label`. */
export function Checkbox({
  indeterminate = false,
  className,
  children,
  ...rest
}: ChoiceProps & { indeterminate?: boolean }) {
  return (
    <ChoiceLabel className={className}>
      <input
        {...rest}
        type="checkbox"
        ref={(element) => {
          if (element) element.indeterminate = indeterminate;
        }}
        className={classNames(box, 'rounded-stamp')}
      />
      {children}
    </ChoiceLabel>
  );
}

/** Of a radio button that has its own label, as in `RadioCard`. */
export const radioLook = classNames(box, 'rounded-full');

export function Radio({ className, children, ...rest }: ChoiceProps) {
  return (
    <ChoiceLabel className={className}>
      <input {...rest} type="radio" className={radioLook} />
      {children}
    </ChoiceLabel>
  );
}

/** For what takes effect at once; what is saved with a form is a checkbox. */
export function Switch({ className, children, ...rest }: ChoiceProps) {
  return (
    <ChoiceLabel className={className}>
      <input
        {...rest}
        type="checkbox"
        // biome-ignore lint/a11y/useAriaPropsForRole: a native checkbox reports its own state
        role="switch"
        className="h-5 w-9 shrink-0 appearance-none rounded-full bg-field p-0.5 transition-colors before:block before:size-4 before:rounded-full before:bg-sheet before:transition-transform checked:bg-primary checked:before:translate-x-4 disabled:bg-line-strong"
      />
      {children}
    </ChoiceLabel>
  );
}

/** The whole line is the target; on phones it is 44 high. */
function ChoiceLabel({ className, children }: { className?: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label
      className={classNames(
        'inline-flex min-w-0 items-center gap-2 text-body has-enabled:cursor-pointer max-md:min-h-11',
        className,
      )}
    >
      {children}
    </label>
  );
}
