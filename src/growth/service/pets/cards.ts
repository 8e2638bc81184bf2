import { and, eq, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { petCards, petRequests } from '../tables.ts';

/** With a card that was bought, a student changes the pet once: the name or the species. */
export async function issueCard(
  db: Db,
  card: Pick<typeof petCards.$inferInsert, 'classId' | 'studentId' | 'redemptionId' | 'kind'>,
) {
  await db.insert(petCards).values(card);
}

/** Whoever uses or withdraws a card holds it first. */
export async function holdCard(db: Db, card: ReturnType<typeof eq>) {
  const [held] = await db.select().from(petCards).where(card).for('update');
  return held;
}

/** Ends the card of a cancelled redemption, if it sold one, with the request that waits for a review. */
export async function withdrawCard(db: Db, redemptionId: string) {
  const card = await holdCard(db, eq(petCards.redemptionId, redemptionId));
  if (!card) return;
  if (card.status === 'USED') fail(400, 'INVALID_INPUT', '宠物卡已经使用，不能取消兑换');
  const ended = { status: 'VOID' } as const;
  await db
    .update(petCards)
    .set({ ...ended, version: sql`${petCards.version} + 1` })
    .where(eq(petCards.id, card.id));
  await db
    .update(petRequests)
    .set({ ...ended, version: sql`${petRequests.version} + 1`, updatedAt: new Date() })
    .where(and(eq(petRequests.cardId, card.id), eq(petRequests.status, 'PENDING')));
}
