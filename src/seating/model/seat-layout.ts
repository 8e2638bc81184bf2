import {
  detectAisleColumns,
  hasPodiumSideSeats,
  isFunctionalRoomLayout,
  isPodiumSeat,
  PODIUM_SEAT_IDS,
  wholeWithin,
} from './seat-grid.ts';
import type { SeatLayout, SeatNode } from './solver-records.ts';

// The classroom as a value: rows and columns of seats with aisles. Every change gives a new room; one without effect
// gives the same, and so does any for a functional room: it has desks instead.

export const SEAT_LAYOUT_MIN_ROWS = 1;
export const SEAT_LAYOUT_MAX_ROWS = 50;
export const SEAT_LAYOUT_MIN_COLUMNS = 1;
export const SEAT_LAYOUT_MAX_COLUMNS = 10;
export const MOST_SEATS_PER_GROUP = 20;

/** How the seats are cut into groups. */
export type SeatGroupingShape = 'block' | 'row' | 'column';

type GroupIds = ReadonlyMap<string, string | null>;

interface ClassroomOptions {
  inactiveSeatIds?: ReadonlySet<string>;
  /** By seat. Other seats are grouped in pairs of columns. */
  groupIds?: GroupIds;
  /** Columns with an aisle behind them. None given means the usual ones. */
  aisleColumns?: ReadonlySet<number>;
  podiumSideSeats?: boolean;
}

/** Seats that are gone by now may be named all the same. */
export function buildClassroomLayout(
  rows: number,
  columns: number,
  {
    inactiveSeatIds = new Set(),
    groupIds = new Map(),
    aisleColumns = new Set(),
    podiumSideSeats = false,
  }: ClassroomOptions = {},
): SeatLayout {
  const height = wholeWithin(rows, SEAT_LAYOUT_MIN_ROWS, SEAT_LAYOUT_MAX_ROWS);
  const width = wholeWithin(columns, SEAT_LAYOUT_MIN_COLUMNS, SEAT_LAYOUT_MAX_COLUMNS);
  const wanted = aisleColumns.size > 0 ? aisleColumns : defaultAisleColumns(width, groupIds);
  const aisles = new Set([...wanted].filter((column) => isAislePlace(column, width)));
  const seats = Array.from({ length: height * width }, (_, index): SeatNode => {
    const row = Math.floor(index / width) + 1;
    const column = (index % width) + 1;
    const seatId = `R${row}C${column}`;
    return {
      seatId,
      x: xOfColumn(column, aisles),
      y: row - 1,
      row,
      column,
      active: !inactiveSeatIds.has(seatId),
      orientation: 'front',
      zone: zoneOfRow(row, height),
      groupId: groupIds.get(seatId) ?? usualGroupOf(column),
    };
  });
  return withPodium({ layoutVersionId: '', width, height, seats }, aisles, podiumSideSeats);
}

const usualGroupOf = (column: number) => `group-${Math.ceil(column / 2)}`;

/** In pairs of columns, as long as nobody has cut them otherwise. */
export const hasUsualGroups = ({ seats }: SeatLayout): boolean =>
  seats.every((seat) => isPodiumSeat(seat) || seat.groupId === usualGroupOf(seat.column));

export const withUsualGroups = (layout: SeatLayout): SeatLayout =>
  hasUsualGroups(layout) || isFunctionalRoomLayout(layout)
    ? layout
    : {
        ...layout,
        seats: layout.seats.map((seat) =>
          isPodiumSeat(seat) ? seat : { ...seat, groupId: usualGroupOf(seat.column) },
        ),
      };

const isAislePlace = (column: number, width: number) => column >= 1 && column < width;

/** An aisle takes the place of a seat. */
const xOfColumn = (column: number, aisles: ReadonlySet<number>) =>
  column - 1 + [...aisles].filter((aisle) => aisle < column).length;

export const zoneOfRow = (row: number, height: number): string =>
  row <= 2 ? 'front' : row >= height - 1 ? 'back' : 'middle';

/** Of a room that nobody has changed. */
export const USUAL_AISLE_COLUMNS: readonly number[] = [4, 8];

/** Behind every second group of columns, or behind every fourth column. */
function defaultAisleColumns(width: number, groupIds: GroupIds): Set<number> {
  const entries = [...groupIds];
  const lastColumnOf = new Map<string, number>();
  for (let column = 1; column <= width; column += 1) {
    const group = entries.find(([seatId, groupId]) => groupId !== null && seatId.endsWith(`C${column}`))?.[1];
    if (!group) return new Set(USUAL_AISLE_COLUMNS);
    lastColumnOf.set(group, column);
  }
  return new Set([...lastColumnOf.values()].filter((_, index) => index % 2 === 1));
}

