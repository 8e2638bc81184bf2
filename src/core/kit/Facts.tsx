import type { ReactNode } from 'react';

/** What is known about something, a line for each: the label at the left, the value at the right. */
export function Facts({ children }: { children: ReactNode }) {
  return <dl>{children}</dl>;
}

export function Fact({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    <div className="flex min-h-7.5 items-center justify-between gap-4 max-md:min-h-11">
      <dt className="shrink-0 text-ink-3">{label}</dt>
      <dd className="min-w-0 flex-1 text-right text-ink">{children}</dd>
    </div>
  );
}
