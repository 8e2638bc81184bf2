/*
 * Draws a share of 100 as a straight bar or as a ring with content in its middle. Both limit the
 * share to the range first, then use the exact figure for drawing and a rounded one for screen
 * readers.
 */
import type { ReactNode } from 'react';
import { classNames } from './class-names.ts';

/** How much is done, 0 to 100. `slim` is the one inside a figure grid. */
export function ProgressBar({
  percent,
  label,
  slim = false,
  className,
}: {
  percent: number;
  label: string;
  slim?: boolean;
  className?: string;
}) {
  // 130 fills the bar and -5 leaves it empty; without this the fill could get an invalid negative
  // width.
  const done = Math.min(100, Math.max(0, percent));
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(done)}
      className={classNames('w-full overflow-hidden rounded-full bg-sunken', slim ? 'h-1' : 'h-1.5', className)}
    >
      <div className="h-full rounded-full bg-primary transition-[width]" style={{ width: `${done}%` }} />
    </div>
  );
}

/** A share as a ring with the number (children) inside. It glides to a new share and `color`. */
export function ProgressRing({
  percent,
  label,
  color = 'var(--color-primary)',
  children,
}: {
  percent: number;
  label: string;
  color?: string;
  children?: ReactNode;
}) {
  // The circle's `pathLength` is 100, so a share of 25 gives the dash "25 100", a quarter of the
  // ring, starting at the top because the drawing is turned by -90 degrees. At 0 the circle is
  // left out, since its round caps would still show as a dot.
  const done = Math.min(100, Math.max(0, percent));
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(done)}
      className="relative grid size-24 shrink-0 place-items-center text-center"
    >
      <svg viewBox="0 0 96 96" className="-rotate-90 absolute inset-0" fill="none" strokeWidth="9" aria-hidden="true">
        <circle cx="48" cy="48" r="43.5" className="stroke-sunken" />
        {done > 0 ? (
          <circle
            cx="48"
            cy="48"
            r="43.5"
            pathLength="100"
            strokeDasharray={`${done} 100`}
            strokeLinecap="round"
            style={{ stroke: color }}
            className="transition-[stroke-dasharray,stroke] duration-500 ease-out"
          />
        ) : null}
      </svg>
      <div className="relative">{children}</div>
    </div>
  );
}
