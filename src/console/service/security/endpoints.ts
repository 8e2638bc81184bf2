/*
 * Registers the endpoints for entering the console, its security policy, its sessions and its
 * audit log. Changes that need a proof describe themselves as a deed, with action, target and
 * proof token, and pass it to `confirmed` together with the work to be done. The entry endpoints
 * ask for a signed-in person, the others for the right to manage security.
 */
import { z } from 'zod';
import { openConsoleSession, setConsoleCookie } from '#core/service/console-sessions.ts';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { SESSION_HOURS } from '../../contract/management.ts';
import { bindProof, confirmed, ProofBinding, ProofToken } from '../proofs.ts';
import { permitted } from '../rights.ts';
import { accessOf, demandOperatorRole, readAccess } from './access.ts';
import { listAuditEvents } from './audit-events.ts';
import { changePolicy, readPolicy } from './policy.ts';
import { listSessions, revokeSession } from './sessions.ts';

const PLATFORM = '/api/kelvo/v1/platform';
const signedIn = { access: 'person', evenIfDiskIsFull: true } as const;
const forSecurity = permitted('canManageSecurity');
/**
 * The writes run on the `db` that `confirmed` hands to their callback, so the endpoint opens no
 * transaction of its own.
 */
const confirmedWrite = { ...forSecurity, transaction: false } as const;
const Confirmation = z.object({ proofToken: ProofToken });

export function securityEndpoints(api: Api) {
  // These three lead into the console, and so work before it is open.
  api.get(`${PLATFORM}/access`, { access: 'person' }, ({ db, ctx, request }) => readAccess(db, ctx, request));

  api.post(`${PLATFORM}/reauth/bind`, { ...signedIn, body: ProofBinding }, async ({ db, ctx, body }) => {
    // Access `person` says nothing about a role, so it has to be demanded here by hand.
    await demandOperatorRole(db, ctx);
    return bindProof(db, ctx, body);
  });

  api.post(`${PLATFORM}/security/grant`, { ...signedIn, body: Confirmation, transaction: false }, async (call) => {
    const { ctx, body, request, reply } = call;
    const role = await demandOperatorRole(call.db, ctx);
    const deed = { action: 'platform.security.grant', target: 'current', ...body } as const;
    // The session's length comes from the policy as it stands when the session is opened.
    const session = await confirmed(call, deed, async (db) =>
      openConsoleSession(db, ctx, (await readPolicy(db)).sessionHours),
    );
    // The cookie is set only after `confirmed` has succeeded; a refused proof leaves the browser
    // without one.
    setConsoleCookie(request, reply, session.token, session.expiresAt);
    return accessOf(ctx, role, session.expiresAt);
  });

  api.get(`${PLATFORM}/security`, forSecurity, ({ db }) => readPolicy(db));

  const Policy = Confirmation.extend({ sessionHours: z.literal([...SESSION_HOURS]) });
  api.patch(`${PLATFORM}/security`, { ...confirmedWrite, body: Policy }, (call) => {
    // The token is split off so that `changePolicy` receives nothing but the settings.
    const { proofToken, ...policy } = call.body;
    const deed = { action: 'platform.security.update', target: 'policy', proofToken } as const;
    return confirmed(call, deed, (db) => changePolicy(db, policy));
  });

  const page = { ...forSecurity, query: limitAndOffset(100, 25) };
  api.get(`${PLATFORM}/security/sessions`, page, ({ db, ctx, query }) => listSessions(db, ctx, query));
  api.get(`${PLATFORM}/security/audit`, page, ({ db, query }) => listAuditEvents(db, query));

  const ofSession = { ...confirmedWrite, params: z.object({ grantId: z.uuid() }), body: Confirmation };
  api.delete(`${PLATFORM}/security/sessions/:grantId`, ofSession, (call) => {
    const { grantId } = call.params;
    // The session's id is the deed's target, which ties the confirmation to this session; the body
    // adds just the proof token.
    const deed = { action: 'platform.security.revoke', target: grantId, ...call.body } as const;
    return confirmed(call, deed, (db) => revokeSession(db, grantId));
  });
}
