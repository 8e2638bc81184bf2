import type { ComponentProps, ReactNode } from 'react';
import { classNames } from './class-names.ts';

/** One subject on one white sheet. On phones it runs from edge to edge. */
export function Sheet({ className, ...rest }: ComponentProps<'section'>) {
  return (
    <section
      {...rest}
      className={classNames(
        // overflow-clip, not hidden: a table's head inside must still stick to the page.
        'kit-sheet min-w-0 overflow-clip rounded-sheet border border-line bg-sheet max-md:rounded-none max-md:border-x-0',
        className,
      )}
    />
  );
}

/** The sheet's first line: heading, a kicker above it, a count beside it, actions (children) at the right. */
export function SheetHead({
  icon,
  title,
  kicker,
  count,
  description,
  children,
}: {
  icon?: ReactNode;
  title: ReactNode;
  kicker?: ReactNode;
  count?: ReactNode;
  /** Takes a line of its own. */
  description?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <header className="flex min-h-14 flex-wrap items-center gap-x-3 gap-y-2 px-5 py-2.5 max-md:px-4">
      <div className="min-w-0">
        {kicker ? <p className="text-ink-3 text-note">{kicker}</p> : null}
        <h2 className={classNames('font-semibold text-ink text-lead', Boolean(icon) && 'flex items-center gap-2')}>
          {icon ? <span className="text-ink-3">{icon}</span> : null}
          {title}
        </h2>
      </div>
      {count ? <span className="text-ink-3 text-note">{count}</span> : null}
      {children ? <div className="ml-auto flex flex-wrap items-center justify-end gap-2">{children}</div> : null}
      {description ? (
        // On phones the actions may stand between it and the heading.
        <p className={classNames('-mt-1.5 w-full text-small', Boolean(children) && 'max-md:mt-0')}>{description}</p>
      ) : null}
    </header>
  );
}

/** A part of a sheet, set off from the one before by a line. */
export function SheetPart({ className, ...rest }: ComponentProps<'div'>) {
  return <div {...rest} className={classNames('border-line border-t px-5 py-4 max-md:px-4', className)} />;
}
