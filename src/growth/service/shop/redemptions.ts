/*
 * Sells rewards for beans and takes sales back. Neither way writes a bean balance here: a purchase
 * stores its cost, and cancelling turns its status. The stock is counted down and up on the reward
 * itself, and a reward that is a pet card also issues or withdraws that card. The steps belong in
 * one transaction, since a failure halfway must undo the earlier ones.
 */
import { and, desc, eq, gt, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { holdInClass } from '#roster/service/in-class.ts';
import { students } from '#roster/service/tables.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import { type GrowthAccount, readBalance } from '../ledger/balances.ts';
import { issueCard, withdrawCard } from '../pets/cards.ts';
import { classRewards, redemptions } from '../tables.ts';

/** Newest first. */
export async function listRedemptions(db: Db, classId: string, most: number) {
  const rows = await db
    .select({
      id: redemptions.id,
      studentId: redemptions.studentId,
      studentNo: students.studentNo,
      fullName: students.fullName,
      rewardId: redemptions.rewardId,
      rewardName: redemptions.rewardName,
      beanCost: redemptions.beanCost,
      status: redemptions.status,
      version: redemptions.version,
      redeemedAt: redemptions.redeemedAt,
      cancelledAt: redemptions.cancelledAt,
    })
    .from(redemptions)
    .innerJoin(students, eq(students.id, redemptions.studentId))
    .where(eq(redemptions.classId, classId))
    .orderBy(desc(redemptions.redeemedAt), redemptions.id)
    .limit(most);
  // A redemption that was not cancelled keeps its null.
  return rows.map((row) => ({
    ...row,
    redeemedAt: shanghaiTimeOf(row.redeemedAt),
    cancelledAt: row.cancelledAt && shanghaiTimeOf(row.cancelledAt),
  }));
}

export async function redeem(
  db: Db,
  ctx: AccountContext,
  { classId, studentId, rewardId }: GrowthAccount & { rewardId: string },
) {
  await holdInClass(db, { classId, studentId });
  // The class is part of the condition, so a reward of another class counts as not found.
  const isReward = and(eq(classRewards.id, rewardId), eq(classRewards.classId, classId));
  const [reward] = await db.select().from(classRewards).where(isReward);
  if (!reward) return notFound('奖品');
  const { beanBalance } = await readBalance(db, { classId, studentId });
  if (beanBalance < reward.beanCost)
    fail(409, 'INSUFFICIENT_BEANS', `星粒不足：现有 ${beanBalance}，需要 ${reward.beanCost}`);
  // Test and decrement are one statement. If two students want the last item, the first turns 1
  // into 0, and the second finds no row with stock above 0.
  const [taken] = await db
    .update(classRewards)
    .set({ stock: sql`${classRewards.stock} - 1` })
    .where(and(isReward, gt(classRewards.stock, 0)))
    .returning({ id: classRewards.id });
  if (!taken) fail(409, 'INSUFFICIENT_BEANS', `「${reward.name}」已兑完`);

  // Name and cost are copied into the redemption, so its record does not follow later changes to
  // the reward.
  const { name: rewardName, beanCost } = reward;
  const redemptionId = await insertRow(db, redemptions, {
    classId,
    studentId,
    rewardId,
    rewardName,
    beanCost,
    redeemedBy: ctx.user.id,
  });
  // Any other kind is a pet card, issued under the id of this redemption, by which withdrawCard
  // finds it again.
  if (reward.kind !== 'GENERIC') {
    await issueCard(db, { classId, studentId, redemptionId, kind: reward.kind });
  }
}

/** Gives back what was paid, and the item; the record stays. */
export async function cancelRedemption(
  db: Db,
  ctx: AccountContext,
  redemptionId: string,
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
) {
  // The row stays locked until the transaction ends. A second cancel waits, then reads CANCELLED
  // and stops, so the stock is not raised twice.
  const [redemption] = await db.select().from(redemptions).where(eq(redemptions.id, redemptionId)).for('update');
  if (!redemption) return notFound('兑换记录');
  await demand(db, ctx, 'POINTS_RECORD', redemption);
  if (redemption.status === 'CANCELLED') conflict('这次兑换已经取消');
  // Fails if the card is used, and then the redemption must stay as it is. For a reward without a
  // card it does nothing.
  await withdrawCard(db, redemptionId);
  await updateVersioned(db, redemptions, redemptionId, expectedVersion, {
    status: 'CANCELLED',
    cancelledAt: new Date(),
  });
  // Counted from the stored value, so sales made since then are kept.
  await db
    .update(classRewards)
    .set({ stock: sql`${classRewards.stock} + 1` })
    .where(eq(classRewards.id, redemption.rewardId));
  await audit(db, ctx, { action: 'REDEMPTION_CANCELLED', target: redemptionId, reason });
}
