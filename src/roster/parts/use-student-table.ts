import { useMemo, useState } from 'react';
import { buildAlphabetSections } from '../model/student-alphabet.ts';
import { nextSortOrder, type SortOrder, type StudentSortKey, sortStudents } from '../model/student-order.ts';
import { matchesStudentQuery, type NamedStudent } from '../model/student-search.ts';

const asSorted = <Student>(students: Student[]) => students;

/** Which students a table lists, and in which order. By name, letters lead through it. */
export function useStudentTable<Student extends NamedStudent & { studentId: string; fullName: string }>(
  students: readonly Student[],
  /** Of the elements to which the letters lead. */
  anchorPrefix: string,
  /** What comes before the order chosen: always the same function. */
  arrange: (sorted: Student[]) => Student[] = asSorted,
) {
  const [search, setSearch] = useState('');
  const [sort, setSort] = useState<{ key: StudentSortKey; order: SortOrder }>({ key: 'STUDENT_NO', order: 'ASC' });

  const shown = useMemo(() => {
    const found = students.filter((student) => matchesStudentQuery(student, search));
    return arrange(sortStudents(found, sort.key, sort.order));
  }, [students, search, sort, arrange]);
  const hasLetters = sort.key === 'NAME' && sort.order === 'ASC';
  const letters = useMemo(
    () =>
      buildAlphabetSections(
        hasLetters ? shown : [],
        ({ fullName }) => fullName,
        ({ studentId }) => studentId,
        anchorPrefix,
      ),
    [shown, hasLetters, anchorPrefix],
  );

  return {
    shown,
    search,
    setSearch,
    sort,
    sortBy: (key: StudentSortKey) => setSort({ key, order: nextSortOrder(sort.key, key, sort.order) }),
    letters,
  };
}

export type StudentTable = Pick<ReturnType<typeof useStudentTable>, 'sort' | 'sortBy'>;
