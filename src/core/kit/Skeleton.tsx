/*
 * Draws placeholder blocks for content that is still loading. The other shapes are built from one
 * base block, which is hidden from screen readers and takes its size from classes or an inline
 * width. Only the list speaks: its wrapper is a `status` with a label, so a wait is named once and
 * not per block.
 */
import type { ComponentProps } from 'react';
import { classNames } from './class-names.ts';

/** Stands in the shape of what comes. For first loads only: a refresh keeps the old data. */
export function Skeleton({ className, ...rest }: ComponentProps<'div'>) {
  return <div {...rest} aria-hidden="true" className={classNames('kit-skeleton rounded-stamp bg-line', className)} />;
}

export function TextSkeleton({ lines = 1, lastLineWidth = '75%' }: { lines?: number; lastLineWidth?: string }) {
  // At least one line, whole lines only: 0 gives 1, 2.7 gives 2. A single line keeps its full
  // width; `lastLineWidth` counts from two on.
  const count = Math.max(1, Math.floor(lines));
  return (
    <div className="flex flex-col gap-2">
      {Array.from({ length: count }, (_, line) => (
        <Skeleton
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
          key={line}
          className="h-3"
          style={count > 1 && line === count - 1 ? { width: lastLineWidth } : undefined}
        />
      ))}
    </div>
  );
}

export function AvatarSkeleton() {
  // The `!` lets this corner win over the base block's `rounded-stamp`.
  return <Skeleton className="size-9 shrink-0 rounded-full!" />;
}

export function CardSkeleton() {
  return <Skeleton className="h-24 rounded-sheet!" />;
}

export function ListSkeleton({ rows = 3, label = '加载中' }: { rows?: number; label?: string }) {
  return (
    <div role="status" aria-label={label} className="divide-y divide-line">
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all alike
        <div key={row} className="flex min-h-14 items-center gap-3 py-2.5">
          <AvatarSkeleton />
          <div className="flex flex-1 flex-col gap-2">
            <Skeleton className="h-3 w-2/5" />
            <Skeleton className="h-3 w-3/5" />
          </div>
        </div>
      ))}
    </div>
  );
}
