import type { ReactNode } from 'react';

/** A part of the student card, set off by a line. */
export function CardSection({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="-mx-5 border-line border-t px-5 py-4">
      <header className="mb-1 flex items-baseline justify-between gap-3">
        <h3 className="font-semibold text-ink text-small">{title}</h3>
        {note && <p className="text-ink-3 text-note">{note}</p>}
      </header>
      {children}
    </section>
  );
}
