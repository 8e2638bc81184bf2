/*
 * Reads the rewards, redemptions and reward schemes of a class, and sends the writes that change
 * them. Each write ends with the optional parts of `Repeatable`, handed on unchanged to
 * `dailyWorkWrite`. Cancelling a redemption and applying a scheme also need the version that the
 * caller last read.
 */
import { dailyWorkWrite, ofClass, readDailyWork } from '#core/request/daily-work.ts';
import type { ContextScope } from '#core/request/transport.ts';
import {
  classRewards,
  type NewClassReward,
  type RewardSchemeDraft,
  redemptions,
  rewardSchemes,
} from '../contract/class-shop.ts';

export const listClassRewards = (classId: string, signal?: AbortSignal) =>
  readDailyWork(classRewards, ofClass(classId, 'rewards'), { signal });

/** The newest hundred. */
export const listRedemptions = (classId: string, signal?: AbortSignal) =>
  readDailyWork(redemptions, ofClass(classId, 'redemptions?limit=100'), { signal });

export const listRewardSchemes = (classId: string, signal?: AbortSignal) =>
  readDailyWork(rewardSchemes, ofClass(classId, 'reward-schemes'), { signal });

/** For a write that is sent until it is answered: its key, where the teacher worked when she pressed, and how to end it. */
export type Repeatable = [idempotencyKey?: string, scope?: ContextScope, signal?: AbortSignal];

/**
 * The rest parameter is spread in the order in which `dailyWorkWrite` takes key, scope and signal,
 * so the order in `Repeatable` must not change. Left out, it adds no arguments.
 */
export async function createClassReward(reward: NewClassReward, ...repeatable: Repeatable): Promise<void> {
  await dailyWorkWrite('POST', 'class-rewards', reward, ...repeatable);
}

export async function redeemReward(
  classId: string,
  studentId: string,
  rewardId: string,
  ...repeatable: Repeatable
): Promise<void> {
  // When a redemption is sent again for the same press, it must carry the same key; with another
  // key it would look like a second purchase.
  await dailyWorkWrite('POST', 'redemptions', { classId, studentId, rewardId }, ...repeatable);
}

export async function cancelRedemption(
  redemptionId: string,
  expectedVersion: number,
  reason: string,
  ...repeatable: Repeatable
): Promise<void> {
  // The id is encoded because it is a single step of the path: a slash in it would otherwise lead
  // to another address.
  const path = `redemptions/${encodeURIComponent(redemptionId)}/cancel`;
  await dailyWorkWrite('POST', path, { expectedVersion, reason }, ...repeatable);
}

export async function saveRewardScheme(scheme: RewardSchemeDraft, ...repeatable: Repeatable): Promise<void> {
  await dailyWorkWrite('POST', 'reward-schemes', scheme, ...repeatable);
}

/** Adds the scheme's rewards to the shop of the class. */
export async function applyRewardScheme(
  classId: string,
  schemeId: string,
  expectedVersion: number,
  reason: string,
  ...repeatable: Repeatable
): Promise<void> {
  const path = `reward-schemes/${encodeURIComponent(schemeId)}/apply`;
  // The scheme is named in the path, the class that receives its rewards in the body;
  // `expectedVersion` goes with the scheme.
  await dailyWorkWrite('POST', path, { classId, expectedVersion, reason }, ...repeatable);
}
