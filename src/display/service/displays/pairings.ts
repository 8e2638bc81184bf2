import { and, eq, gt, isNull, sql } from 'drizzle-orm';
import type { Db } from '#service/database/db.ts';
import { conflict, fail } from '#service/fail.ts';
import { hashOf, newToken } from '#service/grants.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import type { DisplayAuthorizationApproval, DisplayAuthorizationRequest } from '../../contract/displays.ts';
import { pairedLabel } from '../../model/displays.ts';
import { displays, pairings } from '../tables.ts';
import { admitDisplay } from './displays.ts';

const LIFE_MS = 5 * 60_000;
/** So many displays wait at once only when somebody sends made-up requests. */
const MOST_WAITING = 5000;

/**
 * A display asks to be paired. It shows the request's token in a code, which students photograph: all it can do is let a
 * teacher approve. The credential stays in the display.
 */
export async function requestPairing(db: Db, deviceName: string) {
  if ((await db.$count(pairings, gt(pairings.expiresAt, sql`now()`))) >= MOST_WAITING)
    fail(429, 'TOO_MANY_REQUESTS', '等待授权的大屏太多，请稍后重试');
  const requestToken = newToken();
  const credential = newToken();
  const expiresAt = new Date(Date.now() + LIFE_MS);
  await db.insert(pairings).values({
    requestHash: hashOf(requestToken),
    credentialHash: hashOf(credential),
    deviceName,
    expiresAt,
  });
  return { requestToken, credential, expiresAt: expiresAt.toISOString() };
}

const isUnknown = () => fail(404, 'DISPLAY_REQUEST_EXPIRED', '二维码已失效，请让大屏重新生成。');

async function findRequest(db: Db, requestToken: string) {
  const [found] = await db
    .select({
      id: pairings.id,
      deviceName: pairings.deviceName,
      expiresAt: pairings.expiresAt,
      credentialHash: pairings.credentialHash,
      display: { classId: displays.classId, createdBy: displays.createdBy, expiresAt: displays.expiresAt },
    })
    .from(pairings)
    .leftJoin(displays, eq(displays.id, pairings.displayId))
    .where(eq(pairings.requestHash, hashOf(requestToken)));
  return found ?? isUnknown();
}

const APPROVED_VERSION = 2;

export async function readPairing(db: Db, requestToken: string): Promise<DisplayAuthorizationRequest> {
  const { deviceName, display, ...request } = await findRequest(db, requestToken);
  const expiresAt = (display ?? request).expiresAt.toISOString();
  if (display) return { status: 'APPROVED', deviceName, expiresAt, version: APPROVED_VERSION };
  const status = request.expiresAt > new Date() ? 'PENDING' : 'EXPIRED';
  return { status, deviceName, expiresAt, version: 1 };
}

/** Sent again after a lost answer, it is answered as before. */
export async function approvePairing(
  db: Db,
  ctx: AccountContext,
  requestToken: string,
  classId: string,
): Promise<DisplayAuthorizationApproval> {
  // The second of two waits here, and then reads what the first has done.
  await db
    .select({ id: pairings.id })
    .from(pairings)
    .where(eq(pairings.requestHash, hashOf(requestToken)))
    .for('update');
  const request = await findRequest(db, requestToken);
  await demand(db, ctx, 'DISPLAY_MANAGE', { classId });
  const { display, deviceName, credentialHash } = request;
  if (display) {
    if (display.classId !== classId || display.createdBy !== ctx.user.id) conflict('这台大屏已经授权，不需要再次确认');
    return { version: APPROVED_VERSION, expiresAt: display.expiresAt.toISOString() };
  }
  if (request.expiresAt <= new Date()) conflict('二维码已失效，请让大屏重新生成。');
  const label = pairedLabel(deviceName);
  const admitted = await admitDisplay(db, ctx, {
    classId,
    label,
    sessionKind: 'DISPLAY_DEVICE',
    secretHash: credentialHash,
  });
  await db.update(pairings).set({ displayId: admitted.id }).where(eq(pairings.id, request.id));
  return { version: APPROVED_VERSION, expiresAt: admitted.expiresAt };
}

/** Once approved it waits no more, also when its display has been revoked since. */
export async function isWaiting(db: Db, credential: string): Promise<boolean> {
  const isOwn = eq(pairings.credentialHash, hashOf(credential));
  return (await db.$count(pairings, and(isOwn, isNull(pairings.displayId), gt(pairings.expiresAt, sql`now()`)))) > 0;
}
