import type { MouseEvent } from 'react';

const DOUBLE_TAP_MS = 500;
/** How far apart a finger's two taps may be: less than two buttons are. */
const SAME_PLACE_PX = 24;

let lastTap = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0 };

/**
 * A mouse counts its clicks, some tablets call each tap a first one. So time and place are kept here, for the whole page:
 * by the second tap another button may have taken the place of the first.
 */
function isSecondTap({ nativeEvent, detail, timeStamp: at, clientX: x, clientY: y }: MouseEvent<unknown>): boolean {
  const isTap = detail > 0 && !('pointerType' in nativeEvent && nativeEvent.pointerType === 'mouse');
  if (!isTap) return false;
  const isSecond = at - lastTap.at < DOUBLE_TAP_MS && Math.hypot(x - lastTap.x, y - lastTap.y) < SAME_PLACE_PX;
  // One that didn't count holds up no other: who takes row after row off a list taps on steadily.
  if (!isSecond) lastTap = { at, x, y };
  return isSecond;
}

/** Of a double click only the first half counts, as with the property of that name of a `Button`. */
export const once =
  <Pressed>(press: ((event: MouseEvent<Pressed>) => unknown) | undefined) =>
  (event: MouseEvent<Pressed>): void => {
    if (isSecondTap(event) || event.detail > 1) event.preventDefault();
    else press?.(event);
  };
