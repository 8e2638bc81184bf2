import { useMemo } from 'react';
import { studentChoices } from '../../../model/seating-student.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What the students of the class are called in lists, by their ids. */
export function useStudentNames(): ReadonlyMap<string, string> {
  const { students } = useSeatingWorkbench().draft.input;
  return useMemo(() => new Map(studentChoices(students).map(({ id, name }) => [id, name])), [students]);
}
