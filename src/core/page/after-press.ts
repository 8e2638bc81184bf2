/** No click takes longer: this is a drag, or another window saw it end. */
const LONGEST_CLICK_MS = 1_000;

let isPressed = false;
let giveUp: ReturnType<typeof setTimeout>;
const waiting: (() => void)[] = [];

function begin() {
  isPressed = true;
  clearTimeout(giveUp);
  giveUp = setTimeout(end, LONGEST_CLICK_MS);
}

function end() {
  isPressed = false;
  clearTimeout(giveUp);
  // The click itself comes right after the release.
  for (const act of waiting.splice(0)) setTimeout(act);
}

if (typeof window !== 'undefined') {
  window.addEventListener('pointerdown', begin, true);
  for (const type of ['pointerup', 'pointercancel']) window.addEventListener(type, end, true);
}

/**
 * Acts once nothing is being pressed and the click is done. What appears between press and release moves the button
 * away from under the pointer, and the click is lost.
 */
export function afterPress(act: () => void): void {
  if (isPressed) waiting.push(act);
  else setTimeout(act);
}

/** The same for something that need not wait when nothing is being pressed. */
export const pressDone = () => (isPressed ? new Promise<void>(afterPress) : undefined);