/** Puts the two seats beside the podium behind the last column, or none, and names the room after what it is. */
function withPodium(layout: SeatLayout, aisles: ReadonlySet<number>, wanted: boolean): SeatLayout {
  const { width, height } = layout;
  const enabled = wanted && width >= 2;
  const behind = xOfColumn(width, aisles) + 1;
  const seats = layout.seats.filter((seat) => !isPodiumSeat(seat));
  if (enabled) seats.push(podiumSeat('left', behind, 1), podiumSeat('right', behind + 1, width));
  return { ...layout, layoutVersionId: classroomLayoutVersionId(height, width, aisles, enabled), seats };
}

const podiumSeat = (side: 'left' | 'right', x: number, column: number): SeatNode => ({
  seatId: PODIUM_SEAT_IDS[side],
  x,
  y: 0,
  row: 1,
  column,
  active: true,
  orientation: side,
  zone: 'front',
  groupId: null,
});

function classroomLayoutVersionId(
  rows: number,
  columns: number,
  aisleColumns: ReadonlySet<number>,
  podiumSideSeats: boolean,
): string {
  const aisles = [...aisleColumns].sort((a, b) => a - b).join('-') || 'none';
  const podium = podiumSideSeats ? 'enabled' : 'disabled';
  return `layout-classroom-draft-${rows}x${columns}-aisle-${aisles}-podium-side-seats-${podium}`;
}

/** A room for so many, never wider than deep. Spare seats go from the back row. */
export function defaultClassroomLayout(studentCount: number): SeatLayout {
  const students = wholeWithin(studentCount, 0);
  const side = wholeWithin(Math.ceil(Math.sqrt(students)), 1, SEAT_LAYOUT_MAX_COLUMNS);
  const other = Math.max(1, Math.ceil(students / side));
  const rows = Math.min(Math.max(side, other), SEAT_LAYOUT_MAX_ROWS);
  const columns = Math.min(side, other);
  const fromTheBack = Array.from(
    { length: Math.max(0, rows * columns - students) },
    (_, index) => `R${rows - Math.floor(index / columns)}C${(index % columns) + 1}`,
  );
  return buildClassroomLayout(rows, columns, { inactiveSeatIds: new Set(fromTheBack) });
}

/** The same room at another size: switched-off seats, groups and aisles stay. Desks become a plain classroom. */
export function resizeClassroomLayout(layout: SeatLayout, rows: number, columns: number): SeatLayout {
  if (isFunctionalRoomLayout(layout)) return buildClassroomLayout(rows, columns);
  return buildClassroomLayout(rows, columns, {
    inactiveSeatIds: new Set(layout.seats.filter(({ active }) => !active).map(({ seatId }) => seatId)),
    groupIds: new Map(layout.seats.map(({ seatId, groupId }) => [seatId, groupId])),
    aisleColumns: detectAisleColumns(layout),
    podiumSideSeats: hasPodiumSideSeats(layout),
  });
}

export const activeSeatCount = ({ seats }: SeatLayout): number => seats.filter(({ active }) => active).length;

/** Rows join at the back until everybody has a seat. */
export function growLayoutToFit(layout: SeatLayout, studentCount: number): SeatLayout {
  if (activeSeatCount(layout) >= studentCount || isFunctionalRoomLayout(layout)) return layout;
  const besidePodium = hasPodiumSideSeats(layout) ? 2 : 0;
  const inactive = layout.seats.filter((seat) => !seat.active && !isPodiumSeat(seat)).length;
  const rows = Math.ceil((studentCount - besidePodium + inactive) / layout.width);
  return resizeClassroomLayout(layout, Math.max(layout.height, rows), layout.width);
}

const byRow = (a: SeatNode, b: SeatNode) => a.row - b.row || a.column - b.column;
const byColumn = (a: SeatNode, b: SeatNode) => a.column - b.column || a.row - b.row;

/** Cuts the seats in use into groups of one size; the last may be smaller. */
export function groupLayoutSeats(
  layout: SeatLayout,
  seatsPerGroup: number,
  shape: SeatGroupingShape = 'block',
): SeatLayout {
  const size = wholeWithin(seatsPerGroup, 1, MOST_SEATS_PER_GROUP);
  const grouped = layout.seats.filter((seat) => seat.active && !isPodiumSeat(seat));
  if (grouped.length === 0 || isFunctionalRoomLayout(layout)) return layout;
  const ordered =
    shape === 'row'
      ? [...grouped].sort(byRow)
      : shape === 'column'
        ? [...grouped].sort(byColumn)
        : blockSeatOrder(grouped, size, layout);
  const groupIds = new Map(ordered.map(({ seatId }, index) => [seatId, `group-${Math.floor(index / size) + 1}`]));
  const seats = layout.seats.map((seat) => ({ ...seat, groupId: groupIds.get(seat.seatId) ?? seat.groupId }));
  return { ...layout, seats };
}

