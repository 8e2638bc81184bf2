import { useMemo } from 'react';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What the students of the class are called in lists, by their ids. */
export function useStudentNames(): ReadonlyMap<string, string> {
  const { students } = useSeatingWorkbench().draft.input;
  return useMemo(() => new Map(students.map(({ id, displayName }) => [id, displayName])), [students]);
}
