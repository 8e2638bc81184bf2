/*
 * Narrows the roll by status, then leaves the rest to useStudentTable, and returns its result
 * together with the filter and the unfiltered total.
 */
import { useMemo, useState } from 'react';
import { useStudentTable } from '#roster/parts/use-student-table.ts';
import { type AttendanceRow, sortAttendanceRowsByEnrollment } from '../../../model/attendance-row.ts';
import type { AttendanceStatus } from '../../../model/attendance-status.ts';

export type StatusFilter = AttendanceStatus | 'ALL';

/** Which students the table lists, and in which order. It outlives a change of view. */
export function useShownRows(rows: readonly AttendanceRow[]) {
  const [filter, setFilter] = useState<StatusFilter>('ALL');
  // With the filter on UNKNOWN, a student drops out as soon as `rows` carries a new status.
  const found = useMemo(
    () => (filter === 'ALL' ? rows : rows.filter(({ status }) => status === filter)),
    [rows, filter],
  );
  const table = useStudentTable(found, 'attendance-table', sortAttendanceRowsByEnrollment);
  return { ...table, total: rows.length, filter, setFilter };
}

export type ShownRows = ReturnType<typeof useShownRows>;
