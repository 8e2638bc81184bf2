import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { classNames } from './class-names.ts';

const columnLooks = {
  2: 'grid-cols-2',
  3: 'grid-cols-3',
  4: 'grid-cols-2 @[32rem]:grid-cols-4',
  5: 'grid-cols-2 @[40rem]:grid-cols-5 @max-[40rem]:*:last:col-span-2',
};

/** Figures that belong together: a solid line around, dashed lines inside. Four or five in a row where there is room, else two. */
export function FigureGrid({ columns = 4, children }: { columns?: keyof typeof columnLooks; children: ReactNode }) {
  return (
    <div className="@container">
      <div
        className={classNames(
          'grid overflow-hidden rounded-sheet border border-line bg-sheet max-md:rounded-none max-md:border-x-0',
          columnLooks[columns],
        )}
      >
        {children}
      </div>
    </div>
  );
}

/** One cell. With `to` or `onClick` all of it can be pressed; `linkName` says more to screen readers than its texts do. */
export function Figure({
  label,
  value,
  unit,
  icon,
  to,
  linkName,
  onClick,
  children,
}: {
  label: ReactNode;
  value: ReactNode;
  /** Behind the number: "/ 45", "%", "人". */
  unit?: ReactNode;
  icon?: ReactNode;
  to?: string;
  linkName?: string;
  onClick?: () => void;
  /** Notes below the number. */
  children?: ReactNode;
}) {
  // The lines at the left and top edges lie under the grid's own edge and are cut off.
  const cell = '-mt-px -ml-px min-h-20 min-w-0 border-line-strong border-t border-l border-dashed px-4 py-3';
  const content = (
    <>
      <span className="flex items-center gap-1.5 text-ink-2 text-small [&>svg]:size-3.5 [&>svg]:text-ink-3">
        {icon}
        {label}
      </span>
      <span className="mt-px block text-ink">
        <span className="font-semibold text-figure">{value}</span>
        {unit ? <span className="ml-0.5 text-[14px] text-ink-3">{unit}</span> : null}
      </span>
      {children ? <span className="block text-pretty text-ink-3 text-note">{children}</span> : null}
    </>
  );
  const press = classNames(cell, 'transition-colors hover:bg-sunken focus-visible:-outline-offset-2');
  if (to) {
    return (
      <Link to={to} aria-label={linkName} className={press}>
        {content}
      </Link>
    );
  }
  if (onClick) {
    return (
      <button type="button" onClick={onClick} className={classNames(press, 'flex flex-col text-left')}>
        {content}
      </button>
    );
  }
  return <div className={cell}>{content}</div>;
}
