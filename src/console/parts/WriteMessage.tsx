import type { ReactNode } from 'react';

const takeFocus = (line: HTMLElement | null) => line?.focus();

/** What came of the last write. What it was made in is read anew, and so the keyboard goes on from here. */
export function WriteMessage({ children }: { children: ReactNode }) {
  return (
    <p role="status" tabIndex={-1} ref={takeFocus} className="text-good text-small outline-none max-md:px-4">
      {children}
    </p>
  );
}
