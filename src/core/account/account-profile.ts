/*
 * Saves the user's own profile and gives back the one that the service stored. The profile's
 * version goes along as `expectedVersion`, so the next save should start from the result of this
 * one.
 */
import type * as z from 'zod/mini';
import { numberOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { rowOf } from '#core/request/answer-rows.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { accountRequest } from './account-request.ts';

const accountProfile = rowOf({
  displayName: textOrEmpty,
  avatarUrl: textOrNull,
  gender: textOrNull,
  defaultSubject: textOrNull,
  /** Changes made elsewhere since this version refuse a save. */
  profileVersion: numberOr(0),
});
export type AccountProfile = z.output<typeof accountProfile>;

/**
 * `gender` is read from the answer but is no part of what is sent.
 */
export async function updateAccountProfile(profile: Omit<AccountProfile, 'gender'>): Promise<AccountProfile> {
  const { displayName, avatarUrl, defaultSubject, profileVersion } = profile;
  const fallbackMessage = '个人信息暂时无法保存';
  const { data } = await accountRequest('/api/me/profile', fallbackMessage, {
    method: 'PATCH',
    body: { displayName, avatarUrl, defaultSubject, expectedVersion: profileVersion },
  });
  const saved = readAnswer(accountProfile, data, fallbackMessage);
  // An answer without a version reads as 0, which `||` passes over: after sending 4, the result
  // has 4 again.
  return { ...saved, profileVersion: saved.profileVersion || profileVersion };
}
