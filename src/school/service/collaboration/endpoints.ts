import type { FastifyRequest } from 'fastify';
import * as z from 'zod/mini';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inClass, ofClass } from '#service/endpoint-options.ts';
import { ifMatchVersion } from '#service/if-match.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import {
  collaborationReason,
  INVITATION_TOKEN_HEADER,
  memberChange,
  newCollaborationInvitation,
  ownerTransfer,
} from '../../contract/collaboration.ts';
import {
  acceptInvitation,
  createInvitation,
  declineInvitation,
  invitationLink,
  receivedInvitation,
  revokeInvitation,
} from './class-invitations.ts';
import { collaborationContext } from './context.ts';
import { changeMember, handOnClass, removeMember } from './staff.ts';

const COLLABORATION = '/api/teacher-collaboration';

export function collaborationEndpoints(api: Api) {
  memberEndpoints(api);
  invitationEndpoints(api);
}

function memberEndpoints(api: Api) {
  const oneClass = `${COLLABORATION}/classes/:classId`;
  api.get(`${oneClass}/context`, inClass('SPACE_VIEW'), ({ db, ctx, params }) =>
    collaborationContext(db, ctx, params.classId),
  );
  api.post(
    `${oneClass}/owner`,
    { ...inClass('SPACE_VIEW'), body: ownerTransfer },
    async ({ db, ctx, params, body, request }) => {
      const target = { ...params, staffId: body.targetMemberId };
      await handOnClass(db, ctx, target, ifMatchVersion(request), body.reason);
    },
  );

  const ofMember = { ...inClass('STAFF_MANAGE'), params: z.object({ classId: z.uuid(), staffId: z.uuid() }) };
  const member = `${oneClass}/members/:staffId`;
  api.patch(member, { ...ofMember, body: memberChange }, async ({ db, ctx, params, body, request }) => {
    await changeMember(db, ctx, params, ifMatchVersion(request), body);
  });
  api.post(`${member}/remove`, { ...ofMember, body: collaborationReason }, ({ db, ctx, params, body, request }) =>
    removeMember(db, ctx, params, ifMatchVersion(request), body.reason),
  );
}

function invitationEndpoints(api: Api) {
  const invitations = `${COLLABORATION}/classes/:classId/invitations`;
  // The address is read after the answer is kept: a request sent again gets it as long as it is valid.
  const withLink = {
    right: ({ db, ctx, params }: { db: Db; ctx: AccountContext; params: { classId: string } }) =>
      demand(db, ctx, 'STAFF_MANAGE', params),
    complete: ({ db }: { db: Db }, made: { id: string }) => invitationLink(db, made),
  };
  api.post(invitations, { ...ofClass, ...withLink, body: newCollaborationInvitation }, ({ db, ctx, params }) =>
    createInvitation(db, ctx, params.classId),
  );
  const ofInvitation = {
    access: 'account',
    params: z.object({ classId: z.uuid(), classInvitationId: z.uuid() }),
  } as const;
  const one = `${invitations}/:classInvitationId`;
  api.post(
    `${one}/resend`,
    { ...ofInvitation, ...withLink, body: collaborationReason },
    async ({ db, ctx, params, body }) => {
      await revokeInvitation(db, ctx, params, body.reason);
      return createInvitation(db, ctx, params.classId);
    },
  );
  api.post(
    `${one}/revoke`,
    { ...inClass('STAFF_MANAGE'), ...ofInvitation, body: collaborationReason },
    ({ db, ctx, params, body }) => revokeInvitation(db, ctx, params, body.reason),
  );

  // Whoever holds the secret of the link is the invited teacher.
  const received = { ...account, params: z.object({ classInvitationId: z.uuid() }) };
  const held = ({ classInvitationId }: { classInvitationId: string }, request: FastifyRequest) => ({
    id: classInvitationId,
    token: String(request.headers[INVITATION_TOKEN_HEADER.toLowerCase()] ?? ''),
  });
  const invitation = `${COLLABORATION}/invitations/:classInvitationId`;
  api.get(invitation, received, ({ db, ctx, params, request }) => receivedInvitation(db, ctx, held(params, request)));
  api.post(`${invitation}/accept`, { ...received, body: z.object({}) }, ({ db, ctx, params, request }) =>
    acceptInvitation(db, ctx, held(params, request)),
  );
  api.post(`${invitation}/decline`, { ...received, body: collaborationReason }, ({ db, ctx, params, request, body }) =>
    declineInvitation(db, ctx, held(params, request), body.reason),
  );
}
