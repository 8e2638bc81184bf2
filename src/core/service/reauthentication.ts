/*
 * Keeps the state of a repeated proof of identity as a grant that holds the method, the user and
 * whether the proof succeeded. A challenge is started, then verified or refused, and at last taken
 * by the action it confirms. Whatever a page presents is looked up through readChallenge, whereas
 * verifying and refusing go by id and rely on their callers for the check.
 */
import { eq, sql } from 'drizzle-orm';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { findGrant, issueGrant, takeGrant } from '#service/grants.ts';
import { grants } from '#service/tables.ts';

const KIND = 'REAUTHENTICATION';
/**
 * Counted from the start: verifying changes only the data, so the proof and the action it confirms
 * share these ten minutes.
 */
const LIFE_SECONDS = 10 * 60;

type Method = 'PASSWORD' | 'SMS' | 'WECHAT';

/** What a page holds while its user proves once more who they are. */
export const Challenge = z.object({ challengeId: z.uuid(), verificationToken: z.string().max(100) });
export type Challenge = z.output<typeof Challenge>;

export async function startChallenge(db: Db, userId: number, method: Method): Promise<Challenge> {
  const grant = { kind: KIND, target: method, userId, data: { verified: false } };
  const { id, token } = await issueGrant(db, { ...grant, lifeSeconds: LIFE_SECONDS });
  return { challengeId: id, verificationToken: token };
}

const expired = () => fail(410, 'CHALLENGE_EXPIRED', '验证已过期，请重新验证');

/**
 * The token finds the grant; its id and owner must match too. An unknown token, a wrong id and
 * another user's challenge all end in the same 410.
 */
async function readChallenge(db: Db, userId: number, { challengeId, verificationToken }: Challenge) {
  const grant = await findGrant(db, KIND, verificationToken);
  return grant?.id === challengeId && grant.userId === userId ? grant : expired();
}

/**
 * The method is kept as the grant's target, so an SMS code cannot complete a challenge that was
 * started for WECHAT.
 */
export async function demandChallenge(db: Db, userId: number, method: Method, challenge: Challenge) {
  if ((await readChallenge(db, userId, challenge)).target !== method) expired();
}

export async function isVerified(db: Db, userId: number, challenge: Challenge) {
  const { data } = await readChallenge(db, userId, challenge);
  const { verified, refusal } = data as { verified: boolean; refusal?: string };
  return refusal ? fail(409, 'CHALLENGE_REFUSED', refusal) : verified;
}

/**
 * Replaces the data as a whole, so a refusal written earlier is gone as well.
 */
export async function verifyChallenge(db: Db, challengeId: string) {
  await db.update(grants).set({ data: sql`'{"verified": true}'::jsonb` }).where(eq(grants.id, challengeId));
}

/** The page that waits for the answer is told why there will be none. */
export async function refuseChallenge(db: Db, challengeId: string, refusal: string) {
  await db
    .update(grants)
    .set({ data: { verified: false, refusal } })
    .where(eq(grants.id, challengeId));
}

/** Uses a verified challenge up, in the transaction of the action that it confirms. */
export async function takeChallenge(db: Db, userId: number, challenge: Challenge, methods?: Method[]) {
  const grant = await readChallenge(db, userId, challenge);
  const { verified } = grant.data as { verified: boolean };
  if (!verified || (methods && !methods.includes(grant.target as Method))) {
    fail(403, 'CHALLENGE_NOT_VERIFIED', '请先完成身份验证');
  }
  // The read above does not reserve the grant. Of two actions that both saw it verified, the one
  // that finds it already taken fails here.
  if (!(await takeGrant(db, KIND, challenge.verificationToken))) expired();
}
