import { isEditable, lastEditUndone, selectionCleared } from '../../../model/seating-draft.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import {
  type Axis,
  collectingBegun,
  dragEnded,
  dragStarted,
  isRoomPress,
  lineDropped,
  linePressed,
  lockToggled,
  seatPressed,
  seatsBoxed,
  seatsDropped,
} from './seat-steps.ts';
import { useRearranging } from './use-rearranging.ts';
import { useRoomChanges } from './use-room-changes.ts';

/** Moving students on the chart. Whatever is refused says why in the draft's `adjustment`. */
export function useSeatMoves() {
  const { latest, take } = useSeatingWorkbench();
  const { toggleSeat } = useRoomChanges();
  return {
    ...useRearranging(),
    /** Picks a student, moves or exchanges the picked one, or switches a free seat on and off. */
    pressSeat: (seatId: string) => (isRoomPress(latest(), seatId) ? toggleSeat(seatId) : take(seatPressed(seatId))),
    startDrag: (seatId: string, group?: readonly string[]) => take(dragStarted(seatId, group)),
    endDrag: () => take(dragEnded),
    drop: (seatId: string) => take(seatsDropped(seatId)),
    toggleLock: (seatId: string) => take(lockToggled(seatId)),
    /** What a box was drawn around. */
    selectSeats: (seatIds: readonly string[]) => take(seatsBoxed(seatIds)),
    selectLine: (axis: Axis, index: number) => take(linePressed(axis, index)),
    dropLine: (axis: Axis, from: number, to: number) => take(lineDropped(axis, from, to)),
    /** Presses collect students from now on. */
    collectStudents: () => take(collectingBegun),
    clearSelection: () => take(selectionCleared),
    /** False when there is nothing to take back. */
    undo(): boolean {
      const draft = latest();
      if (!isEditable(draft) || draft.undoStack.length === 0) return false;
      take(lastEditUndone);
      return true;
    },
  };
}
