import { useMemo } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { loadPersonalSubjects } from './personal-subjects.ts';
import { listSubjects } from './school-subjects.ts';

/** The school's subjects, in a personal account the teacher's own. */
export function useSubjects() {
  const { session, schoolContext } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const schoolId = schoolContext?.organization.id;
  return useLoad(
    ['subjects', schoolId, ownerId],
    (signal) => (schoolId ? listSubjects(signal) : loadPersonalSubjects(ownerId, signal)),
    ownerId !== undefined,
  );
}

/** The subjects to choose from: the school's or the teacher's own, and the one they teach. */
export function useSubjectNames(): string[] {
  const { session } = useSession();
  const { data: subjects } = useSubjects();
  const taught = session?.defaultSubject ?? '';
  return useMemo(() => distinctNames([...(subjects?.map(({ name }) => name) ?? []), taught]), [subjects, taught]);
}

export const distinctNames = (names: readonly string[]) => [
  ...new Set(names.map((name) => name.trim()).filter(Boolean)),
];
