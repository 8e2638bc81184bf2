/*
 * Talks to the invitation service: reads a teacher's invitation profile, claims a code or rewards,
 * and marks an invitation as bound. Requests go through one of two data clients, which differ in
 * how failures are reported, and answers that are used are checked against a schema before they
 * are returned. The profile is read leniently, the claims strictly.
 */
import * as z from 'zod/mini';
import { createDataClient } from '#core/request/data-client.ts';
import { AccountContextChangedError, PreviewWriteBlockedError } from '#core/request/errors.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { reportApiError } from '#core/request/report-api-error.ts';

/**
 * A missing date and a null one both come out as null, so callers have one case to handle; a value
 * of another type still fails the object around it.
 */
const date = z._default(z.nullable(z.string()), null);

/**
 * Used on one list entry at a time: an unknown status or a missing name costs that entry, not the
 * list.
 */
const referral = z.object({
  id: z.string(),
  status: z.enum(['PENDING', 'BOUND', 'PAID']),
  createdAt: z.string(),
  boundAt: date,
  firstPaidAt: date,
  referee: z.object({ displayName: z.string() }),
  reward: z.object({ days: z.number(), status: z.enum(['PENDING', 'AVAILABLE', 'GRANTED']) }),
});

/** A part that does not fit is left out; only `code` and the three counts must be there. */
const inviteProfile = z.object({
  code: z.string(),
  referrals: z.object({
    total: z.number(),
    bound: z.number(),
    paid: z.number(),
    items: z.catch(
      z.optional(
        z.pipe(
          z.array(z.unknown()),
          z.transform((items) => items.flatMap((item) => referral.safeParse(item).data ?? [])),
        ),
      ),
      undefined,
    ),
  }),
  rewards: z.catch(
    z.optional(
      z.object({
        grantedDays: z.number(),
        claimableDays: z.number(),
        claimableReferrals: z.number(),
        lastGrantedAt: date,
      }),
    ),
    undefined,
  ),
  claim: z.catch(
    z.optional(
      z.object({
        eligible: z.boolean(),
        expiresAt: date,
        reason: z.enum(['AVAILABLE', 'EXPIRED', 'ALREADY_CLAIMED']),
      }),
    ),
    undefined,
  ),
});

/**
 * Taken from the schema, so `items`, `rewards` and `claim` may be undefined and callers must allow
 * for it.
 */
export type InviteProfile = z.infer<typeof inviteProfile>;
export type InviteReferral = z.infer<typeof referral>;

const codeClaim = z.object({
  claimed: z.boolean(),
  /** When refused: NOT_FOUND, SELF, TAKEN, EXPIRED or ALREADY_CLAIMED. */
  status: z.optional(z.string()),
});
const rewardsClaim = z.object({ claimed: z.boolean(), days: z.number(), referrals: z.number() });

const REFUSAL = '邀请信息响应无效';
const BASE = '/api/kelvo/v1/invite';
const invite = createDataClient('邀请服务暂时不可用');

/** For the claim that is sent by itself after sign-in: nobody needs to hear that it came too early or too late. */
const inviteInBackground = createDataClient('邀请服务暂时不可用', (error) => {
  // These two errors go unshown; others, such as a 404 from the service, are still reported.
  const isOwnRefusal = error instanceof AccountContextChangedError || error instanceof PreviewWriteBlockedError;
  if (!isOwnRefusal) reportApiError(error);
});

/**
 * For a value already at hand: null when `code` or a count is missing, where `getInviteProfile`
 * leaves a misfit to `readAnswer` with the text in `REFUSAL`.
 */
export function parseInviteProfile(value: unknown): InviteProfile | null {
  return inviteProfile.safeParse(value).data ?? null;
}

export async function getInviteProfile(signal?: AbortSignal): Promise<InviteProfile> {
  return readAnswer(inviteProfile, await invite(`${BASE}/profile`, { signal }), REFUSAL);
}

interface SendOptions {
  inBackground?: boolean;
}

/**
 * `claimed: false` is an ordinary answer, not an error, so callers must look at it. `inBackground`
 * changes only which client sends, and so what is shown on failure.
 */
export async function claimInviteCode(code: string, { inBackground = false }: SendOptions = {}) {
  const send = inBackground ? inviteInBackground : invite;
  const data = await send(`${BASE}/claim`, { method: 'POST', body: JSON.stringify({ code }) });
  return readAnswer(codeClaim, data, REFUSAL);
}

/**
 * The answer's content is not read; that the request succeeded is enough.
 */
export async function markInviteBound({ inBackground = false }: SendOptions = {}): Promise<void> {
  await (inBackground ? inviteInBackground : invite)(`${BASE}/bound`, { method: 'POST' });
}

export async function claimInviteRewards() {
  return readAnswer(rewardsClaim, await invite(`${BASE}/rewards/claim`, { method: 'POST' }), REFUSAL);
}
