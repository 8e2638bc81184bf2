import type { SeatAssignment, SeatingStudent, SeatLayout } from '../../../model/solver-records.ts';

/** What a room is drawn from, and what it reports: the same for a classroom and for a room of desks. */
export interface SeatCanvasProps {
  layout: SeatLayout;
  assignmentBySeat: ReadonlyMap<string, SeatAssignment>;
  studentById: ReadonlyMap<string, SeatingStudent>;
  /** In percent; 0 fits the room into the width. */
  zoom: number;
  viewMode: 'student' | 'teacher';
  editable?: boolean;
  selectedSeatId?: string | null;
  selectedSeatIds?: readonly string[];
  showGender?: boolean;
  onSeatClick?(seatId: string): void;
  onSeatDragStart?(seatId: string, group: readonly string[]): void;
  onSeatDragEnd?(): void;
  onSeatDrop?(seatId: string, group: readonly string[]): void;
  onSeatContextMenu?(seatId: string): void;
}
