export const fixedAttendanceSessions = ['morning', 'afternoon', 'evening'] as const;
export type FixedAttendanceSession = (typeof fixedAttendanceSessions)[number];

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

const names = new Intl.Collator('zh-CN');

/** The sessions of a day in its course, then those with a name of their own. */
export function compareSessions(a: string, b: string): number {
  const placeOf = (sessionKey: string) => [...SHORT_LABELS.keys(), sessionKey].indexOf(sessionKey);
  return placeOf(a) - placeOf(b) || names.compare(a, b);
}
