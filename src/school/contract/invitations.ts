import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

export type InvitationStatus = 'PENDING' | 'ACCEPTED' | 'REVOKED' | 'EXPIRED';

/** Somebody invited to teach at a school. */
export interface TeacherInvitation {
  id: string;
  organizationName: string;
  email: string;
  roleCode: string;
  status: InvitationStatus;
  expiresAt: string;
  createdAt: string;
  /** false: the mail server has not taken the last mail, or nobody knows. */
  emailSent?: boolean;
}

/** A school that the user may invite teachers to, and what she is to it. */
export interface InvitationContext {
  organizationName?: string;
  relationship?: string;
}

export const LONGEST_INVITATION_DAYS = 90;

export const newTeacherInvitation = z.object({
  email: trimmedText(254, 0),
  expiresInDays: z.int().check(z.minimum(1), z.maximum(LONGEST_INVITATION_DAYS)),
});
