import type { ReactNode } from 'react';

/** A row of `Figure`s as a part of a sheet: four of them, on phones two. */
export function SheetFigures({ children }: { children: ReactNode }) {
  return (
    <div className="@container">
      <div className="grid grid-cols-2 overflow-hidden border-line border-t @[36rem]:grid-cols-4">{children}</div>
    </div>
  );
}
