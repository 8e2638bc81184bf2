/*
 * Gives the parts of the detail the same heading and spacing, with a small note beside the title
 * when there is one.
 */
import type { ReactNode } from 'react';

export function DetailPart({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <section className="mt-5">
      <h3 className="mb-2 flex items-baseline gap-2 font-semibold text-ink text-small">
        {title}
        {note ? <span className="font-normal text-ink-3 text-note">{note}</span> : null}
      </h3>
      {children}
    </section>
  );
}
