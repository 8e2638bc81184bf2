/*
 * Draws a small two-tone picture for the category of a notice. Each drawing is a pair: the first
 * part takes the colour of the surrounding text, the second is laid over it in the accent colour.
 * The record type demands a pair for every category, so a new one doesn't compile without its
 * drawing.
 */
import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import type { NotificationCategory } from './notification.ts';

/** On a grid of 32: the drawing, and its part in green. */
const DRAWINGS: Record<NotificationCategory, [ReactNode, ReactNode]> = {
  attendance: [
    <path
      key="clipboard"
      d="M12 6H9a2 2 0 0 0-2 2v18a2 2 0 0 0 2 2h14a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-3M12 4h8v5h-8z"
    />,
    <path key="tick" d="m12 18 3 3 6-6" />,
  ],
  display: [
    <path key="screen" d="M5 6h22a1 1 0 0 1 1 1v14a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM16 22v5M11 27h10" />,
    <path key="play" d="m14 10.5 6 3.5-6 3.5z" />,
  ],
  course: [
    <path
      key="calendar"
      d="M8 6h16a2 2 0 0 1 2 2v17a2 2 0 0 1-2 2H8a2 2 0 0 1-2-2V8a2 2 0 0 1 2-2zM11 3.5v5M21 3.5v5M6 12h20"
    />,
    <path key="hands" d="M16 16v4l3 2" />,
  ],
  homework: [
    <path key="sheet" d="M9 4h14a2 2 0 0 1 2 2v20a2 2 0 0 1-2 2H9a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM12 10h8M12 15h5" />,
    <path key="tick" d="m14 21.5 2.5 2.5 4.5-4.5" />,
  ],
  system: [
    <path key="bell" d="M8 22V14a8 8 0 0 1 16 0v8l2 2H6z" />,
    <path key="clapper" d="M13.5 27a2.7 2.7 0 0 0 5 0M16 6V3.5" />,
  ],
};

/** What a notice is about, at a glance. */
export function NotificationKindIcon({ kind, className }: { kind: NotificationCategory; className?: string }) {
  // The types rule out an unknown kind, but a value from outside may still be one at run time. It
  // gets the bell instead of failing on the destructuring.
  const [drawing, accent] = DRAWINGS[kind] ?? DRAWINGS.system;
  // Hidden from screen readers, so a button around it needs a label of its own.
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 32 32"
      fill="none"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      className={classNames('size-6 shrink-0', className)}
    >
      <g stroke="currentColor" strokeOpacity="0.75">
        {drawing}
      </g>
      <g className="stroke-leaf">{accent}</g>
    </svg>
  );
}
