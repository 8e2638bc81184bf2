import { useMemo } from 'react';
import { useLoad } from '#core/load.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { loadPersonalSubjects } from './personal-subjects.ts';
import { listSubjects } from './school-subjects.ts';

/** The subjects to choose from: the school's or the teacher's own, and the one they teach. */
export function useSubjectNames(): string[] {
  const { session, schoolContext } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const schoolId = schoolContext?.organization.id;
  const { data: subjects } = useLoad(
    ['subjects', schoolId, ownerId],
    (signal) => (schoolId ? listSubjects(signal) : loadPersonalSubjects(ownerId, signal)),
    ownerId !== undefined,
  );
  const taught = session?.defaultSubject ?? '';
  return useMemo(() => {
    const names = [...(subjects?.map(({ name }) => name) ?? []), taught];
    return [...new Set(names.map((name) => name.trim()).filter(Boolean))];
  }, [subjects, taught]);
}
