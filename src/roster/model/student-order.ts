import { compareNames } from '#core/name-order.ts';
import type { NamedStudent } from './student-search.ts';

export type StudentSortKey = 'NAME' | 'STUDENT_NO';
export type SortOrder = 'ASC' | 'DESC';

/** Students who compare equal follow by name, upwards in either order. */
export function sortStudents<Student extends NamedStudent>(
  students: readonly Student[],
  key: StudentSortKey,
  order: SortOrder,
): Student[] {
  const byName = (a: NamedStudent, b: NamedStudent) => compareNames(a.fullName ?? '', b.fullName ?? '');
  const byNumber = (a: NamedStudent, b: NamedStudent) => compareNames(a.studentNo ?? '', b.studentNo ?? '');
  const compare = key === 'NAME' ? byName : byNumber;
  const direction = order === 'ASC' ? 1 : -1;
  return [...students].sort((a, b) => direction * compare(a, b) || byName(a, b));
}

/** The order after a click on a column head: a second click turns it round. */
export function nextSortOrder<Key>(currentKey: Key, clickedKey: Key, currentOrder: SortOrder): SortOrder {
  return clickedKey === currentKey && currentOrder === 'ASC' ? 'DESC' : 'ASC';
}
