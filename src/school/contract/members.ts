/*
 * Names the two roles that a member can be given, once for both type and runtime check, and shapes
 * the member list, where roleCodes is plain text and may hold others.
 */
import * as z from 'zod/mini';

const MEMBER_ROLES = ['organization_admin', 'organization_teacher'] as const;
export type MemberRole = (typeof MEMBER_ROLES)[number];

export interface OrganizationMember {
  userId: string;
  fullName: string;
  roleCodes: string[];
  status: string;
  joinedAt?: string | null;
}

export interface OrganizationMembers {
  members: OrganizationMember[];
  activeTeacherCount: number;
}

export const memberRoleChange = z.object({ roleCode: z.enum(MEMBER_ROLES) });
