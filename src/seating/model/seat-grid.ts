/** What drawing a room needs of its layout. Row 1 is next to the podium, column 1 at the students' left. */
export interface SeatGridLayout {
  /** The number of columns. */
  width: number;
  seats: readonly GridSeat[];
}

interface GridSeat {
  seatId: string;
  /** In seat widths: an aisle takes one too. */
  x: number;
  row: number;
  column: number;
  orientation: string;
}

/** The two seats beside the podium stand in no column. */
export const PODIUM_SEAT_IDS = { left: 'PODIUM-L', right: 'PODIUM-R' } as const;

export const isPodiumSeat = ({ seatId }: Pick<GridSeat, 'seatId'>): boolean =>
  seatId === PODIUM_SEAT_IDS.left || seatId === PODIUM_SEAT_IDS.right;
const facesSideways = ({ orientation }: GridSeat) => orientation === 'left' || orientation === 'right';

/** A room of desks, not of rows and columns. Nothing but its id says so. */
export const FUNCTIONAL_ROOM_LAYOUT_PREFIX = 'functional-room-v1:';
export const isFunctionalRoomLayout = (layout: { layoutVersionId: string } | null | undefined): boolean =>
  layout?.layoutVersionId.startsWith(FUNCTIONAL_ROOM_LAYOUT_PREFIX) ?? false;

/** A count or index from anywhere as a whole number within its bounds. */
export function wholeWithin(value: number, least: number, most = Number.POSITIVE_INFINITY): number {
  return Number.isFinite(value) ? Math.min(Math.max(Math.round(value), least), most) : least;
}

interface SeatTrackOptions {
  seatTrack?: string;
  regularGapPx?: number;
  regularGapTrack?: string;
  aisleGapTrack?: string;
  /** As the teacher sees the room from the podium. */
  mirrored?: boolean;
}

/** The `grid-template-columns` of a room: a track for each seat column, and between them gaps and aisles. */
export function seatGridColumnTracks(
  columnCount: number,
  aisleColumns: ReadonlySet<number>,
  { seatTrack = 'minmax(4.5rem, auto)', regularGapPx = 6, mirrored = false, ...tracks }: SeatTrackOptions = {},
): string {
  const count = wholeWithin(columnCount, 1);
  const gap = Math.max(0, regularGapPx);
  const { regularGapTrack = `${gap}px`, aisleGapTrack = `${gap * 1.5}px` } = tracks;
  return Array.from({ length: count }, (_, index) => {
    if (index === 0) return seatTrack;
    const isAisle = aisleColumns.has(mirrored ? count - index : index);
    return `${isAisle ? aisleGapTrack : regularGapTrack} ${seatTrack}`;
  }).join(' ');
}

/** The grid line at which a seat column begins among these tracks. */
export function seatGridColumnStart(column: number, columnCount: number, mirrored = false): number {
  return displayColumnNumber(column, columnCount, mirrored) * 2 - 1;
}

/** Where a column, or a row, stands as shown. */
export function displayColumnNumber(value: number, count: number, mirrored = false): number {
  const last = wholeWithin(count, 1);
  const position = wholeWithin(value, 1, last);
  return mirrored ? last - position + 1 : position;
}

/** The columns behind which an aisle runs. */
export function detectAisleColumns({ width, seats }: SeatGridLayout): Set<number> {
  const firstX = new Map<number, number>();
  for (const seat of seats) {
    if (isPodiumSeat(seat) || (seat.row === 1 && facesSideways(seat))) continue;
    firstX.set(seat.column, Math.min(seat.x, firstX.get(seat.column) ?? seat.x));
  }
  const aisles = new Set<number>();
  for (let column = 1; column < width; column += 1) {
    const [here, next] = [firstX.get(column), firstX.get(column + 1)];
    if (here !== undefined && next !== undefined && Math.abs(next - here) > 1) aisles.add(column);
  }
  return aisles;
}

/** Whether two students sit beside the podium. Older rooms turn the corners of their first row towards it instead. */
export function hasPodiumSideSeats({ width, seats }: SeatGridLayout): boolean {
  const faces = (seat: GridSeat | undefined, side: 'left' | 'right') => seat?.orientation === side;
  const beside = (side: 'left' | 'right') =>
    faces(
      seats.find(({ seatId }) => seatId === PODIUM_SEAT_IDS[side]),
      side,
    );
  if (beside('left') && beside('right')) return true;
  if (width < 2) return false;
  const corner = (column: number) =>
    seats.find((seat) => !isPodiumSeat(seat) && seat.row === 1 && seat.column === column);
  return faces(corner(1), 'left') && faces(corner(width), 'right');
}

export const formatSeatPosition = (row: number, column: number): string => `${row}行${column}列`;

/** The same in words, for lists and tables. */
export const seatLabelOf = ({ row, column }: { row: number; column: number }): string =>
  `第 ${row} 排 · 第 ${column} 列`;

/** The colours of groups and of the sections between aisles, each in its turn. */
const SEAT_TONES = ['emerald', 'sky', 'amber', 'rose', 'cyan'] as const;
export type SeatTone = (typeof SEAT_TONES)[number];

const toneOf = (number: number) => SEAT_TONES[(Math.max(number, 1) - 1) % SEAT_TONES.length] as SeatTone;

/** By the number in the id of a group or desk. */
export const seatToneForGroup = (groupId: string | null): SeatTone => toneOf(Number(groupId?.match(/\d+/)?.[0] ?? 1));

export function seatToneForColumn(column: number, aisleColumns: ReadonlySet<number>): SeatTone {
  const place = wholeWithin(column, 1);
  return toneOf(1 + [...aisleColumns].filter((aisle) => aisle < place).length);
}
