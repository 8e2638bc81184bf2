import type { SeatAssignment, SeatingStudent, SeatLayout } from '../../../model/solver-records.ts';

/** What a room is drawn from, and what it reports: the same for a classroom and for a room of desks. */
export interface SeatCanvasProps {
  layout: SeatLayout;
  assignmentBySeat: ReadonlyMap<string, SeatAssignment>;
  studentById: ReadonlyMap<string, SeatingStudent>;
  /** In percent; 0 fits the room into the width. */
  zoom: number;
  /** In full screen the room takes the whole box around it, whatever the zoom. */
  fillsBox?: boolean;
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

/** Describes every seat that can be moved: the help line above the room. */
export const KEYBOARD_HELP_ID = 'seating-keyboard-adjustment-help';

/** What is said of whoever sits there. Undefined for a free seat. */
export function studentOnSeat(
  seatId: string,
  { assignmentBySeat, studentById, showGender }: SeatCanvasProps,
): { studentName?: string; gender?: 'M' | 'F' | null; isLocked: boolean } {
  const assignment = assignmentBySeat.get(seatId);
  if (!assignment) return { isLocked: false };
  const student = studentById.get(assignment.studentId);
  return {
    studentName: student?.displayName ?? '未知学生',
    gender: showGender ? student?.gender : null,
    isLocked: assignment.locked,
  };
}
