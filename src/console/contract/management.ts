import type { ConsoleRole } from './access.ts';

/** Somebody who may enter the console, or, without a role, who could be let in. */
export interface ConsoleMember {
  userId: number;
  displayName: string;
  email: string;
  accountLabel: string;
  avatarUrl: string;
  role?: ConsoleRole;
  /** The only administrator stays. */
  protected: boolean;
  status: string;
}

export interface ConsoleMemberList {
  members: ConsoleMember[];
  total: number;
}

export const SESSION_HOURS = [4, 8, 24] as const;
export type SessionHours = (typeof SESSION_HOURS)[number];

export interface ConsoleSecurityPolicy {
  sessionHours: SessionHours;
}

export interface AdminSessionGrant {
  id: string;
  userId: number;
  displayName: string;
  createdAt: string;
  expiresAt: string;
  /** The one under which the operator works now. */
  current: boolean;
}

export interface AdminSessionGrantList {
  sessions: AdminSessionGrant[];
  total: number;
}

export interface ConsoleAuditEvent {
  id: number;
  actorUserId: number;
  actorName: string;
  action: string;
  target: string;
  createdAt: string;
  /** `reason`: why, in the operator's words. */
  metadata: { result?: 'success' | 'failure'; reason?: string };
}

export interface ConsoleAuditEventList {
  events: ConsoleAuditEvent[];
  total: number;
}
