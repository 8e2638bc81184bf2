/*
 * Registers the HTTP routes for guardian campaigns, claims and coverage, and hands each request to
 * the function that does the work. Routes below a class state the right they need in their
 * options, while opening a campaign learns its class from the body and demands the right in the
 * handler. Revoking and reviewing know only an id, which they pass on together with ctx.
 */
import * as z from 'zod/mini';
import { versionAndReason } from '#roster/contract.ts';
import type { Api } from '#service/endpoint.ts';
import { account, inClass } from '#service/endpoint-options.ts';
import { demand } from '#service/rights.ts';
import { GUARDIAN_DEFAULTS, guardianReview, newGuardianCampaign } from '../../contract/guardian-campaigns.ts';
import { listCampaigns, openCampaign, revokeCampaign } from './campaigns.ts';
import { listClaims, reviewClaim } from './claims.ts';
import { guardianCoverage } from './coverage.ts';
import { CLAIM_STATES } from './tables.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';

export function guardianCampaignEndpoints(api: Api) {
  // Each default gets a route of its own that ends in its key, so a new entry there is served
  // without a change here.
  for (const [key, value] of Object.entries(GUARDIAN_DEFAULTS))
    api.get(`${DAILY_WORK}/policies/${key}`, account, () => ({ value }));

  const oneClass = `${DAILY_WORK}/classes/:classId`;
  const forManagers = inClass('GUARDIAN_MANAGE');
  const closedToo = z.object({ includeClosed: z.optional(z.string()) });
  // Only the exact text 'true' adds closed campaigns; '1', 'TRUE' or a missing parameter leaves
  // them out.
  api.get(`${oneClass}/guardian-campaigns`, { ...forManagers, query: closedToo }, ({ db, params, query }) =>
    listCampaigns(db, params.classId, query.includeClosed === 'true'),
  );
  const ofStatus = z.object({ status: z.optional(z.enum(CLAIM_STATES)) });
  api.get(`${oneClass}/guardian-claims`, { ...forManagers, query: ofStatus }, ({ db, params, query }) =>
    listClaims(db, params.classId, query.status),
  );
  api.get(`${oneClass}/guardian-coverage`, forManagers, ({ db, params }) => guardianCoverage(db, params.classId));

  const campaigns = `${DAILY_WORK}/guardian-campaigns`;
  api.post(campaigns, { ...account, body: newGuardianCampaign, showsSecret: true }, async ({ db, ctx, body }) => {
    // This has to be awaited before the campaign is opened: when it rejects, the handler ends and
    // nothing is created.
    await demand(db, ctx, 'GUARDIAN_MANAGE', { classId: body.groupId });
    return openCampaign(db, ctx, body);
  });
  api.post(
    `${campaigns}/:campaignId/revoke`,
    { ...account, params: z.object({ campaignId: z.uuid() }), body: versionAndReason },
    ({ db, ctx, params, body }) => revokeCampaign(db, ctx, params.campaignId, body),
  );
  api.post(
    `${DAILY_WORK}/guardian-claims/:claimId/review`,
    { ...account, params: z.object({ claimId: z.uuid() }), body: guardianReview },
    ({ db, ctx, params, body }) => reviewClaim(db, ctx, params.claimId, body),
  );
}
