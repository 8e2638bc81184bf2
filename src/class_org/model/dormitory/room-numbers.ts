import { compareNames } from '#core/name-order.ts';

/** Rooms as lists from elsewhere are compared with ours: ３０１ is 301. */
export const normalizeDormitoryText = (text: string): string => text.normalize('NFKC').trim().replace(/\s+/g, ' ');

/** Each room once, 2 before 10. */
export const sortRoomNumbers = (rooms: readonly string[]): string[] =>
  [...new Set(rooms.map((room) => room.trim()).filter(Boolean))].sort(compareNames);

/** The rooms of a corridor, as 301, 302, 303; null when there is no number at the end to count on from. */
export function expandRoomNumbers(start: string, count: number): string[] | null {
  if (count === 1) return [start];
  const [, prefix = '', digits] = /^(.*?)(\d+)$/s.exec(start) ?? [];
  if (!digits || !Number.isSafeInteger(Number(digits) + (count - 1))) return null;
  return Array.from(
    { length: count },
    (_, index) => prefix + String(Number(digits) + index).padStart(digits.length, '0'),
  );
}
