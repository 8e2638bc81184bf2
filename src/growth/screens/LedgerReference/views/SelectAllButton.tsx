/*
 * A toggle that selects the class or clears the selection, with its label and action drawn from
 * the same test.
 */
import { Button } from '#core/kit/Button.tsx';
import type { ReferenceViewProps } from '../reference-page.ts';

/** Chooses the whole class, also whom the list hides. */
export function SelectAllButton({ state: { selectedStudentIds, students }, send }: ReferenceViewProps) {
  // Compares counts, not ids, so it relies on each student being selected at most once.
  const isAll = selectedStudentIds.length === students.length;
  return (
    <Button
      variant="ghost"
      size="sm"
      onClick={() => send({ type: isAll ? 'CLEAR_STUDENT_SELECTION' : 'SELECT_ALL_STUDENTS' })}
    >
      {isAll ? '取消全选' : '全选'}
    </Button>
  );
}
