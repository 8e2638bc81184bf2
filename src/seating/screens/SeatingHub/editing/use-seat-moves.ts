type Axis = 'row' | 'column';

/** Moving students on the chart. Whatever is refused says why in the draft's `adjustment`. */
export interface SeatMoves {
  /** Picks a student, moves or exchanges the picked one, or switches a free seat on and off. */
  pressSeat(seatId: string): void;
  startDrag(seatId: string, group?: readonly string[]): void;
  endDrag(): void;
  drop(seatId: string, group?: readonly string[]): void;
  toggleLock(seatId: string): void;
  /** What a box was drawn around. */
  selectSeats(seatIds: readonly string[]): void;
  selectLine(axis: Axis, index: number): void;
  dropLine(axis: Axis, from: number, to: number): void;
  /** Presses collect students from now on. */
  collectStudents(): void;
  clearSelection(): void;
  undo(): void;
  rearrangeSelection(): void;
  repairConflicts(): void;
}

export function useSeatMoves(): SeatMoves {
  const nothingYet = () => {};
  return {
    pressSeat: nothingYet,
    startDrag: nothingYet,
    endDrag: nothingYet,
    drop: nothingYet,
    toggleLock: nothingYet,
    selectSeats: nothingYet,
    selectLine: nothingYet,
    dropLine: nothingYet,
    collectStudents: nothingYet,
    clearSelection: nothingYet,
    undo: nothingYet,
    rearrangeSelection: nothingYet,
    repairConflicts: nothingYet,
  };
}
