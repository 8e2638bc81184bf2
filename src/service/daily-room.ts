import { fail } from './fail.ts';

const MIB = 1024 * 1024;
const DAY_MS = 86_400_000;

/** Counts what everybody sends in a day, and answers whether there is still room for `bytes` more. */
function dailyRoom(mostMib: (userId: number | null) => number) {
  let taken = new Map<number | null, number>();
  let until = 0;
  return (userId: number | null, bytes: number): boolean => {
    if (Date.now() >= until) {
      taken = new Map();
      until = Date.now() + DAY_MS;
    }
    const sum = (taken.get(userId) ?? 0) + bytes;
    if (sum > mostMib(userId) * MIB) return false;
    taken.set(userId, sum);
    return true;
  };
}

/**
 * Whether the database still takes something that browsers send by themselves. All strangers together fill only so much
 * in a day, from however many addresses they come, and each user so much; what is old is removed, so it has an end.
 */
export const hasDailyRoom = dailyRoom((userId) => (userId === null ? 64 : 16));

const A_DISK_FULL = 10 * 1024;

/** The same for files. One that is replaced or deleted lies on the disk for another day: it counts, too. */
export const hasRoomForFiles = dailyRoom(() => A_DISK_FULL);

const hasRoomForRows = dailyRoom(() => A_DISK_FULL);

/** The same for rows that a person adds to the database. Writes that only replace something need not ask. */
export function takeRoomForRows(userId: number, bytes: number) {
  if (!hasRoomForRows(userId, bytes)) fail(429, 'TOO_MUCH_IN_A_DAY', '今天提交的内容过多，请明天再试');
}
