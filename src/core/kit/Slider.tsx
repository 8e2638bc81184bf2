import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';

/** One number on a track. Name it by a `<label>` or `aria-label`; `aria-valuetext` says what the number means. */
export function Slider({ className, ...rest }: Omit<ComponentProps<'input'>, 'type'>) {
  return (
    <input
      type="range"
      className={classNames('h-small w-full cursor-pointer accent-primary disabled:cursor-default', className)}
      {...rest}
    />
  );
}
