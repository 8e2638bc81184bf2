/*
 * Styles the browser's own input and textarea alike, passing the remaining props through
 * `useFieldControl` before they reach the element.
 */
import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';
import { fieldBox, useFieldControl } from './Field.tsx';

/** `small` is for table rows. */
export function TextInput({ small = false, className, ...rest }: ComponentProps<'input'> & { small?: boolean }) {
  return (
    <input
      {...useFieldControl(rest)}
      className={classNames(
        fieldBox,
        'text-ellipsis',
        small ? 'h-small px-2 md:text-small' : 'h-control px-2.5',
        className,
      )}
    />
  );
}

export function Textarea({ className, ...rest }: ComponentProps<'textarea'>) {
  // `:where` adds no specificity, so a height limit in `className` wins over these two. Where the
  // browser can size the field by its content, the resize handle goes.
  return (
    <textarea
      {...useFieldControl(rest)}
      className={classNames(
        fieldBox,
        'field-sizing-content block [:where(&)]:max-h-80 [:where(&)]:min-h-18 px-2.5 py-[7px] supports-[field-sizing:content]:resize-none',
        className,
      )}
    />
  );
}
