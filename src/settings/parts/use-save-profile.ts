import { useEffect, useRef } from 'react';
import { type AccountProfile, updateAccountProfile } from '#core/account/account-profile.ts';
import { useSession } from '#core/session/session.ts';

type ProfileChange = Partial<Pick<AccountProfile, 'displayName' | 'avatarUrl' | 'defaultSubject'>>;

let last: Promise<unknown> = Promise.resolve();

/**
 * Changes the teacher's own profile, and the session with it. Saves go one after the other, each on the version that the
 * one before has left; after a failure the session is read again.
 */
export function useSaveProfile() {
  const { session, updateSessionProfile, refreshSession } = useSession();
  const known = useRef(session);
  useEffect(() => {
    known.current = session;
  }, [session]);

  return (change: ProfileChange): Promise<AccountProfile> => {
    const save = async () => {
      const now = known.current;
      try {
        const saved = await updateAccountProfile({
          displayName: now?.displayName || now?.accountLabel || '',
          avatarUrl: now?.avatarUrl ?? null,
          defaultSubject: now?.defaultSubject ?? null,
          profileVersion: now?.profileVersion ?? 1,
          ...change,
        });
        if (now) known.current = { ...now, ...saved };
        updateSessionProfile(saved);
        return saved;
      } catch (error) {
        await refreshSession();
        throw error;
      }
    };
    const saving = last.then(save, save);
    last = saving;
    return saving;
  };
}
