import type { SeatCanvasProps } from '../chart/seat-canvas.ts';

interface FunctionalRoomCanvasProps extends SeatCanvasProps {
  /** Desks are moved, not students. */
  deskEditMode?: boolean;
  selectedDeskId?: string | null;
  onDeskSelect?(deskId: string): void;
  onDeskDrop?(deskId: string, x: number, y: number): void;
}

/** A room of desks on its canvas. */
export function FunctionalRoomCanvas(_: FunctionalRoomCanvasProps) {
  return null;
}
