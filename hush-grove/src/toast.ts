import { element, setText } from './page.ts';

const line = element('toast');
let leftSec = 0;

/** A new text replaces the one before. */
export function toast(text: string, milliseconds = 3600): void {
  if (!text) return;
  setText(line, text);
  bringToFront();
  line.classList.add('shown');
  leftSec = milliseconds / 1000;
}

/** The toast's time runs with the drawing, so none is missed while the page is hidden. */
export function passToastTime(dt: number): void {
  if (leftSec <= 0) return;
  leftSec -= dt;
  if (leftSec <= 0) line.classList.remove('shown');
}

/** An open dialog lies over everything that was shown before it. */
function bringToFront(): void {
  if (!line.showPopover) return;
  if (line.matches(':popover-open')) line.hidePopover();
  line.showPopover();
}
