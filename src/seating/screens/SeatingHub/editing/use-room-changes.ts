import type { DeskTypeId } from '../../../model/room-desks.ts';
import type { SeatGroupingShape } from '../../../model/seat-layout.ts';

/** Changes of the room. Another size brings a new plan at once, a seat or an aisle waits for 生成座位. */
export interface RoomChanges {
  resize(rows: number, columns: number): void;
  setPodiumSideSeats(on: boolean): void;
  toggleAisle(column: number): void;
  moveAisle(from: number, to: number): void;
  toggleSeat(seatId: string): void;
  enableAllSeats(): void;
  setGroupedShape(shape: SeatGroupingShape): void;
  setGroupedSeatsPerGroup(count: number): void;
  setDisplay(show: { showGender?: boolean; showRowNumbers?: boolean; showColumnNumbers?: boolean }): void;

  // The desks of a functional room
  setDeskEditMode(on: boolean): void;
  selectDesk(deskId: string): void;
  addDesk(type: DeskTypeId): void;
  /** To the place of its upper left corner. */
  moveDesk(deskId: string, x: number, y: number): void;
  nudgeSelectedDesk(dx: number, dy: number): void;
  removeSelectedDesk(): void;
}

export function useRoomChanges(): RoomChanges {
  const nothingYet = () => {};
  return {
    resize: nothingYet,
    setPodiumSideSeats: nothingYet,
    toggleAisle: nothingYet,
    moveAisle: nothingYet,
    toggleSeat: nothingYet,
    enableAllSeats: nothingYet,
    setGroupedShape: nothingYet,
    setGroupedSeatsPerGroup: nothingYet,
    setDisplay: nothingYet,
    setDeskEditMode: nothingYet,
    selectDesk: nothingYet,
    addDesk: nothingYet,
    moveDesk: nothingYet,
    nudgeSelectedDesk: nothingYet,
    removeSelectedDesk: nothingYet,
  };
}
