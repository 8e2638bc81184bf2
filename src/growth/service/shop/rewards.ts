/*
 * Lists the rewards of one class in the order of `sequence`, and adds new ones. Adding writes the
 * row first, because the audit entry takes what the insert returns as its target.
 */
import { asc, eq } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import type { AccountContext } from '#service/request-context.ts';
import type { NewClassRewardBody } from '../../contract/class-shop.ts';
import { classRewards } from '../tables.ts';

/** The first made first. */
export function listRewards(db: Db, classId: string) {
  return db
    .select({
      id: classRewards.id,
      name: classRewards.name,
      description: classRewards.description,
      beanCost: classRewards.beanCost,
      stock: classRewards.stock,
      status: classRewards.status,
      kind: classRewards.kind,
      version: classRewards.version,
    })
    .from(classRewards)
    .where(eq(classRewards.classId, classId))
    .orderBy(asc(classRewards.sequence));
}

/**
 * `reason` is split off before the insert, since the rewards table has no column for it; it is
 * kept in the audit entry alone.
 */
export async function createReward(db: Db, ctx: AccountContext, { reason, ...reward }: NewClassRewardBody) {
  const target = await insertRow(db, classRewards, reward);
  await audit(db, ctx, { action: 'REWARD_CREATED', target, reason });
}
