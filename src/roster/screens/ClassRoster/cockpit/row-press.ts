import type { MouseEvent } from 'react';

/** Whether a click was meant for the row itself: not for a control in it, nor for a card that floats above it. */
export function isPressOnRow(event: MouseEvent<HTMLElement>): boolean {
  const pressed = event.target as Element;
  return event.currentTarget.contains(pressed) && !pressed.closest('a, button, input, label');
}
