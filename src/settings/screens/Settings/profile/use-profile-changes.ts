/*
 * Holds the profile edits that are under way and gives the panel one function for each kind of
 * change. They all run through the inner `save`, which shows the new value first, runs the
 * request, and then either reports its text or restores the earlier view. Name, subject and avatar
 * go to the account's profile, the stage to the onboarding profile.
 */
import { useState } from 'react';
import { setTeacherSubjects } from '#core/classes/teacher-subjects.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { gradeRangeFromLabel } from '#shell/preferences/model/onboarding-profile.ts';
import { usePassingText } from '../../../parts/use-passing-text.ts';
import { useSaveProfile } from '../../../parts/use-save-profile.ts';
import type { ProfilePanelProps } from './ProfilePanel.tsx';

const SHOWN_MS = 3_000;

/** What the panel shows before the account has it. */
interface Shown {
  /**
   * In these fields undefined means that nothing is pending, so the panel falls back to the stored
   * value.
   */
  displayName?: string;
  defaultSubject?: string | null;
  stage?: string;
}

/** Saves each change as soon as it is made, and shows it meanwhile. One that fails goes back and says why. */
export function useProfileChanges(onWriteOnboardingProfile: ProfilePanelProps['onWriteOnboardingProfile']) {
  const { session } = useSession();
  const saveProfile = useSaveProfile();
  const [shown, setShown] = useState<Shown>({});
  const [status, setStatus] = usePassingText(SHOWN_MS);
  const { isSaving, save: attempt } = useSaving({ say: setStatus });

  const save = (change: Shown, steps: () => Promise<string>, failure = '保存失败，请稍后重试') =>
    attempt(async () => {
      // `shown` is the value from the render that made this call; the same one is put back in the
      // catch below.
      setShown({ ...shown, ...change });
      setStatus('');
      try {
        setStatus(await steps());
        // The session knows the rest by now.
        setShown({ stage: change.stage ?? shown.stage });
      } catch (error) {
        setShown(shown);
        // Thrown on so that `attempt` learns of the failure too, not just the rollback here.
        throw error;
      }
    }, failure);

  return {
    shown,
    isSaving,
    status,
    setStatus,
    saveName: (displayName: string) =>
      save({ displayName }, async () => {
        await saveProfile({ displayName });
        return '个人信息已保存';
      }),
    saveSubject: (subject: string | null) =>
      save({ defaultSubject: subject }, async () => {
        const { defaultSubject } = await saveProfile({ defaultSubject: subject });
        // Follows the subject that the save returned, not the one requested; none becomes an empty
        // list.
        setTeacherSubjects(session && sessionOwnerId(session), defaultSubject ? [defaultSubject] : []);
        return '个人信息已保存';
      }),
    saveStage: (stage: string) =>
      save(
        { stage },
        async () => {
          const gradeRange = gradeRangeFromLabel(stage);
          // Thrown inside the steps, so an unknown label also rolls the select back.
          if (!gradeRange) throw new Error('学段值无效，请重新选择');
          // A warning takes the place of the success text, yet the stage still counts as saved.
          return (await onWriteOnboardingProfile({ gradeRange })).warning ?? '学段已保存';
        },
        '学段保存失败，请稍后重试',
      ),
    saveAvatar: (avatarUrl: string, onSaved: () => void) =>
      save({}, async () => {
        await saveProfile({ avatarUrl });
        // Runs after the account has the address; a failed request never reaches it, so her own
        // picture survives.
        onSaved();
        return '个人信息已保存';
      }),
  };
}
