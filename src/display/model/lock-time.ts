import type { PowerPolicy } from '../contract/power-policy.ts';

/** A display that was there so many minutes ago has only missed the one in which it locks. One switched on later stays open. */
const LONGEST_MISS = 10;

interface Visit {
  /** 1 to 7, Monday first. */
  weekday: number;
  /** After midnight. */
  minute: number;
  /** When the display was there last. */
  minutesAgo: number;
}

/** Whether the policy locks the display at this visit: the first one at the hour set, or soon after it. */
export function isLockDue(policy: PowerPolicy, { weekday, minute, minutesAgo }: Visit): boolean {
  const late = minute - policy.lockTimeMinute;
  if (!policy.lockEnabled || !policy.lockWeekdays.includes(weekday) || late < 0) return false;
  return late < minutesAgo && (late === 0 || minutesAgo <= LONGEST_MISS);
}
