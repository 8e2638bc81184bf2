import {
  DESK_TYPES,
  type DeskTypeId,
  FUNCTIONAL_ROOM_MAX_EXTENT,
  fitFunctionalRoomLayout,
  listFunctionalRoomDesks,
  MOST_FUNCTIONAL_ROOM_SEATS,
  type Rectangle,
  seatsAt,
  toFunctionalRoomLayout,
} from './room-desks.ts';
import { activeSeatCount } from './seat-layout.ts';
import type { SeatLayout } from './solver-records.ts';

// What a teacher does with the desks of a functional room. A refusal says why and changes nothing.

type Refusal = { error: string };
export const isRefused = (outcome: object): outcome is Refusal => 'error' in outcome;

/** Desks may touch. */
const rectanglesOverlap = (a: Rectangle, b: Rectangle): boolean =>
  a.x < b.x + b.width && a.x + a.width > b.x && a.y < b.y + b.height && a.y + a.height > b.y;

/** A classroom becomes a room of desks first. */
export function addFunctionalRoomDesk(
  layout: SeatLayout,
  typeId: DeskTypeId,
): { layout: SeatLayout; deskId: string } | Refusal {
  const room = toFunctionalRoomLayout(layout);
  const type = DESK_TYPES.find(({ id }) => id === typeId);
  if (!type) return { error: '桌型无效。' };
  if (room.seats.length + type.capacity > MOST_FUNCTIONAL_ROOM_SEATS) {
    return { error: `座位总数已达到 ${MOST_FUNCTIONAL_ROOM_SEATS} 个上限，不能继续添加。` };
  }
  const corner = findFreeDeskSpot(room, type.width, type.height);
  if (!corner) return { error: '画布空间已满，请先移动或移除几张桌子。' };
  const deskId = `room-desk-${nextDeskNumber(room)}`;
  const seats = seatsAt(type, corner, deskId, (index) => ({ seatId: `${deskId}-seat-${index + 1}`, active: true }));
  return { layout: fitFunctionalRoomLayout(room, [...room.seats, ...seats]), deskId };
}

const nextDeskNumber = ({ seats }: SeatLayout) =>
  1 + Math.max(0, ...seats.map(({ groupId }) => Number(groupId?.match(/^room-desk-(\d+)$/)?.[1] ?? 0)));

/** The first place where a desk of this size fits, row by row from the front. */
function findFreeDeskSpot(layout: SeatLayout, width: number, height: number): { x: number; y: number } | null {
  const desks = listFunctionalRoomDesks(layout);
  for (let y = 0; y + height <= FUNCTIONAL_ROOM_MAX_EXTENT; y += 1) {
    for (let x = 0; x + width <= FUNCTIONAL_ROOM_MAX_EXTENT; x += 1) {
      const inTheWay = desks.find((desk) => rectanglesOverlap(desk, { x, y, width, height }));
      if (!inTheWay) return { x, y };
      x = inTheWay.x + inTheWay.width - 1;
    }
  }
  return null;
}

/** `target` is the place of the desk's upper left corner. */
export function moveFunctionalRoomDesk(
  layout: SeatLayout,
  deskId: string,
  target: { x: number; y: number },
): { layout: SeatLayout } | Refusal {
  if (![target.x, target.y].every((place) => Number.isInteger(place) && place >= 0)) {
    return { error: '桌子必须放在画布范围内。' };
  }
  const desks = listFunctionalRoomDesks(layout);
  const desk = desks.find(({ id }) => id === deskId);
  if (!desk) return { error: '找不到这张桌子。' };
  const moved = { ...desk, ...target };
  if (moved.x + moved.width > FUNCTIONAL_ROOM_MAX_EXTENT || moved.y + moved.height > FUNCTIONAL_ROOM_MAX_EXTENT) {
    return { error: '桌子超出画布边界，请放在浅色画布范围内。' };
  }
  if (desks.some((other) => other !== desk && rectanglesOverlap(other, moved))) {
    return { error: '这里与另一张桌子重叠，请选择空位。' };
  }
  const onDesk = new Set(desk.seats);
  const seats = layout.seats.map((seat) => {
    if (!onDesk.has(seat)) return seat;
    const [x, y] = [seat.x + target.x - desk.x, seat.y + target.y - desk.y];
    return { ...seat, x, y, row: y + 1, column: x + 1 };
  });
  return { layout: fitFunctionalRoomLayout(layout, seats) };
}

/** Null for the last desk, and for one that isn't there. */
export function removeFunctionalRoomDesk(
  layout: SeatLayout,
  deskId: string,
): { layout: SeatLayout; removedSeatIds: string[] } | null {
  const desks = listFunctionalRoomDesks(layout);
  const desk = desks.find(({ id }) => id === deskId);
  if (!desk || desks.length === 1) return null;
  const onDesk = new Set(desk.seats);
  const left = layout.seats.filter((seat) => !onDesk.has(seat));
  return { layout: fitFunctionalRoomLayout(layout, left), removedSeatIds: desk.seats.map(({ seatId }) => seatId) };
}

/** Desks for one join until everybody has a seat or the room is full. */
export function ensureFunctionalRoomCapacity(layout: SeatLayout, studentCount: number): SeatLayout {
  let room = toFunctionalRoomLayout(layout);
  while (activeSeatCount(room) < studentCount) {
    const added = addFunctionalRoomDesk(room, 'single-1');
    if (isRefused(added)) break;
    room = added.layout;
  }
  return room;
}

const placesOfDesks = (room: SeatLayout) =>
  listFunctionalRoomDesks(room)
    .map(({ x, y, capacity }) => `${x} ${y} ${capacity}`)
    .join();

/** Whether desks that the teacher has set up would go. Those that a classroom was turned into are no work of hers. */
export function losesOwnDesks(present: SeatLayout, next: SeatLayout): boolean {
  const untouched = toFunctionalRoomLayout({ ...present, layoutVersionId: '' });
  return ![next, untouched].some((room) => placesOfDesks(room) === placesOfDesks(present));
}

export function describeFunctionalRoomSeat(layout: SeatLayout, seatId: string): string {
  for (const [index, { seats }] of listFunctionalRoomDesks(layout).entries()) {
    const place = seats.findIndex((seat) => seat.seatId === seatId);
    if (place >= 0) return `第 ${index + 1} 张桌，第 ${place + 1} 座`;
  }
  return '座位';
}
