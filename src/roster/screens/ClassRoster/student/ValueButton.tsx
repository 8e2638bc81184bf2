import type { ComponentProps } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** A value that can be changed where it stands: it looks like the value, and like a field under the pointer. */
export function ValueButton({ className, ...rest }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...rest}
      className={classNames(
        '-mx-1.5 inline-flex min-h-7 print:min-h-0 max-w-full items-center rounded-control border border-transparent px-1.5 text-left transition-colors hover:border-line-strong hover:bg-sheet aria-expanded:border-primary max-md:min-h-10',
        className,
      )}
    />
  );
}
