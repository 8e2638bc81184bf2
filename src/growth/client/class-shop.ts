import { dailyWorkRequest, dailyWorkWrite, numberOr, readRows } from '#core/request/daily-work.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';
import type { ContextScope } from '#core/request/transport.ts';
import type { NewClassReward, RewardSchemeDraft } from '../contract/class-shop.ts';

/** Something that students buy with their 星粒. */
export interface ClassReward {
  id: string;
  name: string;
  description: string | null;
  beanCost: number;
  stock: number;
  status: string;
  kind: string;
  version: number;
}

export interface Redemption {
  id: string;
  studentId: string;
  studentNo: string;
  fullName: string;
  rewardId: string;
  rewardName: string;
  beanCost: number;
  /** COMPLETED or CANCELLED. */
  status: string;
  version: number;
  redeemedAt: string;
  cancelledAt: string | null;
}

interface RewardSchemeItem {
  id: string;
  name: string;
  description: string | null;
  beanCost: number;
  defaultStock: number;
  position: number;
}

/** Rewards saved together, to be put into the shop of any class. */
export interface RewardScheme {
  id: string;
  name: string;
  scope: string;
  version: number;
  items: RewardSchemeItem[];
}

const readClassList = (classId: string, path: string, signal?: AbortSignal) =>
  dailyWorkRequest(`classes/${encodeURIComponent(classId)}/${path}`, { signal });

export async function listClassRewards(classId: string, signal?: AbortSignal): Promise<ClassReward[]> {
  return readRows(await readClassList(classId, 'rewards', signal), (row) => {
    if (typeof row.id !== 'string' || typeof row.name !== 'string') return null;
    return {
      id: row.id,
      name: row.name,
      description: textOrNull(row.description),
      beanCost: numberOr(row.bean_cost, 0),
      stock: numberOr(row.stock, 0),
      status: textOrNull(row.status) ?? 'ACTIVE',
      kind: textOrNull(row.kind) ?? 'GENERIC',
      version: numberOr(row.version, 1),
    };
  });
}

/** The newest hundred. */
export async function listRedemptions(classId: string, signal?: AbortSignal): Promise<Redemption[]> {
  return readRows(await readClassList(classId, 'redemptions?limit=100', signal), (row) => {
    const { id, student_id: studentId, reward_id: rewardId } = row;
    if (typeof id !== 'string' || typeof studentId !== 'string' || typeof rewardId !== 'string') return null;
    return {
      id,
      studentId,
      studentNo: textOf(row.student_no),
      fullName: textOf(row.full_name),
      rewardId,
      rewardName: textOf(row.reward_name),
      beanCost: numberOr(row.bean_cost, 0),
      status: textOrNull(row.status) ?? 'COMPLETED',
      version: numberOr(row.version, 1),
      redeemedAt: textOf(row.redeemed_at),
      cancelledAt: textOrNull(row.cancelled_at),
    };
  });
}

export async function listRewardSchemes(classId: string, signal?: AbortSignal): Promise<RewardScheme[]> {
  return readRows(await readClassList(classId, 'reward-schemes', signal), (row) => {
    if (typeof row.id !== 'string' || typeof row.name !== 'string' || !Array.isArray(row.items)) return null;
    return {
      id: row.id,
      name: row.name,
      scope: textOrNull(row.scope) ?? 'PERSONAL',
      version: numberOr(row.version, 1),
      items: readRows(row.items, readSchemeItem),
    };
  });
}

function readSchemeItem(item: Record<string, unknown>): RewardSchemeItem | null {
  if (typeof item.id !== 'string' || typeof item.name !== 'string') return null;
  return {
    id: item.id,
    name: item.name,
    description: textOrNull(item.description),
    beanCost: numberOr(item.beanCost, 0),
    defaultStock: numberOr(item.defaultStock, 0),
    position: numberOr(item.position, 0),
  };
}

/** For a write that is sent until it is answered: its key, where the teacher worked when she pressed, and how to end it. */
export type Repeatable = [idempotencyKey?: string, scope?: ContextScope, signal?: AbortSignal];

export async function createClassReward(reward: NewClassReward, ...repeatable: Repeatable): Promise<void> {
  await dailyWorkWrite('POST', 'class-rewards', reward, ...repeatable);
}

export async function redeemReward(
  classId: string,
  studentId: string,
  rewardId: string,
  ...repeatable: Repeatable
): Promise<void> {
  await dailyWorkWrite('POST', 'redemptions', { classId, studentId, rewardId }, ...repeatable);
}

export async function cancelRedemption(
  redemptionId: string,
  expectedVersion: number,
  reason: string,
  ...repeatable: Repeatable
): Promise<void> {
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
  await dailyWorkWrite('POST', path, { classId, expectedVersion, reason }, ...repeatable);
}
