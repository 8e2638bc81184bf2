import { useMemo } from 'react';
import { useSession } from '#core/session/session.ts';

/** The subjects for which a class may have a representative. */
export function useSubjectNames(): string[] {
  const { session } = useSession();
  const own = session?.defaultSubject?.trim();
  return useMemo(() => (own ? [own] : []), [own]);
}
