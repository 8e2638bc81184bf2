import type { FastifyRequest } from 'fastify';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';

export interface SignedInUser {
  id: number;
  publicId: string;
  displayName: string;
}

export interface Session {
  id: string;
  user: SignedInUser;
}

/** One role that a user holds in an account; the id is that of the row it comes from. */
export interface RoleContext {
  id: string;
  role: string;
  organizationId: string;
  scopeType: string;
  scopeId: string;
  source: string;
}

export interface HeldAccount {
  id: string;
  kind: 'PERSONAL' | 'ORGANIZATION';
  name: string;
  displayName: string;
  avatarUrl: string | null;
  timeZone: string;
  roles: RoleContext[];
  organization: { id: string; name: string } | null;
}

export interface PublicContext {
  requestId: string;
  user: SignedInUser | null;
  sessionId: string | null;
}

export interface SessionContext {
  requestId: string;
  user: SignedInUser;
  sessionId: string;
}

export interface AccountContext extends SessionContext {
  account: HeldAccount;
  /** null: every role that the user holds in the account. */
  role: RoleContext | null;
}

export interface ContextOf {
  public: PublicContext;
  session: SessionContext;
  account: AccountContext;
}
export type Access = keyof ContextOf;

export async function readContext(_db: Db, request: FastifyRequest, access: Access): Promise<ContextOf[Access]> {
  if (access === 'public') return { requestId: request.id, user: null, sessionId: null };
  return fail(401, 'UNAUTHENTICATED', '请先登录');
}
