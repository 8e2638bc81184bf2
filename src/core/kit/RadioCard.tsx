import type { ComponentProps, ReactNode } from 'react';
import { radioLook } from './Checkbox.tsx';
import { classNames } from './class-names.ts';

/** One of a few ways to go on, as a card of its own: for choices that decide what comes below. */
export function RadioCard({
  description,
  children,
  ...rest
}: Omit<ComponentProps<'input'>, 'type'> & { description?: ReactNode }) {
  return (
    <label className="flex cursor-pointer gap-2.5 rounded-control border border-line-strong px-3 py-2 transition-colors hover:bg-sunken has-checked:border-primary has-checked:bg-primary-soft max-md:min-h-11 max-md:gap-1.5 max-md:px-2">
      <input {...rest} type="radio" className={classNames(radioLook, 'mt-0.5 self-start max-md:mt-1')} />
      <span>
        <span className="block font-semibold text-ink">{children}</span>
        {description ? <span className="block text-pretty text-note">{description}</span> : null}
      </span>
    </label>
  );
}
