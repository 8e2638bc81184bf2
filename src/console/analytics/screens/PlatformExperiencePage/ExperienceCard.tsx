/*
 * Shows what one source gave as a card, or a short status line when the source failed. The caller
 * passes functions of the data instead of finished content, so neither the description nor the
 * body is computed for a failed source. CardFigures lays out labelled numbers and can serve as
 * such a body.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import type { ExperienceSource } from './experience-overview.ts';

/** What one source says; a notice in place of it when it says nothing. */
export function ExperienceCard<Data>({
  source,
  name,
  title,
  note,
  link,
  className,
  children,
}: {
  source: ExperienceSource<Data>;
  /** What the source is called when it fails. */
  name: string;
  title: string;
  note: (data: Data) => string;
  link?: { label: string; to: string };
  className?: string;
  children: (data: Data) => ReactNode;
}) {
  // Compared with undefined, not tested for truth, so even an empty error text counts as a
  // failure. Past this return the union leaves the variant in which data is present.
  if (source.error !== undefined) {
    return (
      <Sheet className={classNames('self-start', className)}>
        <p role="status" className="px-5 py-4 text-small max-md:px-4">
          {name}暂不可用：{source.error}
        </p>
      </Sheet>
    );
  }
  return (
    <Sheet className={className}>
      <SheetHead title={title} description={note(source.data)}>
        {link ? (
          <Link to={link.to} className="text-primary text-small hover:underline">
            {link.label}
          </Link>
        ) : null}
      </SheetHead>
      <SheetPart className="flex flex-col gap-3">{children(source.data)}</SheetPart>
    </Sheet>
  );
}

/**
 * Labels double as React keys, so they must differ within one list. Two items get two columns; any
 * other count gets three.
 */
export function CardFigures({ items }: { items: readonly { label: string; value: string; note: string }[] }) {
  return (
    <dl className={items.length === 2 ? 'grid grid-cols-2 gap-3' : 'grid grid-cols-3 gap-3'}>
      {items.map(({ label, value, note }) => (
        <div key={label} className="min-w-0">
          <dt className="text-small">{label}</dt>
          <dd>
            <span className="block font-semibold text-figure text-ink">{value}</span>
            <span className="block text-ink-3 text-note">{note}</span>
          </dd>
        </div>
      ))}
    </dl>
  );
}
