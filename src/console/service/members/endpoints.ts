import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { CONSOLE_ROLES, type PlatformActionId } from '../../contract/access.ts';
import { confirmed, ProofToken } from '../proofs.ts';
import { permitted } from '../rights.ts';
import { addMember, changeRole, listCandidates, listMembers, removeMember } from './members.ts';

const MEMBERS = '/api/kelvo/v1/platform/members';

const forMembers = permitted('canManageMembers');
const write = { ...forMembers, transaction: false } as const;
const UserId = z.coerce.number().int().positive().max(2_147_483_647);
const Removal = z.object({ proofToken: ProofToken });
const Change = Removal.extend({ role: z.enum(CONSOLE_ROLES) });

export function memberEndpoints(api: Api) {
  const search = { ...forMembers, query: limitAndOffset(100, 25).extend({ query: z.string().max(200).default('') }) };
  api.get(MEMBERS, search, ({ db, query }) => listMembers(db, query));
  api.get(`${MEMBERS}/candidates`, search, ({ db, query }) => listCandidates(db, query));

  const deed = (action: PlatformActionId, userId: number, proofToken: string) => ({
    action,
    target: String(userId),
    proofToken,
  });

  api.post(MEMBERS, { ...write, body: Change.extend({ userId: UserId }) }, (call) => {
    const { proofToken, ...member } = call.body;
    return confirmed(call, deed('platform.members.add', member.userId, proofToken), (db) => addMember(db, member));
  });

  const ofMember = { ...write, params: z.object({ userId: UserId }) };
  api.patch(`${MEMBERS}/:userId`, { ...ofMember, body: Change }, (call) => {
    const { proofToken, role } = call.body;
    const { userId } = call.params;
    return confirmed(call, deed('platform.members.update', userId, proofToken), (db) =>
      changeRole(db, { userId, role }),
    );
  });
  api.delete(`${MEMBERS}/:userId`, { ...ofMember, body: Removal }, (call) => {
    const { userId } = call.params;
    return confirmed(call, deed('platform.members.remove', userId, call.body.proofToken), (db) =>
      removeMember(db, userId),
    );
  });
}
