/*
 * Saves sets of rewards for a user and puts them into a class later. A scheme is a copy: saving
 * stores the items with their kind, and applying makes new rewards from them, so neither follows
 * later changes of the other. Reading and applying are both limited to the user's own schemes in
 * the current account.
 */
import { randomUUID } from 'node:crypto';
import { and, asc, eq } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { versionConflict } from '#service/versioned-update.ts';
import type { RewardSchemeBody } from '../../contract/class-shop.ts';
import { classRewards, rewardSchemes } from '../tables.ts';
import { listRewards } from './rewards.ts';

const isOwn = ({ account, user }: AccountContext) =>
  and(eq(rewardSchemes.accountId, account.id), eq(rewardSchemes.userId, user.id));

/** What the user saved in any class of the account, the first saved first. */
export async function listSchemes(db: Db, ctx: AccountContext) {
  const rows = await db
    .select()
    .from(rewardSchemes)
    .where(isOwn(ctx))
    .orderBy(asc(rewardSchemes.createdAt), rewardSchemes.id);
  // The kind stays inside; it is taken out of each item before the list is returned.
  return rows.map(({ id, name, version, items }) => ({
    id,
    name,
    scope: 'PERSONAL',
    version,
    items: items.map(({ kind: _, ...item }) => item),
  }));
}

/** An item remembers that it is a pet card when the class sells such a card under its name. */
export async function saveScheme(db: Db, ctx: AccountContext, { classId, name, items, reason }: RewardSchemeBody) {
  const rewards = await listRewards(db, classId);
  const kindOf = (item: RewardSchemeBody['items'][number]) => {
    // Name, description and cost must all be equal; the stock does not count.
    const place = rewards.findIndex(
      (reward) =>
        reward.name === item.name && reward.description === item.description && reward.beanCost === item.beanCost,
    );
    // A matched reward is taken out, so with two equal rewards, GENERIC and PET_RENAME, the first
    // item gets one kind and the second the other. The test for -1 is needed, as splice(-1, 1)
    // would remove the last reward.
    return (place < 0 ? undefined : rewards.splice(place, 1)[0]?.kind) ?? 'GENERIC'; // two of one name may differ
  };
  const target = await insertRow(db, rewardSchemes, {
    accountId: ctx.account.id,
    userId: ctx.user.id,
    name,
    items: items.map((item, position) => ({ ...item, id: randomUUID(), position, kind: kindOf(item) })),
  });
  await audit(db, ctx, { action: 'REWARD_SCHEME_SAVED', target, reason });
}

/** Adds the scheme's rewards to what the class sells already. */
export async function applyScheme(
  db: Db,
  ctx: AccountContext,
  schemeId: string,
  { classId, expectedVersion, reason }: { classId: string; expectedVersion: number; reason: string },
) {
  // Somebody else's scheme is not found, just like one that does not exist.
  const [scheme] = await db
    .select()
    .from(rewardSchemes)
    .where(and(eq(rewardSchemes.id, schemeId), isOwn(ctx)));
  if (!scheme) return notFound('奖品方案');
  // The user must have seen the current version, or other rewards than expected would be added.
  if (scheme.version !== expectedVersion) versionConflict();
  const rewards = scheme.items.map(({ name, description, beanCost, defaultStock: stock, kind }) => ({
    ...{ classId, name, description, beanCost, stock, kind },
  }));
  await db.insert(classRewards).values(rewards);
  // The target is the scheme, so the class that received the rewards is recorded in the details.
  await audit(db, ctx, { action: 'REWARD_SCHEME_APPLIED', target: schemeId, reason, details: { classId } });
}
