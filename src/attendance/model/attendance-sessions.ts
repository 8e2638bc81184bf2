import { compareNames } from '#core/name-order.ts';

export const fixedAttendanceSessions = ['morning', 'afternoon', 'evening'] as const;
export type FixedAttendanceSession = (typeof fixedAttendanceSessions)[number];

/** Which roll a link to the page speaks of: its router state. */
export interface OpenedRoll {
  date: string;
  session: FixedAttendanceSession;
}

/** What a teacher chooses from; "custom" asks for a name. */
export const attendanceSessionOptions = [
  { value: 'morning', label: '上午场' },
  { value: 'afternoon', label: '下午场' },
  { value: 'evening', label: '晚修场' },
  { value: 'custom', label: '自定义场次' },
] as const;
export type AttendanceSessionChoice = (typeof attendanceSessionOptions)[number]['value'];

export const isFixedSession = (sessionKey: string): sessionKey is FixedAttendanceSession =>
  (fixedAttendanceSessions as readonly string[]).includes(sessionKey);

/** The session of the present part of the day, by the clocks of `timeZone` or else of this device. */
export function defaultAttendanceSession(timeZone: string, now = new Date()): FixedAttendanceSession {
  const hour = hourIn(timeZone, now);
  if (hour < 12) return 'morning';
  return hour < 18 ? 'afternoon' : 'evening';
}

function hourIn(timeZone: string, now: Date): number {
  try {
    return Number(new Intl.DateTimeFormat('en-US', { timeZone, hour: 'numeric', hourCycle: 'h23' }).format(now));
  } catch {
    return now.getHours(); // not a time zone that this browser knows
  }
}

/** As settings know a session: however a teacher has typed it. */
export const normalizeAttendanceSessionKey = (sessionKey: unknown): string =>
  String(sessionKey ?? '')
    .trim()
    .toLowerCase()
    .slice(0, 100);

/** The session before it on the same day, where that is certain. */
export function previousAttendanceSession(sessionKey: string): FixedAttendanceSession | undefined {
  const normalized = normalizeAttendanceSessionKey(sessionKey);
  if (normalized === 'afternoon') return 'morning';
  return normalized === 'evening' ? 'afternoon' : undefined;
}

const SHORT_LABELS = new Map([
  ['morning', '上午'],
  ['afternoon', '下午'],
  ['evening', '晚修'],
]);

/** For compact lists. A session that a teacher named is called by that name. */
export const shortSessionLabel = (sessionKey: string): string => SHORT_LABELS.get(sessionKey) ?? sessionKey;

/** The sessions of a day in its course, then those with a name of their own. */
export function compareSessions(a: string, b: string): number {
  const placeOf = (sessionKey: string) => [...SHORT_LABELS.keys(), sessionKey].indexOf(sessionKey);
  return placeOf(a) - placeOf(b) || compareNames(a, b);
}
