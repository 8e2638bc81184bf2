/** How a drop target tells what is dragged. */
export const DRAG_TYPES = {
  seat: 'application/x-kelvo-seating-seat',
  seatGroup: 'application/x-kelvo-seating-seat-group',
  aisle: 'application/x-kelvo-aisle',
  column: 'application/x-kelvo-column',
  row: 'application/x-kelvo-row',
  desk: 'application/x-kelvo-functional-room-desk',
} as const;
