import { compareCodeUnits, compareCollated } from './seat-geometry.ts';
import { FUNCTIONAL_ROOM_LAYOUT_PREFIX, isFunctionalRoomLayout, wholeWithin } from './seat-grid.ts';
import { zoneOfRow } from './seat-layout.ts';
import type { SeatLayout, SeatNode } from './solver-records.ts';

// A functional room is a layout like any other. What makes it a room of desks: its id begins with the prefix, and the
// group of a seat is the desk that it stands at.

/** The canvas in seat widths, each way. */
export const FUNCTIONAL_ROOM_MAX_EXTENT = 50;
export const MOST_FUNCTIONAL_ROOM_SEATS = 500;

export type DeskTypeId = 'hexagon-6' | 'octagon-8' | 'pair-2' | 'single-1';
export type DeskShape = 'hexagon' | 'octagon' | 'pair' | 'single' | 'unknown';

export interface DeskType {
  id: DeskTypeId;
  shape: DeskShape;
  label: string;
  capacity: number;
  /** Where its seats stand, from the desk's upper left corner. */
  offsets: readonly { x: number; y: number }[];
  width: number;
  height: number;
}

function deskType(id: DeskTypeId, shape: DeskShape, label: string, places: readonly [number, number][]): DeskType {
  const offsets = places.map(([x, y]) => ({ x, y }));
  return { id, shape, label, capacity: offsets.length, offsets, ...extentOf(offsets) };
}

const extentOf = (places: readonly { x: number; y: number }[]) => ({
  width: Math.max(...places.map(({ x }) => x)) + 1,
  height: Math.max(...places.map(({ y }) => y)) + 1,
});

const HEXAGON = deskType('hexagon-6', 'hexagon', '六边形桌', [
  [1, 0],
  [2, 1],
  [2, 2],
  [1, 3],
  [0, 2],
  [0, 1],
]);
const OCTAGON = deskType('octagon-8', 'octagon', '八边形桌', [
  [1, 0],
  [2, 0],
  [3, 1],
  [3, 2],
  [2, 3],
  [1, 3],
  [0, 2],
  [0, 1],
]);
const PAIR = deskType('pair-2', 'pair', '2 人桌', [
  [0, 0],
  [2, 0],
]);
const SINGLE = deskType('single-1', 'single', '单人桌', [[0, 0]]);
export const DESK_TYPES: readonly DeskType[] = [HEXAGON, OCTAGON, PAIR, SINGLE];

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface FunctionalRoomDesk extends Rectangle {
  id: string;
  shape: DeskShape;
  /** The type that it could have been added as. */
  presetId: DeskTypeId | null;
  label: string;
  capacity: number;
  seats: SeatNode[];
}

const inReadingOrder = (a: SeatNode, b: SeatNode) => a.y - b.y || a.x - b.x || compareCodeUnits(a.seatId, b.seatId);

/** From front to back, from left to right. */
export function listFunctionalRoomDesks({ seats }: SeatLayout): FunctionalRoomDesk[] {
  const seatsByDesk = new Map<string, SeatNode[]>();
  for (const seat of seats) {
    const deskId = seat.groupId ?? `room-desk-${seat.seatId}`;
    const atDesk = seatsByDesk.get(deskId);
    if (atDesk) atDesk.push(seat);
    else seatsByDesk.set(deskId, [seat]);
  }
  return [...seatsByDesk]
    .map(([id, atDesk]) => describeDesk(id, atDesk.sort(inReadingOrder)))
    .sort((a, b) => a.y - b.y || a.x - b.x || compareCollated(a.id, b.id));
}

function describeDesk(id: string, seats: SeatNode[]): FunctionalRoomDesk {
  const type = DESK_TYPES.find(({ capacity }) => capacity === seats.length);
  const x = Math.min(...seats.map((seat) => seat.x));
  const y = Math.min(...seats.map((seat) => seat.y));
  const { width, height } = extentOf(seats.map((seat) => ({ x: seat.x - x, y: seat.y - y })));
  return {
    id,
    shape: type?.shape ?? 'unknown',
    presetId: type?.id ?? null,
    label: type?.label ?? `${seats.length} 人桌组`,
    capacity: seats.length,
    seats,
    x,
    y,
    width,
    height,
  };
}

/** The seats of a desk of this type with its corner at this place. */
export const seatsAt = (
  { offsets }: DeskType,
  corner: { x: number; y: number },
  deskId: string,
  seatOf: (index: number) => Pick<SeatNode, 'seatId' | 'active'>,
): SeatNode[] =>
  offsets.map((offset, index) => {
    const [x, y] = [corner.x + offset.x, corner.y + offset.y];
    const place = { x, y, row: y + 1, column: x + 1 };
    return { ...seatOf(index), ...place, orientation: 'front', zone: 'middle', groupId: deskId };
  });

const clampRoomExtent = (extent: number) => wholeWithin(Math.ceil(extent), 1, FUNCTIONAL_ROOM_MAX_EXTENT);

/** The room with these seats: its size and zones follow them. */
export function fitFunctionalRoomLayout(layout: SeatLayout, seats: readonly SeatNode[]): SeatLayout {
  const extent = extentOf(seats);
  const height = clampRoomExtent(extent.height);
  return {
    ...layout,
    width: clampRoomExtent(extent.width),
    height,
    seats: seats.map((seat) => ({ ...seat, zone: zoneOfRow(seat.y + 1, height) })),
  };
}

/** The seats of a classroom at desks for six, two and one. Their ids stay, so everybody keeps their seat. */
export function toFunctionalRoomLayout(layout: SeatLayout): SeatLayout {
  if (isFunctionalRoomLayout(layout)) return layout;
  const waiting = [...layout.seats].sort(inReadingOrder);
  const desks = desksFor(waiting.length);
  const desksPerRow = wholeWithin(Math.ceil(desks.length / 10), 3, 9);
  const seats: SeatNode[] = [];
  let y = 0;
  for (let first = 0; first < desks.length; first += desksPerRow) {
    const row = desks.slice(first, first + desksPerRow);
    let x = 0;
    row.forEach((desk, index) => {
      const taken = waiting.splice(0, desk.capacity);
      const seatOf = (place: number) => {
        const { seatId, active } = taken[place] as SeatNode;
        return { seatId, active };
      };
      seats.push(...seatsAt(desk, { x, y }, `room-desk-${first + index + 1}`, seatOf));
      x += desk.width + 1;
    });
    y += Math.max(...row.map(({ height }) => height)) + 1;
  }
  const name = layout.layoutVersionId.replace(/[^A-Za-z0-9-]/g, '-').slice(0, 68) || 'layout';
  return fitFunctionalRoomLayout({ ...layout, layoutVersionId: `${FUNCTIONAL_ROOM_LAYOUT_PREFIX}${name}` }, seats);
}

const desksFor = (seatCount: number): DeskType[] => [
  ...Array<DeskType>(Math.floor(seatCount / 6)).fill(HEXAGON),
  ...Array<DeskType>(Math.floor((seatCount % 6) / 2)).fill(PAIR),
  ...Array<DeskType>(seatCount % 2).fill(SINGLE),
];
