import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names.ts';

/** One of a few ways to go on, as a card of its own: for choices that decide what comes below. */
export function RadioCard({
  description,
  children,
  ...rest
}: Omit<ComponentProps<'input'>, 'type'> & { description?: ReactNode }) {
  return (
    <label
      className={classNames(
        'flex cursor-pointer gap-2.5 rounded-control border px-3 py-2 transition-colors max-md:min-h-11 max-md:gap-1.5 max-md:px-2',
        rest.checked ? 'border-primary bg-primary-soft' : 'border-line-strong hover:bg-sunken',
      )}
    >
      <input {...rest} type="radio" className="mt-1 shrink-0 self-start accent-primary max-md:mt-1.5" />
      <span>
        <span className="block font-semibold text-ink">{children}</span>
        {description ? <span className="block text-note">{description}</span> : null}
      </span>
    </label>
  );
}
