import { isRecord } from '#core/is-record.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';
import type { AttendanceMarkInput } from '../contract.ts';
import { type AttendanceStatus, attendanceStatuses, isMarkable } from './attendance-status.ts';

const enrollmentStatuses = ['ATTENDING', 'LONG_LEAVE', 'SUSPENDED'] as const;
export type EnrollmentStatus = (typeof enrollmentStatuses)[number];

/** One student at one roll call, as the service tells it. */
export interface RollRow {
  studentId: string;
  studentNo: string;
  fullName: string;
  /** Decides which face is drawn. */
  gender: string | null;
  /** Null as long as nobody has saved a mark for the student in this session. */
  recordId: string | null;
  status: AttendanceStatus;
  /** 0 without a record. */
  version: number;
  note: string;
  enrollmentStatus: EnrollmentStatus | null;
  clubTags: string[];
  /** Since the roll was called the student has left the class: the mark counts, and can only be voided. */
  hasLeft: boolean;
}

/** The same while it is being marked. */
export interface AttendanceRow extends RollRow {
  originalStatus: AttendanceStatus;
  originalNote: string;
  dirty: boolean;
  /** What the teacher has set for this one student, and not for all of them. */
  byHand?: AttendancePatch;
}

const MOST_CLUB_TAGS = 12;

export const readEnrollmentStatus = (value: unknown): EnrollmentStatus | null =>
  enrollmentStatuses.find((known) => known === textOf(value).toUpperCase()) ?? null;

const ENROLLMENT_LABELS: Record<EnrollmentStatus, string> = {
  ATTENDING: '',
  LONG_LEAVE: '长期请假',
  SUSPENDED: '休学',
};

export const attendanceNoteOrEnrollmentLabel = (note: string, enrollmentStatus: EnrollmentStatus | null): string =>
  note.trim() || (enrollmentStatus ? ENROLLMENT_LABELS[enrollmentStatus] : '');

/** Null for a row that names no student. Some answers write their names as `student_id`. */
export function normalizeAttendanceRow(row: unknown): RollRow | null {
  if (!isRecord(row)) return null;
  const studentId = textOf(row.studentId) || textOf(row.student_id);
  const fullName = textOf(row.fullName) || textOf(row.full_name);
  if (!studentId || !fullName) return null;
  const status = textOf(row.status).toUpperCase();
  const version = Number(row.version);
  const enrollmentStatus = readEnrollmentStatus(row.enrollmentStatus ?? row.enrollment_status);
  const clubTags = row.clubTags ?? row.club_tags;
  return {
    studentId,
    studentNo: textOf(row.studentNo) || textOf(row.student_no),
    fullName,
    gender: textOrNull(row.gender),
    recordId: textOf(row.recordId) || textOf(row.record_id) || null,
    status: attendanceStatuses.find((known) => known === status) ?? 'UNKNOWN',
    version: Number.isSafeInteger(version) && version >= 0 ? version : 0,
    note: attendanceNoteOrEnrollmentLabel(textOf(row.note), enrollmentStatus),
    enrollmentStatus,
    clubTags: readClubTags(Array.isArray(clubTags) ? clubTags : []),
    hasLeft: row.hasLeft === true,
  };
}

/** The names of a student's clubs, without blank ones and at most as many as a row has room for. */
export const readClubTags = (tags: readonly unknown[]): string[] =>
  tags
    .map((tag) => textOf(tag).trim())
    .filter(Boolean)
    .slice(0, MOST_CLUB_TAGS);

export const isUnmarkedAttendanceRow = ({
  recordId,
  version,
  status,
}: Pick<RollRow, 'recordId' | 'version' | 'status'>): boolean =>
  recordId === null && version === 0 && (status === 'UNKNOWN' || status === 'PRESENT');

/** The rows as they are stored: nothing is changed. */
export const resetAttendanceBaseline = (rows: readonly RollRow[]): AttendanceRow[] =>
  rows.map((row) => ({ ...row, originalStatus: row.status, originalNote: row.note, dirty: false }));

/** Not expected at school at all. */
export const isAway = ({ enrollmentStatus }: Pick<RollRow, 'enrollmentStatus'>) =>
  enrollmentStatus === 'LONG_LEAVE' || enrollmentStatus === 'SUSPENDED';

/** Neither expected nor marked: no figure of a roll counts them. */
export const isLeftOut = (row: Pick<RollRow, 'status' | 'enrollmentStatus'>) => row.status === 'UNKNOWN' && isAway(row);

/** How a roll begins that nobody has called yet: who is away has no mark unless the teacher makes one. */
export const applyDefaultAttendanceStatus = (
  rows: readonly RollRow[],
  status: AttendanceStatus = 'PRESENT',
): AttendanceRow[] =>
  resetAttendanceBaseline(rows).map((row) =>
    isUnmarkedAttendanceRow(row) && !isAway(row) ? updateAttendanceRow(row, { status }) : row,
  );

const CARRIED_OVER: Record<AttendanceStatus, boolean> = {
  UNKNOWN: false,
  PRESENT: true,
  LATE: false,
  LEAVE: true,
  ABSENT: true,
  VOID: false,
};

/** Who was missing in the session before is still missing; who came late has come. Who is away by now has no mark. */
export function applyPreviousSessionStatuses(
  rows: readonly AttendanceRow[],
  previousRows: readonly RollRow[] = [],
): AttendanceRow[] {
  const previous = new Map(
    previousRows
      .filter(({ recordId, status }) => recordId && CARRIED_OVER[status])
      .map(({ studentId, status }) => [studentId, status]),
  );
  return rows.map((row) => {
    const status = previous.get(row.studentId);
    const isFresh = isUnmarkedAttendanceRow({ ...row, status: row.originalStatus });
    return status && isFresh && !isAway(row) ? updateAttendanceRow(row, { status }) : row;
  });
}

export type AttendancePatch = Partial<Pick<AttendanceRow, 'status' | 'note'>>;

export function updateAttendanceRow(row: AttendanceRow, patch: AttendancePatch): AttendanceRow {
  const { status = row.status, note = row.note } = patch;
  return { ...row, status, note, dirty: status !== row.originalStatus || note !== row.originalNote };
}

/** Nobody can mark the student any more. */
export const isClosed = ({ status, hasLeft }: Pick<RollRow, 'status' | 'hasLeft'>): boolean =>
  status === 'VOID' || hasLeft;

/** Whether there is a change worth pointing out: not the mere default of a student whom nobody has marked. */
export const isNotablyChanged = (row: AttendanceRow): boolean =>
  row.dirty &&
  isMarkable(row.status) &&
  (row.status !== 'PRESENT' || row.recordId !== null || row.note !== row.originalNote || isAway(row));

/** What a save sends for these rows. */
export const buildAllAttendanceMarks = (rows: readonly RollRow[]): AttendanceMarkInput[] =>
  rows.flatMap(({ studentId, status, version, note, hasLeft }) =>
    isMarkable(status) && !hasLeft ? [{ studentId, status, expectedVersion: version, note: note.trim() || null }] : [],
  );

export const buildChangedAttendanceMarks = (rows: readonly AttendanceRow[]): AttendanceMarkInput[] =>
  buildAllAttendanceMarks(rows.filter(({ dirty }) => dirty));

/** Those on long leave or suspended first; otherwise the order stays. */
export const sortAttendanceRowsByEnrollment = <Row extends Pick<RollRow, 'enrollmentStatus'>>(
  rows: readonly Row[],
): Row[] => [...rows.filter(isAway), ...rows.filter((row) => !isAway(row))];
