/*
 * Runs the invitation programme: a newcomer claims an inviter's code, the referral becomes bound,
 * and the inviter collects the reward days. A referral row carries this progress in timestamps,
 * and the code here fills boundAt and collectedAt only while they are null. Writes carry their
 * conditions inside the statement, so repeated or simultaneous calls do not reward twice.
 * inviteProfile shows a user both sides, the people they invited and their own claim.
 */
import { and, desc, eq, isNotNull, isNull, sql } from 'drizzle-orm';
import { integer, pgTable, uuid } from 'drizzle-orm/pg-core';
import { instant } from '#service/columns.ts';
import type { Db } from '#service/database/db.ts';
import { drawCode } from './registration.ts';
import { loginIdentities, users } from './tables.ts';

const REWARD_DAYS = 7;
/**
 * 3 × 86,400,000 ms, that is 72 hours from the moment of registering and not three calendar days.
 */
const CLAIM_MS = 3 * 86_400_000;

/**
 * A null timestamp means that the step has not happened. The days are written into the row at the
 * claim, so a change of REWARD_DAYS leaves existing referrals as they were.
 */
export const referrals = pgTable('referrals', {
  id: uuid('id').primaryKey().defaultRandom(),
  refereeUserId: integer('referee_user_id').notNull(),
  inviterUserId: integer('inviter_user_id').notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
  boundAt: instant('bound_at'),
  firstPaidAt: instant('first_paid_at'),
  rewardDays: integer('reward_days').notNull(),
  collectedAt: instant('collected_at'),
});

/**
 * Gives the user a code when it is first needed. The null condition keeps a code once given: if
 * two first calls meet, the later one updates nothing and the select reads the winner's. For an
 * unknown user the result is an empty code and the year 1970, so the claim window counts as
 * closed.
 */
async function inviteCodeOf(db: Db, userId: number) {
  await db
    .update(users)
    .set({ inviteCode: drawCode() })
    .where(and(eq(users.id, userId), isNull(users.inviteCode)));
  const [user] = await db
    .select({ code: users.inviteCode, createdAt: users.createdAt })
    .from(users)
    .where(eq(users.id, userId));
  return { code: user?.code ?? '', registeredAt: user?.createdAt ?? new Date(0) };
}

const ownClaim = (db: Db, userId: number) =>
  db
    .select()
    .from(referrals)
    .where(eq(referrals.refereeUserId, userId))
    .then(([row]) => row);

const claimEnds = (registeredAt: Date) => new Date(registeredAt.getTime() + CLAIM_MS);

export async function inviteProfile(db: Db, userId: number) {
  const { code, registeredAt } = await inviteCodeOf(db, userId);
  const claim = await ownClaim(db, userId);
  const invited = await db
    .select({ referral: referrals, displayName: users.displayName })
    .from(referrals)
    .innerJoin(users, eq(users.id, referrals.refereeUserId))
    .where(eq(referrals.inviterUserId, userId))
    .orderBy(desc(referrals.createdAt), desc(referrals.id));

  // Pending invitations fall into neither list below. With one pending, one bound and one
  // collected referral of 7 days each, total is 3, bound 2, claimableDays 7 and the collected part
  // of grantedDays 7.
  const bound = invited.filter(({ referral }) => referral.boundAt);
  const collected = bound.filter(({ referral }) => referral.collectedAt);
  const ready = bound.filter(({ referral }) => !referral.collectedAt);
  const days = (list: typeof invited) => list.reduce((sum, { referral }) => sum + referral.rewardDays, 0);
  // The inviter is granted days on collecting, the invited user on being bound, so both kinds of
  // moment count towards lastGrantedAt.
  const grants = [...collected.map(({ referral }) => referral.collectedAt), claim?.boundAt].filter((at) => at != null);
  const ends = claimEnds(registeredAt);
  // An existing claim outweighs the clock: it gives ALREADY_CLAIMED even within the three days. At
  // the exact end of the window the answer is already EXPIRED.
  const reason = claim ? 'ALREADY_CLAIMED' : ends.getTime() > Date.now() ? 'AVAILABLE' : 'EXPIRED';

  return {
    code,
    referrals: {
      total: invited.length,
      bound: bound.length,
      paid: invited.filter(({ referral }) => referral.firstPaidAt).length,
      items: invited.slice(0, 200).map(({ referral, displayName }) => ({
        id: referral.id,
        status: referral.firstPaidAt ? 'PAID' : referral.boundAt ? 'BOUND' : 'PENDING',
        createdAt: referral.createdAt,
        boundAt: referral.boundAt,
        firstPaidAt: referral.firstPaidAt,
        referee: { displayName },
        reward: {
          days: referral.rewardDays,
          status: referral.collectedAt ? 'GRANTED' : referral.boundAt ? 'AVAILABLE' : 'PENDING',
        },
      })),
    },
    rewards: {
      grantedDays: days(collected) + (claim?.boundAt ? claim.rewardDays : 0),
      claimableDays: days(ready),
      claimableReferrals: ready.length,
      lastGrantedAt: grants.sort((a, b) => b.getTime() - a.getTime())[0] ?? null,
    },
    claim: { eligible: reason === 'AVAILABLE', expiresAt: ends, reason },
  };
}

