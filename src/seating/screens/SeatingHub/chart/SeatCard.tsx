/*
 * Draws a seat as a button and derives its label, colours, text and marks from plain props, so
 * `memo` can compare them cheaply. It attaches no handlers of its own; events bubble up to the
 * room. A taken seat hands its name to `SeatName`, which splits off the number and gives the
 * stylesheet the size, width and line count as custom properties.
 */
import { Lock } from 'lucide-react';
import { type CSSProperties, memo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { nameAndNumber } from '#roster/model/student-names.ts';
import type { SeatTone } from '../../../model/seat-grid.ts';
import { SEAT_TONE_LOOKS } from '../../../parts/seat-tones.ts';
import { seatNameSize } from './seat-name.ts';

export interface SeatCardProps {
  seatId: string;
  isActive: boolean;
  position: string;
  /**
   * Replaces `position` in the accessible label only; the text on a free seat stays `position`.
   */
  spokenPosition?: string;
  /** Undefined on a free seat. */
  studentName?: string;
  gender?: 'M' | 'F' | null;
  isLocked: boolean;
  /**
   * Ignored while the seat is a drop target, and on an inactive seat that nobody holds.
   */
  tone: SeatTone;
  /**
   * Sets the tab order and `aria-disabled`, not `disabled`, so a click on a read-only seat still
   * reaches the room.
   */
  isEditable: boolean;
  isDraggable: boolean;
  isSelected: boolean;
  /** A student, or one of several, would land here. */
  isTarget: boolean;
  isDragged: boolean;
  describedBy?: string;
}

const GENDERS = {
  M: { mark: '♂', label: '男', look: 'text-chart-3' },
  F: { mark: '♀', label: '女', look: 'text-chart-4' },
};

/** One seat. What is done to it the room hears, which finds it by `data-seat-id`: so only a seat that changes is redrawn. */
export const SeatCard = memo(function SeatCard({
  seatId,
  isActive,
  position,
  spokenPosition = position,
  studentName,
  gender,
  isLocked,
  tone,
  isEditable,
  isDraggable,
  isSelected,
  isTarget,
  isDragged,
  describedBy,
}: SeatCardProps) {
  // Only undefined makes a seat free; an empty name still counts as taken.
  const isTaken = studentName !== undefined;
  // Occupancy is tested first, so a student on an inactive seat is still announced by name.
  const state = isTaken ? `${studentName}${isLocked ? '，已锁定' : ''}` : isActive ? '空座' : '不可用';
  const look = SEAT_TONE_LOOKS[tone];
  return (
    <button
      type="button"
      data-seat-id={seatId}
      draggable={isDraggable}
      tabIndex={isEditable ? 0 : -1}
      aria-disabled={!isEditable}
      aria-pressed={isSelected}
      aria-label={`${spokenPosition}，${state}`}
      aria-describedby={describedBy}
      className={classNames(
        'seat-card relative grid size-full min-w-0 select-none place-items-center rounded-control border transition-[background-color,border-color,opacity]',
        !isEditable && 'cursor-default',
        isTarget
          ? 'z-1 border-primary bg-primary-soft text-ink'
          : isTaken
            ? look.seat
            : isActive
              ? look.empty
              : 'seat-off border-line text-ink-3',
        isSelected && 'z-1 font-semibold shadow-pop outline-2 outline-primary outline-offset-2',
        isDragged && 'rotate-2 opacity-45',
      )}
    >
      {isTaken ? (
        <SeatName name={studentName} />
      ) : (
        <span className="seat-place text-note">{isActive ? position : '不可用'}</span>
      )}
      {isTaken && gender && (
        <span
          role="img"
          aria-label={GENDERS[gender].label}
          title={GENDERS[gender].label}
          className={classNames('seat-gender absolute right-1 bottom-0 text-note', GENDERS[gender].look)}
        >
          {GENDERS[gender].mark}
        </span>
      )}
      {isLocked && (
        <span
          title="已锁定座位"
          className="-top-2 -right-1.5 absolute grid size-4 place-items-center rounded-stamp bg-ink-2 text-sheet print:hidden"
        >
          <Lock className="size-2.5" />
        </span>
      )}
    </button>
  );
});

function SeatName({ name: called }: { name: string }) {
  const [name = '', number] = nameAndNumber(called);
  const { size, width, lines } = seatNameSize(name);
  // A three-character Chinese name gets size 20, width 3 and one line. A number below it adds 0.6
  // of a line, so `--name-lines` becomes 1.6.
  const look = {
    '--name-size': `${size}px`,
    '--name-width': width,
    '--name-lines': lines + (number ? 0.6 : 0),
  } as CSSProperties;
  return (
    <span className="seat-name" style={look}>
      <span className={lines === 1 ? 'kit-name' : 'block text-balance [overflow-wrap:anywhere]'}>{name}</span>
      {number && <span className="block text-[max(0.6em,10px)]"> {number}</span>}
    </span>
  );
}
