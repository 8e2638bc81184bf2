/*
 * Registers two groups of routes: administrators list, send, resend and revoke invitations, and
 * the invited person joins. The joining page goes from open through sign-in to accept and sends
 * the token in the body each time, and each step looks the invitation up anew, since it may have
 * been revoked or used in between.
 */
import { z } from 'zod';
import { PhoneAndCode, signInWithCode } from '#core/service/sign-in-endpoints.ts';
import type { Api } from '#service/endpoint.ts';
import { account } from '#service/endpoint-options.ts';
import { demandSchool } from '#service/rights.ts';
import { newTeacherInvitation } from '../../contract/invitations.ts';
import { inviteTeacher, listInvitations, resendInvitation, revokeInvitation } from './invitations.ts';
import { acceptInvitation, invitedUser, openInvitation } from './joining.ts';

const INVITATIONS = '/api/core/invitations';
const INVITATION = `${INVITATIONS}/:schoolInvitationId`;
const JOINING = '/api/core/school-joining';

const ofInvitation = { ...account, params: z.object({ schoolInvitationId: z.uuid() }) };

const Token = z.object({ token: z.string().min(1).max(100) });
/**
 * An empty name is allowed: invitedUser then makes one from the last four digits of the phone.
 */
const SignIn = PhoneAndCode.extend({ ...Token.shape, name: z.string().trim().max(30).default('') });

/** Invitations to teach at a school, sent by mail. */
export function schoolInvitationEndpoints(api: Api) {
  // No demandSchool here: who administers no school gets empty lists instead of an error.
  api.get(INVITATIONS, account, ({ db, ctx }) => listInvitations(db, ctx));
  api.post(INVITATIONS, { ...account, body: newTeacherInvitation }, ({ db, ctx, body }) =>
    inviteTeacher(db, ctx, demandSchool(ctx), body),
  );
  api.post(`${INVITATION}/resend`, ofInvitation, ({ db, ctx, params }) =>
    resendInvitation(db, ctx, demandSchool(ctx), params.schoolInvitationId),
  );
  api.post(`${INVITATION}/revoke`, ofInvitation, ({ db, ctx, params }) =>
    revokeInvitation(db, ctx, demandSchool(ctx), params.schoolInvitationId),
  );

  // What the page behind the link asks: see join-school.html.
  api.post(`${JOINING}/open`, { access: 'public', body: Token }, ({ db, ctx, body }) =>
    openInvitation(db, ctx, body.token),
  );
  // signInWithCode gets the whole call and hands its own database to the callback. invitedUser
  // looks for the open invitation first, so a phone number alone registers nobody.
  api.post(`${JOINING}/sign-in`, { access: 'public', body: SignIn, transaction: false }, (call) =>
    signInWithCode(call, 'SIGN_IN', (db, phone) => invitedUser(db, phone, call.body)),
  );
  api.post(`${JOINING}/accept`, { access: 'person', body: Token }, ({ db, ctx, body }) =>
    acceptInvitation(db, ctx, body.token),
  );
}
