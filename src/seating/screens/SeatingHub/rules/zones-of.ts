import type { SeatLayout } from '../../../model/solver-records.ts';

/** The parts of a room, in the order of the seats. */
export const zonesOf = ({ seats }: SeatLayout): string[] => [...new Set(seats.flatMap(({ zone }) => zone || []))];
