import { useMemo, useState } from 'react';
import { buildAlphabetSections } from '#roster/model/student-alphabet.ts';
import { nextSortOrder, type SortOrder, type StudentSortKey, sortStudents } from '#roster/model/student-order.ts';
import { matchesStudentQuery } from '#roster/model/student-search.ts';
import { type AttendanceRow, sortAttendanceRowsByEnrollment } from '../../../model/attendance-row.ts';
import type { AttendanceStatus } from '../../../model/attendance-status.ts';

export type StatusFilter = AttendanceStatus | 'ALL';

/** Which students the table lists, and in which order. It outlives a change of view. */
export function useShownRows(rows: readonly AttendanceRow[]) {
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<StatusFilter>('ALL');
  const [sort, setSort] = useState<{ key: StudentSortKey; order: SortOrder }>({ key: 'STUDENT_NO', order: 'ASC' });

  const shown = useMemo(() => {
    const found = rows.filter((row) => matchesStudentQuery(row, search) && (filter === 'ALL' || row.status === filter));
    return sortAttendanceRowsByEnrollment(sortStudents(found, sort.key, sort.order));
  }, [rows, search, filter, sort]);
  const hasLetters = sort.key === 'NAME' && sort.order === 'ASC';
  const letters = useMemo(
    () =>
      buildAlphabetSections(
        hasLetters ? shown : [],
        ({ fullName }) => fullName,
        ({ studentId }) => studentId,
        'attendance-table',
      ),
    [shown, hasLetters],
  );

  return {
    shown,
    total: rows.length,
    search,
    setSearch,
    filter,
    setFilter,
    sort,
    sortBy: (key: StudentSortKey) => setSort({ key, order: nextSortOrder(sort.key, key, sort.order) }),
    letters,
  };
}

export type ShownRows = ReturnType<typeof useShownRows>;
