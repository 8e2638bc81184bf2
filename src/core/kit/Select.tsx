import { ChevronDown } from 'lucide-react';
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { classNames } from './class-names.ts';
import { fieldBox, useFieldControl } from './Field.tsx';

/**
 * Whether the browser draws the open list in the page, as those do that know `:open`. Others open a window of the system,
 * and no key that is pressed there reaches the page.
 */
const drawsList = globalThis.CSS?.supports('selector(:open)') ?? false;

/**
 * The focus moves from the field to its open list and back. A dialog around them would take that for leaving the field, and
 * take the focus for itself.
 */
function keepFocusInside(field: HTMLElement | null) {
  field?.addEventListener('focusout', (event) => {
    if (field.contains(event.relatedTarget as Node | null)) event.stopPropagation();
  });
}

/**
 * The browser's own select with `<option>` children. `className` places it: width, margin. `small` is for table rows,
 * a `fitted` one is as wide as what is chosen, and not as the longest of its choices.
 */
export function Select({
  small = false,
  fitted = false,
  className,
  ...rest
}: ComponentProps<'select'> & { small?: boolean; fitted?: boolean }) {
  const width = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const field = width.current?.previousElementSibling as HTMLSelectElement | undefined;
    if (width.current) width.current.textContent = field?.selectedOptions[0]?.text ?? '';
  });
  return (
    <span
      ref={keepFocusInside}
      className={classNames(
        'relative inline-grid min-w-0 items-center',
        fitted && 'grid-cols-[minmax(0,auto)]',
        className ?? 'w-full',
      )}
    >
      <select
        {...useFieldControl(rest)}
        onKeyDown={(event) => {
          // Escape closes the open list, and not the dialog around it as well.
          if (event.key === 'Escape' && drawsList && event.currentTarget.matches(':open')) event.stopPropagation();
          rest.onKeyDown?.(event);
        }}
        className={classNames(
          fieldBox,
          'kit-select pr-8',
          small ? 'h-small pl-2 [--height:28px] md:text-small' : 'h-control pl-2.5',
          fitted && 'w-0 min-w-full',
        )}
      />
      {fitted ? (
        <span
          ref={width}
          aria-hidden="true"
          className="invisible h-0 overflow-hidden whitespace-pre pr-8.5 pl-3 text-body max-md:text-lead pointer-coarse:text-lead"
        />
      ) : null}
      <ChevronDown aria-hidden="true" className="pointer-events-none absolute right-2.5 text-ink-2" />
    </span>
  );
}
