import { useMemo } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { useIsVisited } from '#roster/parts/use-class-rights.ts';
import { loadPersonalSubjects } from './personal-subjects.ts';
import { listSubjects } from './school-subjects.ts';

/** The school's subjects, in a personal account the teacher's own. Of a class that she was invited to, those of its school. */
export function useSubjects(classId = '') {
  const { session, schoolContext } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const schoolId = schoolContext?.organization.id;
  const visitedId = useIsVisited(classId) ? classId : undefined;
  return useLoad(
    ['subjects', visitedId ?? schoolId, ownerId],
    (signal) => (visitedId || schoolId ? listSubjects(signal, visitedId) : loadPersonalSubjects(ownerId, signal)),
    ownerId !== undefined,
  );
}

/** The subjects to choose from: the school's or the teacher's own, and the one they teach. */
export function useSubjectNames(classId?: string): string[] {
  const { session } = useSession();
  const { data: subjects } = useSubjects(classId);
  const taught = session?.defaultSubject ?? '';
  return useMemo(() => distinctNames([...(subjects?.map(({ name }) => name) ?? []), taught]), [subjects, taught]);
}

export const distinctNames = (names: readonly string[]) => [
  ...new Set(names.map((name) => name.trim()).filter(Boolean)),
];
