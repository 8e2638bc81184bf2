/*
 * Holds what inviting a guardian needs: the choices offered, the schema for a new invite, and the
 * shapes of invites and links. The schema checks at run time, while the two interfaces exist for
 * the compiler alone. The scope list drives the schema, the type and the labels.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** What a guardian may see of a student, in the order in which it is offered. */
export const GUARDIAN_SCOPES = ['attendance', 'grades', 'growth'] as const;
export const INVITE_LIFETIMES = [
  { hours: 24, label: '24 小时' },
  { hours: 72, label: '3 天' },
  { hours: 168, label: '7 天' },
  { hours: 720, label: '30 天' },
];

export const LONGEST_RELATION = 30;

/**
 * At least one scope; the upper limit grows with the list.
 */
const visibleScopes = z.array(z.enum(GUARDIAN_SCOPES)).check(z.minLength(1), z.maxLength(GUARDIAN_SCOPES.length));

/**
 * Any whole number of hours from 1 to 720 passes, not just the lifetimes offered. A longer one in
 * `INVITE_LIFETIMES` needs this maximum raised too.
 */
export const newGuardianInvite = z.object({
  studentId: z.uuid(),
  relation: trimmedText(LONGEST_RELATION),
  visibleScopes,
  expiresInHours: z.int().check(z.minimum(1), z.maximum(720)),
});

export type GuardianVisibleScope = (typeof GUARDIAN_SCOPES)[number];
/**
 * The `Record` type makes a scope without a label a compile error.
 */
export const GUARDIAN_SCOPE_LABELS: Record<GuardianVisibleScope, string> = {
  attendance: '考勤摘要',
  grades: '已发布成绩',
  growth: '成长摘要',
};

export type NewGuardianInvite = z.infer<typeof newGuardianInvite>;

export interface GuardianInvite {
  id: string;
  organizationId: string | null;
  studentId: string;
  relation: string;
  visibleScopes: GuardianVisibleScope[];
  invitedByUserId: number;
  status: 'PENDING' | 'ACCEPTED' | 'REVOKED' | 'EXPIRED';
  expiresAt: string;
  acceptedAt: string | null;
  acceptedByUserId: number | null;
  acceptedLinkId: string | null;
  revokedAt: string | null;
  revokedByUserId: number | null;
  version: number;
  createdAt: string;
  updatedAt: string;
  /** In the answer to issuing it, and never again. */
  inviteCode?: string;
}

export interface GuardianLink {
  id: string;
  studentId: string;
  relation: string;
  visibleScopes: GuardianVisibleScope[];
  guardianUserId: number;
  /** ACTIVE while the link holds. */
  status: string;
  version: number;
  createdAt: string;
}
