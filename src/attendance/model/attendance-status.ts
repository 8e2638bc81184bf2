export const attendanceStatuses = ['UNKNOWN', 'PRESENT', 'LATE', 'LEAVE', 'ABSENT', 'VOID'] as const;
export type AttendanceStatus = (typeof attendanceStatuses)[number];

export function countAttendanceStatuses(
  rows: readonly { status: AttendanceStatus }[],
): Record<AttendanceStatus, number> {
  const counts = { UNKNOWN: 0, PRESENT: 0, LATE: 0, LEAVE: 0, ABSENT: 0, VOID: 0 };
  for (const { status } of rows) counts[status] += 1;
  return counts;
}
