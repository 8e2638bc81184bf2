/*
 * Defines the modes in which unmarked students can start a session, and reads maps from session to
 * mode in two ways. The strict one accepts or refuses a map as a whole, while the lenient one
 * keeps the entries it can use.
 */
import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';
import { fixedAttendanceSessions, normalizeAttendanceSessionKey } from './attendance-sessions.ts';

/** How the students whom nobody has marked yet start out in a session. */
export type AttendanceDefaultMode = 'PRESENT' | 'PREVIOUS';

export const attendanceDefaultModeOptions: readonly { value: AttendanceDefaultMode; label: string }[] = [
  { value: 'PRESENT', label: '正常' },
  { value: 'PREVIOUS', label: '记忆上一场' },
];

export const attendanceDefaultModes = z.partialRecord(
  z.enum(fixedAttendanceSessions),
  z.enum(['PRESENT', 'PREVIOUS'] satisfies AttendanceDefaultMode[]),
);
type AttendanceDefaultModes = z.output<typeof attendanceDefaultModes>;

export function isAttendanceDefaultMode(value: unknown): value is AttendanceDefaultMode {
  return value === 'PRESENT' || value === 'PREVIOUS';
}

/**
 * One wrong mode makes the whole result undefined; a session that is absent does not.
 */
export function validateAttendanceDefaultModes(value: unknown): AttendanceDefaultModes | undefined {
  return attendanceDefaultModes.safeParse(value).data;
}

/** What is usable of a stored map, by session. */
export function readDefaultModes(stored: unknown): Record<string, AttendanceDefaultMode> {
  // Keys are normalized before filtering, so " Morning " counts as "morning", and of two keys that
  // become equal the later one wins.
  return Object.fromEntries(
    Object.entries(isRecord(stored) ? stored : {})
      .map(([key, mode]) => [normalizeAttendanceSessionKey(key), mode] as const)
      .filter(
        (entry): entry is [string, AttendanceDefaultMode] => entry[0] !== '' && isAttendanceDefaultMode(entry[1]),
      ),
  );
}
