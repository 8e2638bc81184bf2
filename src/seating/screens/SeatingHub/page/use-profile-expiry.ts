import { useEffect } from 'react';
import { profileExpired } from '../../../model/seating-draft.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { useGeneration } from './use-generation.ts';

/** Profiles serve for a while. What was moved by hand stays after that, and only a new plan can be saved. */
export function useProfileExpiry(): void {
  const { draft, latest, take, giveUp } = useSeatingWorkbench();
  const { run } = useGeneration();
  const expiresAt = draft.input.profileSnapshot?.expiresAt;
  useEffect(() => {
    if (!expiresAt) return;
    const timer = setTimeout(
      () => {
        giveUp('save');
        take(profileExpired);
        if (!latest().edited) void run();
      },
      Math.max(0, Date.parse(expiresAt) - Date.now()),
    );
    return () => clearTimeout(timer);
  }, [expiresAt, giveUp, latest, take, run]);
}
