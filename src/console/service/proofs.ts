import { z } from 'zod';
import { Challenge, takeChallenge } from '#core/service/reauthentication.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { fail } from '#service/fail.ts';
import { issueGrant, takeGrant } from '#service/grants.ts';
import { logError } from '#service/log.ts';
import type { SessionContext } from '#service/request-context.ts';
import { PLATFORM_ACTIONS, type PlatformActionId } from '../contract/access.ts';

const KIND = 'CONSOLE_PROOF';
const LIFE_SECONDS = 5 * 60;

export const ProofToken = z.string().max(100);

export const ProofBinding = Challenge.extend({
  action: z.enum(Object.keys(PLATFORM_ACTIONS) as PlatformActionId[]),
  target: z.string().max(100),
});

const subjectOf = (action: PlatformActionId, target: string) => `${action} ${target}`;

/** Makes of a verified challenge a proof for one action on one target, in this sign-in. */
export async function bindProof(db: Db, ctx: SessionContext, binding: z.output<typeof ProofBinding>) {
  const { action, target, ...challenge } = binding;
  await takeChallenge(db, ctx.user.id, challenge, ['SMS', 'WECHAT']);
  return issueProof(db, ctx, action, target);
}

export async function issueProof(
  db: Db,
  { user, sessionId }: SessionContext,
  action: PlatformActionId,
  target: string,
) {
  const grant = { kind: KIND, target: subjectOf(action, target), userId: user.id, data: { sessionId } };
  const { token } = await issueGrant(db, { ...grant, lifeSeconds: LIFE_SECONDS });
  return { proofToken: token };
}

async function takeProof(db: Db, { user, sessionId }: SessionContext, subject: string, token: string) {
  const grant = await takeGrant(db, KIND, token);
  const isOwn = grant?.userId === user.id && (grant.data as { sessionId: string }).sessionId === sessionId;
  if (!isOwn || grant.target !== subject) fail(410, 'PROOF_EXPIRED', '操作验证已失效，请重新验证');
}

interface Deed {
  action: PlatformActionId;
  proofToken: string;
  /** What the action is done to. Where a stored row says it, a function reads it there: the request could name anything. */
  target: string | ((db: Db) => Promise<string>);
  /** Why, in the operator's words. */
  reason?: string;
}

/**
 * Runs a write that its operator has confirmed, in one transaction with the use of her proof, and notes how it ended.
 * For endpoints with `transaction: false`: a refusal is noted after all else has been undone.
 */
export async function confirmed<Result>(
  { db, ctx }: { db: Db; ctx: SessionContext },
  { action, proofToken, target: given, reason }: Deed,
  write: (db: Db) => Result | Promise<Result>,
): Promise<Result> {
  let target = typeof given === 'string' ? given : '';
  const note = (on: Db, result: 'success' | 'failure') =>
    audit(on, ctx, { action, target, reason, details: { result } });
  try {
    return await transaction(db, async (tx) => {
      if (typeof given !== 'string') target = await given(tx);
      await takeProof(tx, ctx, subjectOf(action, target), proofToken);
      const result = await write(tx);
      await note(tx, 'success');
      return result;
    });
  } catch (error) {
    await note(db, 'failure').catch((lost) => logError(lost));
    throw error;
  }
}