/** The room is tiled with blocks. What a block has too many waits for the end. */
function blockSeatOrder(seats: readonly SeatNode[], size: number, { height, width }: SeatLayout): SeatNode[] {
  const block = bestGroupBlock(size, height, width);
  const blocks = new Map<number, SeatNode[]>();
  for (const seat of [...seats].sort(byRow)) {
    const isInBlock = seat.row <= height && seat.column <= width;
    const place = Math.floor((seat.row - 1) / block.rows) * width + Math.floor((seat.column - 1) / block.columns);
    const key = isInBlock ? place : Number.POSITIVE_INFINITY;
    const inBlock = blocks.get(key);
    if (inBlock) inBlock.push(seat);
    else blocks.set(key, [seat]);
  }
  const inOrder = [...blocks].sort(([a], [b]) => a - b);
  const taken = inOrder.flatMap(([place, inBlock]) => (Number.isFinite(place) ? inBlock.slice(0, size) : inBlock));
  const left = inOrder.flatMap(([place, inBlock]) => (Number.isFinite(place) ? inBlock.slice(size) : []));
  return [...taken, ...left];
}

/** The rectangle that holds a group with the least waste, then the most nearly square. */
function bestGroupBlock(size: number, height: number, width: number): { rows: number; columns: number } {
  let best = { rows: 1, columns: Math.min(width, size) };
  let leastWaste = Number.POSITIVE_INFINITY;
  let leastOblong = Number.POSITIVE_INFINITY;
  for (let rows = 1; rows <= Math.min(height, size); rows += 1) {
    const columns = Math.ceil(size / rows);
    const waste = rows * columns - size;
    const oblong = Math.abs(rows - columns);
    if (columns > width || waste > leastWaste || (waste === leastWaste && oblong >= leastOblong)) continue;
    best = { rows, columns };
    leastWaste = waste;
    leastOblong = oblong;
  }
  return best;
}

export function toggleAisle(layout: SeatLayout, column: number): SeatLayout {
  if (!isAislePlace(column, layout.width) || isFunctionalRoomLayout(layout)) return layout;
  const aisles = detectAisleColumns(layout);
  if (!aisles.delete(column)) aisles.add(column);
  return withAisles(layout, aisles);
}

export function moveAisle(layout: SeatLayout, from: number, to: number): SeatLayout {
  const aisles = detectAisleColumns(layout);
  if (!isAislePlace(to, layout.width) || isFunctionalRoomLayout(layout)) return layout;
  if (aisles.has(to) || !aisles.delete(from)) return layout;
  return withAisles(layout, aisles.add(to));
}

/** The room with exactly these of a stored list of aisles. */
export function applyAisleColumns(layout: SeatLayout, columns: unknown): SeatLayout {
  if (!Array.isArray(columns) || isFunctionalRoomLayout(layout)) return layout;
  const aisles = new Set(columns.filter((one) => Number.isInteger(one) && isAislePlace(one, layout.width)));
  const present = detectAisleColumns(layout);
  const isSame = aisles.size === present.size && [...aisles].every((column) => present.has(column));
  return isSame ? layout : withAisles(layout, aisles);
}

function withAisles(layout: SeatLayout, aisles: ReadonlySet<number>): SeatLayout {
  const podium = hasPodiumSideSeats(layout);
  const seats = layout.seats.map((seat) => ({ ...seat, x: xOfColumn(seat.column, aisles) }));
  return withPodium({ ...layout, seats: podium ? facingFront(seats) : seats }, aisles, podium);
}

/** Older rooms turn the corners of the first row towards the podium; here it gets two seats of its own. */
export function setPodiumSideSeats(layout: SeatLayout, enabled: boolean): SeatLayout {
  if (isFunctionalRoomLayout(layout)) return layout;
  return withPodium({ ...layout, seats: facingFront(layout.seats) }, detectAisleColumns(layout), enabled);
}

const facingFront = (seats: readonly SeatNode[]): SeatNode[] =>
  seats.map((seat) =>
    seat.orientation === 'left' || seat.orientation === 'right' ? { ...seat, orientation: 'front' } : seat,
  );
