import type { FastifyRequest } from 'fastify';
import type { Db } from './database/db.ts';
import { fail } from './fail.ts';
import { findGrant, type Grant, issueGrant } from './grants.ts';
import type { AccountContext, SessionContext } from './request-context.ts';
import { seemsOnThisMachine } from './this-machine.ts';

/** How long what was asked for can be confirmed and used. */
export const CONFIRMATION_SECONDS = 300;

interface Asked {
  /** The session that asked. */
  sessionId: string;
  /** The account in which it asked, where that is not the target. */
  accountId?: string;
}

/** Asks the user to confirm something on a second device. The token travels there as a QR code. */
export function askSecondDevice(db: Db, ctx: AccountContext, { data, ...grant }: Grant & { data?: object }) {
  const asked: Asked = { sessionId: ctx.sessionId, ...data };
  return issueGrant(db, { ...grant, userId: ctx.user.id, data: asked, lifeSeconds: CONFIRMATION_SECONDS });
}

/** What the same person has asked for with this token, if it still runs. */
export async function findAsked<Data>(db: Db, ctx: SessionContext, kind: string, token: string) {
  const grant = await findGrant(db, kind, token);
  if (grant?.userId !== ctx.user.id) return undefined;
  const data = grant.data as Asked & Data;
  const isWithinReach = !ctx.confinedTo || ctx.confinedTo === (data.accountId ?? grant.target);
  return isWithinReach ? { ...grant, data } : undefined;
}

export const demandAsked = async <Data>(db: Db, ctx: SessionContext, kind: string, token: string) =>
  (await findAsked<Data>(db, ctx, kind, token)) ?? fail(410, 'GRANT_EXPIRED', '授权已过期，请重新生成二维码');

/**
 * The confirmation has to come from another device: at an unlocked classroom computer one press would open everything.
 * Only on the service's own machine, where people try the workbench, one browser may do both.
 */
export function demandSecondDevice({ data }: { data: Asked }, ctx: SessionContext, request: FastifyRequest) {
  if (data.sessionId !== ctx.sessionId || seemsOnThisMachine(request)) return;
  fail(409, 'SAME_DEVICE', '还没有收到手机上的确认，请先用手机扫码确认');
}
