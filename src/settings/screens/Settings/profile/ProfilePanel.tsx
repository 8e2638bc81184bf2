import type { OnboardingProfile } from '#shell/preferences/model/onboarding-profile.ts';
import type { PreferenceSaveResult } from '#shell/preferences/store.ts';

export type ProfilePanelProps = {
  /** Null until it has been read. */
  serverOnboardingProfile: OnboardingProfile | null;
  onWriteOnboardingProfile: (profile: OnboardingProfile) => Promise<PreferenceSaveResult>;
  serverDefaultSubject: string | null;
};

export function ProfilePanel(_: ProfilePanelProps) {
  return null;
}
