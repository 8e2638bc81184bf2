import * as z from 'zod/mini';

export const fixedAttendanceSessions = ['morning', 'afternoon', 'evening'] as const;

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

export function validateAttendanceDefaultModes(value: unknown): AttendanceDefaultModes | undefined {
  return attendanceDefaultModes.safeParse(value).data;
}
