/*
 * Brings together the profile form and the sign-in settings of one owner. The stored onboarding
 * profile goes down to ProfilePanel, and its edits come back through writeProfile into the same
 * preference.
 */
import { getDefaultTeacherSubject } from '#core/classes/teacher-subjects.ts';
import { useSession } from '#core/session/session.ts';
import type { OnboardingProfile } from '#shell/preferences/model/onboarding-profile.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { ProfilePanel } from '../profile/ProfilePanel.tsx';
import { AccountSecurityPanel } from '../security/AccountSecurityPanel.tsx';
import type { SettingsPanelProps } from '../settings-panels.tsx';

/** The teacher as others see her, and how she signs in. */
export function AccountPanel({ ownerId }: SettingsPanelProps) {
  const { session } = useSession();
  const profile = usePreference(ownerId, 'personal.onboardingProfile');

  // The change is spread over the value the store passes in, not over this render's profile.value,
  // so fields absent from the change keep what is stored. Without an owner nothing is written and
  // the caller gets a local result with no warning.
  async function writeProfile(change: Partial<OnboardingProfile>) {
    if (!ownerId) return { source: 'local' as const, warning: null };
    return changePreference(ownerId, 'personal.onboardingProfile', (stored) => ({ ...stored, ...change }));
  }

  return (
    <>
      <ProfilePanel
        serverOnboardingProfile={ownerId && !profile.loading ? profile.value : null}
        onWriteOnboardingProfile={writeProfile}
        serverDefaultSubject={session?.defaultSubject ?? getDefaultTeacherSubject(ownerId)}
      />
      <AccountSecurityPanel />
    </>
  );
}
