import * as z from 'zod/mini';
import { GUARDIAN_SCOPES, type GuardianVisibleScope, newGuardianInvite } from '#roster/contract/guardians.ts';
import { versionAndReason } from '#roster/contract.ts';

/** All parents of a class are invited at once; each then says whose parent they are, and the teacher confirms it. */

const { visibleScopes, expiresInHours } = newGuardianInvite.shape;
const { expectedVersion, reason } = versionAndReason.shape;

export const newGuardianCampaign = z.object({
  /** The class. */
  groupId: z.uuid(),
  expiresInHours,
  visibleScopes,
});

/** A claim is approved for one student of the class. */
export const guardianReview = z.discriminatedUnion('decision', [
  z.object({ expectedVersion, decision: z.literal('APPROVE'), studentId: z.uuid(), reason }),
  z.object({ expectedVersion, decision: z.literal('REJECT'), reason }),
]);

export const guardianPolicies = {
  'guardian.invite.defaultExpiresInHours': expiresInHours,
  'guardian.visibleScopes': visibleScopes,
};
export type GuardianPolicies = { [Key in keyof typeof guardianPolicies]: z.infer<(typeof guardianPolicies)[Key]> };
export type GuardianPolicyKey = keyof GuardianPolicies;

/** How campaigns begin unless the teacher chooses otherwise. */
export const GUARDIAN_DEFAULTS: GuardianPolicies = {
  'guardian.invite.defaultExpiresInHours': 72,
  'guardian.visibleScopes': [...GUARDIAN_SCOPES],
};

export type NewGuardianCampaign = z.infer<typeof newGuardianCampaign>;
export type GuardianReview = z.infer<typeof guardianReview>;

export interface GuardianCampaign {
  id: string;
  version: number;
  /** ACTIVE, EXPIRED, REVOKED or CLOSED. */
  status: string;
  createdAt: string;
  expiresAt: string;
  visibleScopes: GuardianVisibleScope[];
  /** The last characters of its link: several that are open are told apart by them. Older ones have none. */
  linkEnding: string;
}

/** The ways in, all to the same campaign: told once, when it is made. */
export interface CampaignSecrets {
  token: string;
  passcode: string;
  classCode: string;
}

export interface GuardianClaim {
  id: string;
  version: number;
  guardianUserId: number;
  relation: string;
  /** The child's name as the parent typed it. */
  studentNameHint: string;
  createdAt: string;
  /** PENDING, APPROVED, REJECTED or CANCELLED. */
  status: string;
}

export interface GuardianCoverageEntry {
  studentId: string;
  activeGuardianCount: number;
}
