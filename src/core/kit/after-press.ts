let isPressed = false;
if (typeof window !== 'undefined') {
  window.addEventListener('pointerdown', () => (isPressed = true), true);
  for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, () => (isPressed = false), true);
}

/**
 * Acts once nothing is being pressed and the click is done. What appears between press and release moves the button
 * away from under the pointer, and the click is lost.
 */
export function afterPress(act: () => void): void {
  if (isPressed) window.addEventListener('pointerup', () => setTimeout(act), { once: true });
  else setTimeout(act);
}
