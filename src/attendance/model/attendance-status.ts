/**
 * What a teacher can mark, in the order in which it is offered. The type checker names the places that need to know a new
 * one; the table `attendance_records` refuses it until a migration adds it there.
 */
export const markableStatuses = ['PRESENT', 'LATE', 'LEAVE', 'ABSENT'] as const;
export type MarkableStatus = (typeof markableStatuses)[number];

export const attendanceStatuses = ['UNKNOWN', ...markableStatuses, 'VOID'] as const;
/** UNKNOWN: nobody has marked the student. VOID: the record was withdrawn. */
export type AttendanceStatus = (typeof attendanceStatuses)[number];

/** All but PRESENT, which stands first. */
export const [, ...exceptionStatuses] = markableStatuses;
export type ExceptionStatus = (typeof exceptionStatuses)[number];

const PLACES: Record<ExceptionStatus, number> = { LEAVE: 1, LATE: 2, ABSENT: 3 };
/** In the order in which a day's names are listed. */
export const listedExceptions = [...exceptionStatuses].sort((a, b) => PLACES[a] - PLACES[b]);

export const attendanceStatusLabels: Record<MarkableStatus, string> = {
  PRESENT: '正常',
  LATE: '迟到',
  LEAVE: '请假',
  ABSENT: '缺勤',
};

export const attendanceStatusOptions = markableStatuses.map((value) => ({
  value,
  label: attendanceStatusLabels[value],
}));

export const exceptionLabels = exceptionStatuses.map((status) => attendanceStatusLabels[status]);
/** As 迟到、请假或缺勤. */
export const anyException = exceptionLabels.join('、').replace(/、(?=[^、]*$)/, '或');

export function attendanceCellStatusLabel(status: AttendanceStatus): string {
  if (status === 'VOID') return '已作废';
  return status === 'UNKNOWN' ? '未知' : attendanceStatusLabels[status];
}

export const isMarkable = (status: AttendanceStatus): status is MarkableStatus =>
  (markableStatuses as readonly string[]).includes(status);

const AT_SCHOOL: Record<AttendanceStatus, boolean> = {
  UNKNOWN: false,
  PRESENT: true,
  LATE: true,
  LEAVE: false,
  ABSENT: false,
  VOID: false,
};
/** At school, on time or late. */
export const isPresent = (status: AttendanceStatus): boolean => AT_SCHOOL[status];

export const isException = (status: AttendanceStatus): status is ExceptionStatus =>
  (exceptionStatuses as readonly string[]).includes(status);

export function countAttendanceStatuses(
  rows: readonly { status: AttendanceStatus }[],
): Record<AttendanceStatus, number> {
  const counts: Record<AttendanceStatus, number> = { UNKNOWN: 0, PRESENT: 0, LATE: 0, LEAVE: 0, ABSENT: 0, VOID: 0 };
  for (const { status } of rows) counts[status] += 1;
  return counts;
}

/** How many of each exception: `lateCount` and its like. */
export type ExceptionCounts = Record<`${Lowercase<ExceptionStatus>}Count`, number>;

/** The same as a list, for screens and sums. */
export const countedExceptions = (counts: ExceptionCounts) =>
  exceptionStatuses.map((status) => ({
    status,
    label: attendanceStatusLabels[status],
    count: counts[`${status.toLowerCase() as Lowercase<ExceptionStatus>}Count`],
  }));

/** An absence is as grave as five late arrivals. */
export const EXCEPTION_WEIGHTS: Record<ExceptionStatus, number> = { LATE: 1, LEAVE: 2, ABSENT: 5 };

export const exceptionWeight = (counts: ExceptionCounts): number =>
  countedExceptions(counts).reduce((weight, { status, count }) => weight + EXCEPTION_WEIGHTS[status] * count, 0);

export const exceptionTones = {
  LATE: 'warning',
  LEAVE: 'info',
  ABSENT: 'danger',
} as const satisfies Record<ExceptionStatus, string>;
