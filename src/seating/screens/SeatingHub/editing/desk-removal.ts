/*
 * Decides whether the selected desk can leave the functional room, and returns either the layout
 * without it or the message that says what stands in the way. Students, fixed seats and temporary
 * locks are checked in that order, and the first obstacle found is the one reported. The draft is
 * only read; putting the layout in place is up to the caller.
 */
import { removeFunctionalRoomDesk } from '../../../model/functional-room.ts';
import type { SeatingDraft } from '../../../model/seating-draft.ts';
import { fixedSeatMap } from '../../../model/solver-input.ts';
import type { SeatLayout } from '../../../model/solver-records.ts';

/** The room without the selected desk, or why it has to stay. Null when none is selected. */
export function deskRemoval({
  input,
  result,
  selectedDeskId,
  temporaryLocks,
}: SeatingDraft): { layout: SeatLayout } | { error: string } | null {
  if (!selectedDeskId) return null;
  const removed = removeFunctionalRoomDesk(input.layout, selectedDeskId);
  if (!removed) return { error: '至少保留一张桌子。' };
  // A temporary lock may carry no `seatId`; it then counts as not being on this desk.
  const isOnDesk = (seatId: string | undefined) => seatId !== undefined && removed.removedSeatIds.includes(seatId);
  if (result?.assignments.some(({ seatId }) => isOnDesk(seatId))) {
    return { error: '这张桌子上还有学生，请先切换到“微调座位”，把学生移到空座后再移除。' };
  }
  if (Object.values(fixedSeatMap(input.request.constraints)).some(isOnDesk)) {
    return { error: '这张桌子包含锁定座位，请先解除锁定后再移除。' };
  }
  if (temporaryLocks.some((lock) => lock.kind === 'fixed-seat' && isOnDesk(lock.seatId))) {
    return { error: '这张桌子包含临时锁定座位，请先解除临时锁定后再移除。' };
  }
  return removed;
}
