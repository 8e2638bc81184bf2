/*
 * Connects the invitation addresses to the functions in referrals.ts. The handlers pass on the
 * user id of the session and never one from the request, so callers act only for themselves; the
 * code to claim is the only input.
 */
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { claimInviteCode, collectInviteRewards, inviteProfile, markInviteBound } from './referrals.ts';

const INVITE = '/api/kelvo/v1/invite';

export function referralEndpoints(api: Api) {
  api.get(`${INVITE}/profile`, { access: 'person' }, ({ db, ctx }) => inviteProfile(db, ctx.user.id));
  api.post(`${INVITE}/claim`, { access: 'person', body: z.object({ code: z.string().max(64) }) }, ({ db, ctx, body }) =>
    claimInviteCode(db, ctx.user.id, body.code),
  );
  api.post(`${INVITE}/bound`, { access: 'person' }, ({ db, ctx }) => markInviteBound(db, ctx.user.id));
  api.post(`${INVITE}/rewards/claim`, { access: 'person' }, ({ db, ctx }) => collectInviteRewards(db, ctx.user.id));
}
