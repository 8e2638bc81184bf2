import { ChevronRight } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { Link } from 'react-router';
import { classNames } from './class-names.ts';

/**
 * A plain HTML table with our looks. A row tells its state itself: `aria-selected` (chosen), `data-changed` (not yet
 * saved), `data-href` or an onClick of the caller for what a press does. `data-number` aligns a column to the right.
 * `scroll` lets a wide table scroll sideways inside its sheet, past its first column, unless it takes `data-spans-rows`
 * for cells over several rows; its head then no longer sticks to the page. `scroll="both"` is for a table that is long,
 * too: it scrolls under its head. Cells that can be spared go first: `not-print:@max-2xl:hidden`, by the width of the
 * sheet.
 */
export function Table({
  dense = false,
  scroll = false,
  className,
  ...rest
}: ComponentProps<'table'> & { dense?: boolean; scroll?: boolean | 'both' }) {
  const table = (
    <table
      {...rest}
      data-dense={dense || undefined}
      data-scrolls={Boolean(scroll) || undefined}
      className={classNames('kit-table', className)}
    />
  );
  if (!scroll) return table;
  const extent = scroll === 'both' ? 'max-h-[calc(100dvh-10rem)] overflow-auto' : 'overflow-x-auto';
  return <div className={`kit-scroller @container [--top-bar:0px] ${extent}`}>{table}</div>;
}

/** What a table's row becomes on phones: who, a note, the state at the right. With `to` or `onClick` it can be pressed. */
export function ListRow({
  avatar,
  title,
  note,
  to,
  onClick,
  children,
}: {
  avatar?: ReactNode;
  title: ReactNode;
  note?: ReactNode;
  to?: string;
  onClick?: () => void;
  /** The state or a control at the right. */
  children?: ReactNode;
}) {
  const look = 'flex min-h-14 w-full items-center gap-3 border-line border-t px-4 py-2.5 text-left first:border-t-0';
  const press = 'transition-colors hover:bg-sunken focus-visible:-outline-offset-2';
  const content = (
    <>
      {avatar}
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-body text-ink">{title}</span>
        {note ? <span className="block truncate text-ink-2 text-note">{note}</span> : null}
      </span>
      {children}
      {to || onClick ? <ChevronRight className="text-ink-3" /> : null}
    </>
  );
  if (to) {
    return (
      <Link to={to} className={classNames(look, press)}>
        {content}
      </Link>
    );
  }
  if (onClick) {
    return (
      <button type="button" onClick={onClick} className={classNames(look, press)}>
        {content}
      </button>
    );
  }
  return <div className={look}>{content}</div>;
}
