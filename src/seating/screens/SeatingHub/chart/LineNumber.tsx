/*
 * Draws the button that carries the number of a row or column, and keeps no state: the selection
 * comes in through props, presses and drags go out through `onSelect` and `dragEvents`. The drag
 * handlers are spread first, so the attributes set here win over them.
 */
import type { CSSProperties, HTMLAttributes } from 'react';
import { classNames } from '#core/kit/class-names.ts';

const WORDS = { row: '排', column: '列' };

/** The number of a row or column: pressed, or dragged onto another, it moves everybody there. */
export function LineNumber({
  axis,
  number,
  isEnabled,
  isDraggable,
  isSelected,
  onSelect,
  dragEvents,
  style,
}: {
  axis: 'row' | 'column';
  number: number;
  isEnabled: boolean;
  /**
   * Counts only together with `isEnabled`: a disabled number can't be dragged, whatever is passed
   * here.
   */
  isDraggable: boolean;
  isSelected: boolean;
  onSelect: () => void;
  dragEvents: HTMLAttributes<HTMLButtonElement>;
  style: CSSProperties;
}) {
  const word = WORDS[axis];
  return (
    <button
      {...dragEvents}
      type="button"
      data-chart-control
      disabled={!isEnabled}
      draggable={isEnabled && isDraggable}
      aria-pressed={isSelected}
      aria-label={`选择第 ${number} ${word}`}
      title={`选择第 ${number} ${word}，再点击或拖到目标${word}整体移动或互换`}
      onClick={onSelect}
      style={style}
      className={classNames(
        'seat-number place-self-center whitespace-nowrap rounded-full border px-2.5 text-note transition-colors',
        isSelected
          ? 'border-primary bg-primary-soft font-semibold text-primary'
          : 'border-transparent text-ink-3 enabled:hover:bg-sunken enabled:hover:text-ink',
      )}
    >
      {number}
      {word}
    </button>
  );
}
