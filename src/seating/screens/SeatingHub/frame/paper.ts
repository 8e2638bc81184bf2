import { isFunctionalRoomLayout } from '../../../model/seat-grid.ts';
import type { SeatLayout } from '../../../model/solver-records.ts';
import { roomCanvasSize } from '../functional-room/room-canvas-size.ts';

// What an A4 sheet leaves below the title, in CSS pixels.
const ACROSS = { width: 1040, height: 660 };
const UPRIGHT = { width: 710, height: 990 };

/** How a room lies on paper. A classroom shares the sheet by its tracks, a room of desks is made smaller or larger. */
export function paperFor(layout: SeatLayout): { isUpright: boolean; scale: number } {
  if (!isFunctionalRoomLayout(layout)) return { isUpright: layout.height > 2 * layout.width, scale: 1 };
  const room = roomCanvasSize(layout);
  const [across, upright] = [ACROSS, UPRIGHT].map((sheet) =>
    Math.min(sheet.width / room.width, sheet.height / room.height),
  ) as [number, number];
  return { isUpright: upright > across, scale: Math.max(upright, across) };
}
