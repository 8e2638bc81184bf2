import type { CSSProperties, HTMLAttributes } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** The gap between two columns: a press makes it an aisle or closes it, and an aisle can be dragged to another gap. */
export function AisleHandle({
  afterColumn,
  isAisle,
  isWide,
  onToggle,
  dragEvents,
  style,
}: {
  afterColumn: number;
  isAisle: boolean;
  /** An aisle is on its way and has to be caught. */
  isWide: boolean;
  onToggle: () => void;
  dragEvents: HTMLAttributes<HTMLButtonElement>;
  style: CSSProperties;
}) {
  const label = `${isAisle ? '取消' : '添加'}第 ${afterColumn} 列后的过道`;
  return (
    <button
      {...dragEvents}
      type="button"
      data-chart-control
      draggable={isAisle}
      aria-label={label}
      title={label}
      onClick={onToggle}
      style={style}
      className={classNames(
        'seat-aisle group relative grid place-items-center rounded-stamp',
        // A gap is narrower than a finger.
        'before:absolute before:inset-y-0',
        isWide ? 'before:-inset-x-5' : 'before:inset-x-0 any-pointer-coarse:before:-inset-x-2',
      )}
    >
      <span
        className={classNames(
          'h-8 w-1 rounded-full transition-colors group-hover:bg-primary group-focus-visible:bg-primary',
          (isAisle || isWide) && 'bg-line',
        )}
      />
    </button>
  );
}
