import { useSyncExternalStore } from 'react';
import { getDefaultTeacherSubject, onTeacherSubjectsChanged } from '#core/classes/teacher-subjects.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';

/** What the teacher usually teaches; empty when nobody knows. */
export function useTeacherSubject(): string {
  const { session, schoolContext } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const own = useSyncExternalStore(onTeacherSubjectsChanged, () => getDefaultTeacherSubject(ownerId));
  const ofRole = schoolContext?.roleContexts.find(({ subjectName }) => subjectName)?.subjectName;
  return own || session?.defaultSubject || ofRole || '';
}
