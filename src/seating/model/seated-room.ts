import type { SeatingPlanRecord } from '#roster/contract/seating-plan.ts';
import { detectAisleColumns, hasPodiumSideSeats, PODIUM_SEAT_IDS } from './seat-grid.ts';

type Seat = NonNullable<SeatingPlanRecord['plan']>['layout']['seats'][number];

/** The room of a saved seating plan, as it is drawn with the students in it. */
export interface SeatGrid {
  /** Those that stand in rows and columns, one at each place. */
  seats: Seat[];
  /** The two beside the podium, as the students see it; null in a room without them. */
  podiumSideSeats: { left?: Seat; right?: Seat } | null;
  /** Who sits where; only on seats that are drawn. */
  assignmentBySeat: ReadonlyMap<string, string>;
  rowCount: number;
  columnCount: number;
  aisleAfterColumns: ReadonlySet<number>;
}

export function buildSeatGrid({ plan }: SeatingPlanRecord): SeatGrid | null {
  if (!plan) return null;
  const { layout, generation } = plan;
  const podiumSideSeats = hasPodiumSideSeats(layout)
    ? { left: besidePodium(layout.seats, 'left'), right: besidePodium(layout.seats, 'right') }
    : null;
  const places = new Map<string, Seat>();
  for (const seat of layout.seats) {
    const place = `${seat.row}:${seat.column}`;
    const isElsewhere = seat === podiumSideSeats?.left || seat === podiumSideSeats?.right;
    if (!isElsewhere && !places.has(place)) places.set(place, seat);
  }
  const seats = [...places.values()];
  const drawn = new Set([...seats, podiumSideSeats?.left, podiumSideSeats?.right].map((seat) => seat?.seatId));
  return {
    seats,
    podiumSideSeats,
    assignmentBySeat: new Map(
      generation.assignments
        .filter(({ seatId }) => drawn.has(seatId))
        .map(({ seatId, studentId }) => [seatId, studentId]),
    ),
    rowCount: Math.max(0, ...layout.seats.map(({ row }) => row)),
    columnCount: Math.max(0, ...layout.seats.map(({ column }) => column)),
    aisleAfterColumns: detectAisleColumns(layout),
  };
}

/** Older rooms have no seats of their own there, but turn the corners of the first row towards the podium. */
function besidePodium(seats: readonly Seat[], side: 'left' | 'right'): Seat | undefined {
  const turned = seats
    .filter(({ row, orientation }) => row === 1 && orientation === side)
    .sort((a, b) => a.column - b.column);
  return turned.find(({ seatId }) => seatId === PODIUM_SEAT_IDS[side]) ?? (side === 'left' ? turned[0] : turned.at(-1));
}
