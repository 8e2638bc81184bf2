import type { ReactNode } from 'react';

const takeFocus = (line: HTMLElement | null) => line?.focus();

/** Says what came of the last write, and takes the focus: the part that was pressed in is read anew, and would lose it. */
export function WriteMessage({ children }: { children: ReactNode }) {
  return (
    <p role="status" tabIndex={-1} ref={takeFocus} className="text-good text-small outline-none max-md:px-4">
      {children}
    </p>
  );
}