/** Binds the user to the owner of `code`, once and within three days of registering. Repeating it changes nothing. */
export async function claimInviteCode(db: Db, userId: number, code: string) {
  // The input is trimmed and put in capitals because codes are drawn in capitals. The code of a
  // user who is not ACTIVE counts as not found.
  const [inviter] = await db
    .select({ id: users.id })
    .from(users)
    .where(and(eq(users.inviteCode, code.trim().toUpperCase()), eq(users.status, 'ACTIVE')));
  if (!inviter) return { claimed: false, status: 'NOT_FOUND' };
  if (inviter.id === userId) return { claimed: false, status: 'SELF' };
  const [user] = await db.select({ createdAt: users.createdAt }).from(users).where(eq(users.id, userId));
  const open = user && claimEnds(user.createdAt).getTime() > Date.now();
  // The time limit guards only the insert, so whoever claimed in time and repeats it on day five
  // still gets claimed: true.
  if (open) {
    await db
      .insert(referrals)
      .values({ refereeUserId: userId, inviterUserId: inviter.id, rewardDays: REWARD_DAYS })
      .onConflictDoNothing();
  }
  // Read back because the insert may have done nothing; the row that stands decides, and it may
  // name another inviter.
  const claim = await ownClaim(db, userId);
  if (!claim) return { claimed: false, status: 'EXPIRED' };
  return claim.inviterUserId === inviter.id ? { claimed: true } : { claimed: false, status: 'ALREADY_CLAIMED' };
}

/** An invitation counts once the invited teacher has a phone, WeChat or e-mail address to sign in with. */
export async function markInviteBound(db: Db, userId: number) {
  // Not awaited: it becomes a subquery of the UPDATE, so the check for an identity and the marking
  // are one statement.
  const identity = db.select({ one: sql`1` }).from(loginIdentities).where(eq(loginIdentities.userId, userId));
  await db
    .update(referrals)
    .set({ boundAt: new Date() })
    .where(and(eq(referrals.refereeUserId, userId), isNull(referrals.boundAt), sql`exists ${identity}`));
  // Read from the row and not from the update, so a repeated call also answers true while the
  // first binding time stays.
  return { bound: Boolean((await ownClaim(db, userId))?.boundAt) };
}

/**
 * One UPDATE marks everything that is ready and returns just the rows it changed, and the sum is
 * made from those. Two bound referrals of 7 days give days 14 and referrals 2; a second call finds
 * collectedAt set and gives zeros.
 */
export async function collectInviteRewards(db: Db, userId: number) {
  const collected = await db
    .update(referrals)
    .set({ collectedAt: new Date() })
    .where(and(eq(referrals.inviterUserId, userId), isNotNull(referrals.boundAt), isNull(referrals.collectedAt)))
    .returning({ days: referrals.rewardDays });
  const days = collected.reduce((sum, referral) => sum + referral.days, 0);
  return { claimed: collected.length > 0, days, referrals: collected.length };
}
