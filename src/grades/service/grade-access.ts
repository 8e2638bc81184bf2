import { eq, sql } from 'drizzle-orm';
import type { FastifyRequest } from 'fastify';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail } from '#service/fail.ts';
import type { AccountContext, SessionContext } from '#service/request-context.ts';
import {
  askSecondDevice,
  CONFIRMATION_SECONDS,
  demandAsked,
  demandSecondDevice,
  findAsked,
} from '#service/second-device.ts';
import { grants } from '#service/tables.ts';
import { GRADE_ACCESS_QR_ENABLED } from '../contract/grade-access.ts';

const GRANT = 'GRADE_ACCESS';

interface Confirmable {
  isConfirmed: boolean;
}

export async function askForAccess(db: Db, ctx: AccountContext) {
  const grant = { kind: GRANT, target: ctx.account.id, data: { isConfirmed: false } };
  const { token } = await askSecondDevice(db, ctx, grant);
  return { token };
}

export async function accessStatus(db: Db, ctx: SessionContext, token: string) {
  const grant = await findAsked<Confirmable>(db, ctx, GRANT, token);
  if (!grant) return { status: 'EXPIRED' };
  return { status: grant.data.isConfirmed ? 'CONFIRMED' : 'WAITING' };
}

export async function confirmAccess(db: Db, ctx: SessionContext, token: string, request: FastifyRequest) {
  const grant = await demandAsked<Confirmable>(db, ctx, GRANT, token);
  demandSecondDevice(grant, ctx, request);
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
  const grant = await findAsked<Confirmable>(db, ctx, GRANT, String(headers['x-kelvo-grade-access'] ?? ''));
  if (!grant?.data.isConfirmed || grant.data.sessionId !== ctx.sessionId || grant.target !== ctx.account.id) {
    return fail(403, 'GRADE_ACCESS_REQUIRED', '成绩访问授权未确认或已过期，请重新扫码');
  }
  await db
    .update(grants)
    .set({ expiresAt: sql`now() + make_interval(secs => ${CONFIRMATION_SECONDS})` })
    .where(eq(grants.id, grant.id));
}
