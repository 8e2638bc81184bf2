const MIB = 1024 * 1024;
const DAY_MS = 86_400_000;

let taken = new Map<number | null, number>();
let until = 0;

/**
 * Whether the database still takes something that browsers send by themselves. All strangers together fill only so much
 * in a day, from however many addresses they come, and each user so much; what is old is removed, so it has an end.
 */
export function hasDailyRoom(userId: number | null, bytes: number): boolean {
  if (Date.now() >= until) {
    taken = new Map();
    until = Date.now() + DAY_MS;
  }
  const sum = (taken.get(userId) ?? 0) + bytes;
  if (sum > (userId === null ? 64 : 16) * MIB) return false;
  taken.set(userId, sum);
  return true;
}
