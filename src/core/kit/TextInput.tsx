import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';
import { fieldBox, useFieldControl } from './Field.tsx';

export function TextInput({ className, ...rest }: ComponentProps<'input'>) {
  return <input {...useFieldControl(rest)} className={classNames(fieldBox, 'h-control px-2.5', className)} />;
}

export function Textarea({ className, ...rest }: ComponentProps<'textarea'>) {
  return (
    <textarea
      {...useFieldControl(rest)}
      className={classNames(
        fieldBox,
        'field-sizing-content block max-h-80 min-h-18 px-2.5 py-[7px] supports-[field-sizing:content]:resize-none',
        className,
      )}
    />
  );
}
