import { useEffect, useMemo } from 'react';
import { browserStore } from '#core/browser-store.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { distinctNames, useSubjects } from '#shell/subjects/use-subject-names.ts';

const texts = (stored: unknown): string[] =>
  Array.isArray(stored) ? stored.filter((name) => typeof name === 'string') : [];

/** The subjects that can be chosen, with the `chosen` one. Until they are read, and if they can't be, those of last time. */
export function useSubjectOptions(chosen: string | null): string[] {
  const { session } = useSession();
  const ownerId = session ? sessionOwnerId(session) : 'anon';
  const lastTime = useMemo(() => browserStore(`kelvo.settings.subject-options.${ownerId}`, texts), [ownerId]);
  const { data: subjects } = useSubjects();
  const options = useMemo(
    () => distinctNames([...(subjects?.map(({ name }) => name) ?? lastTime.read()), chosen ?? '']),
    [subjects, lastTime, chosen],
  );
  useEffect(() => {
    if (subjects) lastTime.change(() => options);
  }, [subjects, lastTime, options]);
  return options;
}
