import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';
import { fieldBox, useFieldControl } from './Field.tsx';

/** The browser's own select with `<option>` children. `className` places it: width, margin. */
export function Select({ className, ...rest }: ComponentProps<'select'>) {
  return (
    <span className={classNames('relative inline-grid min-w-0 items-center', className ?? 'w-full')}>
      <select
        {...useFieldControl(rest)}
        className={classNames(fieldBox, 'kit-select h-control truncate pr-8 pl-2.5')}
      />
      <ChevronDown aria-hidden="true" className="pointer-events-none absolute right-2.5 text-ink-2" />
    </span>
  );
}
