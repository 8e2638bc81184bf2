import { eq, sql } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import { findGrant, issueGrant } from '#service/grants.ts';
import type { AccountContext, SessionContext } from '#service/request-context.ts';
import { grants } from '#service/tables.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';
import { GRADE_ACCESS_QR_ENABLED } from '../contract/grade-access.ts';

const GRANT = 'GRADE_ACCESS';
const GRANT_SECONDS = 300;

interface GrantState {
  /** The session that asked: the confirmation comes from another device. */
  sessionId: string;
  isConfirmed: boolean;
}

/** The token travels to a phone, where the same person confirms. */
export async function askForAccess(db: Db, ctx: AccountContext) {
  const data: GrantState = { sessionId: ctx.sessionId, isConfirmed: false };
  const grant = { kind: GRANT, target: ctx.account.id, userId: ctx.user.id, data, lifeSeconds: GRANT_SECONDS };
  const { token } = await issueGrant(db, grant);
  return { token };
}

async function ownGrant(db: Db, ctx: SessionContext, token: string) {
  const grant = await findGrant(db, GRANT, token);
  if (grant?.userId !== ctx.user.id || (ctx.confinedTo && ctx.confinedTo !== grant.target)) return undefined;
  return { ...grant, data: grant.data as GrantState };
}

export async function accessStatus(db: Db, ctx: SessionContext, token: string) {
  const grant = await ownGrant(db, ctx, token);
  if (!grant) return { status: 'EXPIRED' };
  return { status: grant.data.isConfirmed ? 'CONFIRMED' : 'WAITING' };
}

export async function confirmAccess(db: Db, ctx: SessionContext, token: string, request: FastifyRequest) {
  const grant = await ownGrant(db, ctx, token);
  if (!grant) return fail(410, 'GRANT_EXPIRED', '授权已过期，请重新生成二维码');
  // Whoever tries the workbench on its own machine has one browser for both.
  if (grant.data.sessionId === ctx.sessionId && !seemsOnThisMachine(request)) {
    return fail(409, 'SAME_DEVICE', '还没有收到手机上的确认，请先用手机扫码确认');
  }
  await db
    .update(grants)
    .set({ data: { ...grant.data, isConfirmed: true } })
    .where(eq(grants.id, grant.id));
  await audit(db, ctx, { action: 'GRADE_ACCESS_CONFIRMED', target: grant.target });
  return { status: 'CONFIRMED' };
}

/** Where grades wait for a second device, each request with a confirmed token keeps it for another five minutes. */
export async function demandAccess(db: Db, ctx: AccountContext, { headers }: Pick<FastifyRequest, 'headers'>) {
  if (!GRADE_ACCESS_QR_ENABLED) return;
  const grant = await ownGrant(db, ctx, String(headers['x-kelvo-grade-access'] ?? ''));
  if (!grant?.data.isConfirmed || grant.data.sessionId !== ctx.sessionId || grant.target !== ctx.account.id) {
    return fail(403, 'GRADE_ACCESS_REQUIRED', '成绩访问授权未确认或已过期，请重新扫码');
  }
  await db
    .update(grants)
    .set({ expiresAt: sql`now() + make_interval(secs => ${GRANT_SECONDS})` })
    .where(eq(grants.id, grant.id));
}
