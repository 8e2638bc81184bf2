import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';

/** A filter or a session that is chosen or not; with `role="tab"` the one of a tablist that is. */
export function Chip({ pressed, className, ...rest }: ComponentProps<'button'> & { pressed: boolean }) {
  return (
    <button
      type="button"
      {...(rest.role === 'tab' ? { 'aria-selected': pressed } : { 'aria-pressed': pressed })}
      {...rest}
      className={classNames(
        'inline-flex h-small shrink-0 items-center gap-1 whitespace-nowrap rounded-full border px-3 text-small transition-colors',
        'disabled:border-line disabled:bg-sunken disabled:text-ink-3',
        pressed
          ? 'border-primary bg-primary-soft font-semibold text-primary'
          : 'border-line-strong bg-sheet text-ink-2 hover:border-field hover:text-ink print:hidden',
        className,
      )}
    />
  );
}
