/*
 * Registers the routes for listing a school's members, changing a member's role and removing her.
 * Each handler first compares the school in the path with that of the signed-in account, then
 * passes the work on to members.ts. The two that change something also call demandSchool before
 * they touch the database.
 */
import * as z from 'zod/mini';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demandSchool } from '#service/rights.ts';
import { memberRoleChange } from '../../contract/members.ts';
import { changeRole, listMembers, removeMember } from './members.ts';

const MEMBERS = '/api/kelvo/v2/org/organizations/:organizationId/members';
const ofSchool = { access: 'account', params: z.object({ organizationId: z.uuid() }) } as const;
const ofMember = {
  access: 'account',
  params: z.object({ organizationId: z.uuid(), organizationMemberId: z.uuid() }),
} as const;

/** The school in whose account the page works is the only one that it may ask about. */
function demandOwnSchool({ account }: AccountContext, organizationId: string) {
  // An account without an organization gives undefined here, which equals no id, so it is refused
  // too.
  if (account.organization?.id !== organizationId) fail(403, 'FORBIDDEN', '你不在这所学校，或已离开');
}

export function memberEndpoints(api: Api) {
  api.get(MEMBERS, ofSchool, ({ db, ctx, params: { organizationId } }) => {
    // The query below filters by the id from the path alone, so this check is what keeps other
    // schools' lists closed.
    demandOwnSchool(ctx, organizationId);
    return listMembers(db, organizationId);
  });
  api.patch(
    `${MEMBERS}/:organizationMemberId/role`,
    { ...ofMember, body: memberRoleChange },
    ({ db, ctx, params: { organizationId, organizationMemberId }, body }) => {
      demandOwnSchool(ctx, organizationId);
      // Reading the list doesn't ask for this right, changing a role does.
      demandSchool(ctx);
      return changeRole(db, ctx, organizationId, organizationMemberId, body.roleCode);
    },
  );
  api.delete(
    `${MEMBERS}/:organizationMemberId`,
    ofMember,
    ({ db, ctx, params: { organizationId, organizationMemberId } }) => {
      demandOwnSchool(ctx, organizationId);
      demandSchool(ctx);
      return removeMember(db, ctx, organizationId, organizationMemberId);
    },
  );
}
