/*
 * Handles how parents gain access to a class: policies, campaigns, their claims and the coverage
 * reached. Guest mode is looked at before any request: lists are then empty, policies are the
 * defaults, and writes fail. Otherwise class lists go through `readOfClass` and changes through
 * `write`, whose answers are cast unchecked; only policies are held against a schema.
 */
import * as z from 'zod/mini';
import { DEMO_READ_ONLY_MESSAGE, isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { DAILY_WORK } from '#core/request/daily-work.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { writeHeaders } from '#core/request/write-headers.ts';
import {
  type CampaignSecrets,
  GUARDIAN_DEFAULTS,
  type GuardianCampaign,
  type GuardianClaim,
  type GuardianCoverageEntry,
  type GuardianPolicies,
  type GuardianPolicyKey,
  guardianPolicies,
  type NewGuardianCampaign,
} from '../contract/guardian-campaigns.ts';

const request = createDataClient('家长接入服务暂时不可用');

async function write(path: string, body: object): Promise<unknown> {
  if (isGuestPreview()) {
    // Asking for a login stops nothing by itself. The throw after it keeps the write from being
    // sent and the caller from taking it as done.
    requestGuestLogin();
    throw new Error(DEMO_READ_ONLY_MESSAGE);
  }
  const headers = writeHeaders();
  return request(`${DAILY_WORK}/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
}

/** A guest's class has neither campaigns nor claims nor links. */
async function readOfClass<Row>(classId: string, path: string, signal?: AbortSignal): Promise<Row[]> {
  if (isGuestPreview()) return [];
  return (await request(`${DAILY_WORK}/classes/${encodeURIComponent(classId)}/${path}`, { signal })) as Row[];
}

/**
 * Keyed by every policy, so a new one without a message does not compile.
 */
const REFUSALS: Record<GuardianPolicyKey, string> = {
  'guardian.invite.defaultExpiresInHours': '家长邀请有效期策略格式无效',
  'guardian.visibleScopes': '家长可见范围策略格式无效',
};

/** How a campaign begins unless the teacher chooses otherwise. */
export async function fetchGuardianPolicy<Key extends GuardianPolicyKey>(key: Key): Promise<GuardianPolicies[Key]> {
  // This is the shared default itself, not a copy: a caller that wants to change the list of
  // scopes must copy it first.
  if (isGuestPreview()) return GUARDIAN_DEFAULTS[key];
  const { value } = (await request(`${DAILY_WORK}/policies/${encodeURIComponent(key)}`)) as { value: unknown };
  // The wide type argument lets one call serve every key, at the price of the cast below. A value
  // such as 72.5 hours fails here and gives the message for its key.
  const policy = z.safeParse<z.core.$ZodType>(guardianPolicies[key], value);
  if (!policy.success) throw new Error(REFUSALS[key]);
  return policy.data as GuardianPolicies[Key];
}

/**
 * `readOfClass` puts the path in as it is, query included, so whatever needs encoding must be
 * encoded by its callers.
 */
export const listGuardianCampaigns = (classId: string, includeClosed = false, signal?: AbortSignal) =>
  readOfClass<GuardianCampaign>(classId, `guardian-campaigns?includeClosed=${includeClosed}`, signal);

/** The answer holds the ways in, this once. */
export async function createGuardianCampaign(campaign: NewGuardianCampaign) {
  // The secrets are partial, so callers must allow for an answer without them.
  return (await write('guardian-campaigns', campaign)) as GuardianCampaign & Partial<CampaignSecrets>;
}

export const revokeGuardianCampaign = (campaignId: string, expectedVersion: number, reason: string) =>
  write(`guardian-campaigns/${encodeURIComponent(campaignId)}/revoke`, { expectedVersion, reason });

/** With an empty `status` those of every state. */
export const listGuardianClaims = (classId: string, status = 'PENDING', signal?: AbortSignal) =>
  readOfClass<GuardianClaim>(classId, `guardian-claims${status && `?status=${encodeURIComponent(status)}`}`, signal);

/**
 * The contract wants a student's id with APPROVE. This type allows null with either decision, so
 * the caller has to see to it.
 */
interface GuardianReviewBody {
  expectedVersion: number;
  decision: 'APPROVE' | 'REJECT';
  /** Whose parent it is; null for a refusal. */
  studentId: string | null;
  reason: string;
}

export const reviewGuardianClaim = (claimId: string, review: GuardianReviewBody) =>
  write(`guardian-claims/${encodeURIComponent(claimId)}/review`, review);

export const listGuardianCoverage = (classId: string, signal?: AbortSignal) =>
  readOfClass<GuardianCoverageEntry>(classId, 'guardian-coverage', signal);
