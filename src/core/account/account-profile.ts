import { isRecord } from '#core/is-record.ts';
import { textOrNull } from '#core/request/text-of.ts';
import { accountRequest } from './account-request.ts';

export interface AccountProfile {
  displayName: string;
  avatarUrl: string | null;
  gender: string | null;
  defaultSubject: string | null;
  /** Changes made elsewhere since this version refuse a save. */
  profileVersion: number;
}

export async function updateAccountProfile(profile: Omit<AccountProfile, 'gender'>): Promise<AccountProfile> {
  const { displayName, avatarUrl, defaultSubject, profileVersion } = profile;
  const fallbackMessage = '个人信息暂时无法保存';
  const { data } = await accountRequest('/api/me/profile', fallbackMessage, {
    method: 'PATCH',
    body: { displayName, avatarUrl, defaultSubject, expectedVersion: profileVersion },
  });
  if (!isRecord(data)) throw new Error(fallbackMessage);
  return {
    displayName: textOrNull(data.display_name) ?? '',
    avatarUrl: textOrNull(data.avatar_url),
    gender: textOrNull(data.gender),
    defaultSubject: textOrNull(data.default_subject),
    profileVersion: Number(data.profile_version) || profileVersion,
  };
}
