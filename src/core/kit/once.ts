import type { MouseEvent } from 'react';

/** Of a double click only the first half counts, as with the property of that name of a `Button`. */
export const once =
  <Pressed>(press: ((event: MouseEvent<Pressed>) => unknown) | undefined) =>
  (event: MouseEvent<Pressed>): void => {
    if (event.detail > 1) event.preventDefault();
    else press?.(event);
  };
