/*
 * Works out what a signed-in person may do in the console and whether their console session is
 * open. The role is demanded first, so someone without one is refused before a session is looked
 * up.
 */
import type { FastifyRequest } from 'fastify';
import { findConsoleSession } from '#core/service/console-sessions.ts';
import { operatorRole } from '#core/service/operators.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { SessionContext } from '#service/request-context.ts';
import type { PlatformAccess } from '../../contract/access.ts';
import { rightsOf } from '../../model/rights.ts';

export const demandOperatorRole = async (db: Db, { user }: SessionContext) =>
  (await operatorRole(db, user.id)) ?? fail(403, 'NOT_AN_OPERATOR', '该账号没有后台权限');

export async function readAccess(db: Db, ctx: SessionContext, request: FastifyRequest): Promise<PlatformAccess> {
  const role = await demandOperatorRole(db, ctx);
  const session = await findConsoleSession(db, request, ctx);
  return accessOf(ctx, role, session?.expiresAt);
}

/**
 * A missing expiry means no open session, giving false and null. The date itself isn't compared
 * with the clock here.
 */
export const accessOf = (
  { user }: SessionContext,
  role: Parameters<typeof rightsOf>[0],
  expiresAt: Date | undefined,
): PlatformAccess => ({
  userId: user.id,
  ...rightsOf(role),
  adminSessionActive: expiresAt !== undefined,
  adminSessionExpiresAt: expiresAt?.toISOString() ?? null,
});
