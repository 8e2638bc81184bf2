import { useState } from 'react';
import type { StudentProfile360 } from '../../../contract.ts';
import { useStudentPage } from '../student-page.ts';

/** The panorama, also while it is read again: an open dialog must not lose its fields. */
export function useLastProfile(): StudentProfile360 | null {
  const { profile } = useStudentPage();
  const [last, setLast] = useState<StudentProfile360 | null>(null);
  if (profile.kind === 'ready' && profile.profile !== last) setLast(profile.profile);
  return last;
}
