import { AsyncLocalStorage } from 'node:async_hooks';
import { and, eq, gt, isNull, ne, sql } from 'drizzle-orm';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { defaultLoginSecurity, type LoginSecurity, loginSecurity } from '#core/account/login-security.ts';
import type { Db } from '#service/database/db.ts';
import { prepared } from '#service/database/prepared.ts';
import { fail } from '#service/fail.ts';
import { hashOf, newToken } from '#service/grants.ts';
import type { HeldAccount, Session, SessionContext } from '#service/request-context.ts';
import { accountsIn, type Holdings, holdings } from './accounts.ts';
import { nameBrowser } from './asker.ts';
import { deviceName } from './device-name.ts';
import { type PreferenceOwner, readPreference, writePreference } from './preferences.ts';
import { sessions, users } from './tables.ts';

export const SESSION_COOKIE = 'kelan_session';
const LIFE_MS = 30 * 86_400_000;
const MINUTE_MS = 60_000;

/** Open pages read again by themselves: only what somebody does keeps a session with automatic sign-out alive. */
const isSignOfLife = ({ method, url }: FastifyRequest) =>
  method !== 'GET' || url === '/api/me' || url === '/api/kelvo/v1/platform/access';

const LOGIN_SECURITY = 'personal.loginSecurity';

async function loginSecurityOf(db: Db, setter: PreferenceOwner): Promise<LoginSecurity> {
  return loginSecurity.safeParse(await readPreference(db, setter, LOGIN_SECURITY)).data ?? defaultLoginSecurity;
}

interface Device {
  userAgent?: string | undefined;
  ip?: string;
  browser?: string;
}

/** Makes a session and the token that its cookie carries. */
export async function createSession(
  db: Db,
  userId: number,
  { confinedTo = null, ...device }: Device & { confinedTo?: string | null },
) {
  const { rememberSession, autoLogoutMinutes } = await loginSecurityOf(db, { user: { id: userId }, confinedTo });
  const token = newToken();
  const expiresAt = new Date(Date.now() + LIFE_MS);
  await db.insert(sessions).values({
    tokenHash: hashOf(token),
    userId,
    accountId: confinedTo,
    deviceName: deviceName(device.userAgent ?? ''),
    ip: device.ip,
    browser: device.browser,
    expiresAt,
    autoLogoutMinutes,
  });
  return { token, cookieExpires: rememberSession ? expiresAt : undefined };
}

function setCookie(request: FastifyRequest, reply: FastifyReply, token: string, expires: Date | undefined) {
  reply.setCookie(SESSION_COOKIE, token, {
    path: '/',
    httpOnly: true,
    sameSite: 'lax',
    secure: request.protocol === 'https',
    expires,
  });
}

/**
 * Signs the browser in; a session that it had ends. `confinedTo` is the account of the school whose sign-on vouches for
 * her.
 */
export async function openSession(
  db: Db,
  {
    userId,
    confinedTo,
    request,
    reply,
  }: { userId: number; confinedTo?: string; request: FastifyRequest; reply: FastifyReply },
) {
  await closeSession(db, request, reply);
  const device = {
    userAgent: request.headers['user-agent'],
    ip: request.ip,
    browser: nameBrowser(request, reply),
  };
  const { token, cookieExpires } = await createSession(db, userId, { ...device, confinedTo });
  setCookie(request, reply, token, cookieExpires);
}

/**
 * For steps by which somebody who finds an open page could take over the account: they need a sign-in of the last
 * minutes.
 */
export async function demandFreshSession(db: Db, { sessionId }: Pick<SessionContext, 'sessionId'>) {
  const isFresh = and(eq(sessions.id, sessionId), gt(sessions.createdAt, sql`now() - interval '15 minutes'`));
  if ((await db.$count(sessions, isFresh)) === 0) fail(403, 'REAUTH_REQUIRED', '为保护账号安全，请重新登录后再绑定');
}

/** A session that has ended for want of activity, perhaps in a classroom, must not be revived by a longer time limit. */
const isNotIdle = sql`coalesce(${sessions.lastSeenAt} + ${sessions.autoLogoutMinutes} * interval '1 minute' > now(), true)`;

/** A user's sessions, as far as the present one reaches. */
export const isWithinReach = ({ user, confinedTo }: { user: { id: number }; confinedTo?: string | null | undefined }) =>
  and(eq(sessions.userId, user.id), confinedTo ? eq(sessions.accountId, confinedTo) : undefined);

/** Keeps the user's choice for later sign-ins and applies it to the present ones. */
export async function applyLoginSecurity(
  db: Db,
  call: { ctx: SessionContext; security: LoginSecurity; request: FastifyRequest; reply: FastifyReply },
) {
  const { ctx, security, request, reply } = call;
  await writePreference(db, ctx, LOGIN_SECURITY, security);
  const open = await db
    .update(sessions)
    .set({ autoLogoutMinutes: security.autoLogoutMinutes, cookieIsOld: sql`${sessions.id} <> ${ctx.sessionId}` })
    .where(and(isWithinReach(ctx), isNull(sessions.revokedAt), isNotIdle))
    .returning({ id: sessions.id, expiresAt: sessions.expiresAt });
  const current = open.find(({ id }) => id === ctx.sessionId);
  const token = request.cookies[SESSION_COOKIE];
  if (current && token) setCookie(request, reply, token, security.rememberSession ? current.expiresAt : undefined);
}

/** When the request names no account, a session of a school's sign-on works in the account of that school. */
const wantedAccount = sql`(case when ${sql.placeholder('accountId')}::text = '' then coalesce(${sessions.accountId}::text, '')
  else ${sql.placeholder('accountId')} end)`;

const byToken = prepared((db) =>
  db
    .select({
      id: sessions.id,
      expiresAt: sessions.expiresAt,
      revokedAt: sessions.revokedAt,
      lastSeenAt: sessions.lastSeenAt,
      autoLogoutMinutes: sessions.autoLogoutMinutes,
      cookieIsOld: sessions.cookieIsOld,
      confinedTo: sessions.accountId,
      user: { id: users.id, publicId: users.publicId, displayName: users.displayName },
      avatarUrl: users.avatarUrl,
      held: sql<Holdings | null>`case when ${sql.placeholder('withAccounts')}::boolean
        then ${holdings(wantedAccount)} end`,
    })
    .from(sessions)
    .innerJoin(users, eq(users.id, sessions.userId))
    .where(and(eq(sessions.tokenHash, sql.placeholder('tokenHash')), eq(users.status, 'ACTIVE'))),
);

type FoundSession = Awaited<ReturnType<ReturnType<typeof byToken>['execute']>>[number];

/** A request, and what goes back to it. */
export interface Exchange {
  request: FastifyRequest;
  reply: FastifyReply;
}

const ofOnePage = new AsyncLocalStorage<{ found?: Promise<FoundSession[]> }>();

/** For what the service asks itself to open a page: whose session it is, and with which accounts, is looked up once. */
export const asOnePage = <Answer>(work: () => Answer) => ofOnePage.run({}, work);

function findSession(db: Db, token: string, accountId: string | null | undefined): Promise<FoundSession[]> {
  const find = (accounts: { withAccounts: boolean; accountId: string | null }) =>
    byToken(db).execute({ tokenHash: hashOf(token), ...accounts });
  const page = ofOnePage.getStore();
  if (!page) return find({ withAccounts: accountId !== undefined, accountId: accountId ?? '' });
  page.found ??= find({ withAccounts: true, accountId: null });
  return page.found;
}

/**
 * The session of the request's cookie; `expired` when it has ended, null without a cookie. With it come the personal
 * account and the one with this id, if the user holds it, or neither when none is asked for.
 */
export async function resolveSession(
  db: Db,
  { request, reply }: Exchange,
  accountId?: string | null,
): Promise<(Session & { accounts: HeldAccount[] }) | 'expired' | null> {
  const token = request.cookies[SESSION_COOKIE];
  if (!token) return null;
  const [row] = await findSession(db, token, accountId);
  if (!row || row.revokedAt) return 'expired';
  const now = Date.now();
  const idleMs = now - row.lastSeenAt.getTime();
  if (row.expiresAt.getTime() <= now) return 'expired';
  if (row.autoLogoutMinutes && idleMs >= row.autoLogoutMinutes * MINUTE_MS) return 'expired';
  if (idleMs >= MINUTE_MS && isSignOfLife(request)) {
    await db
      .update(sessions)
      .set({ lastSeenAt: new Date(now), ip: request.ip })
      .where(eq(sessions.id, row.id));
  }
  const { id, user, avatarUrl, held, confinedTo } = row;
  // Nobody is signed out in the middle of her work. What a school has said of her still holds for a month only.
  const isHalfOver = !confinedTo && row.expiresAt.getTime() - now < LIFE_MS / 2;
  // A read may come from the service itself, which brings no cookie to the browser.
  if ((isHalfOver || row.cookieIsOld) && request.method !== 'GET') {
    const expiresAt = isHalfOver ? new Date(now + LIFE_MS) : row.expiresAt;
    await db.update(sessions).set({ expiresAt, cookieIsOld: false }).where(eq(sessions.id, id));
    const { rememberSession } = await loginSecurityOf(db, { user, confinedTo });
    setCookie(request, reply, token, rememberSession ? expiresAt : undefined);
  }
  const face = { displayName: user.displayName, avatarUrl };
  return { id, user, confinedTo, accounts: held ? accountsIn(held, face, confinedTo) : [] };
}

export async function closeSession(db: Db, request: FastifyRequest, reply: FastifyReply) {
  const token = request.cookies[SESSION_COOKIE];
  if (token) {
    await db
      .update(sessions)
      .set({ revokedAt: new Date() })
      .where(and(eq(sessions.tokenHash, hashOf(token)), isNull(sessions.revokedAt)));
  }
  reply.clearCookie(SESSION_COOKIE, { path: '/' });
}

/** A user's sessions, all but the one to keep, or those that a school's sign-on has opened. */
export async function endSessions(
  db: Db,
  userId: number,
  { keptId, confinedTo }: { keptId?: string | undefined; confinedTo?: string } = {},
) {
  await db
    .update(sessions)
    .set({ revokedAt: new Date() })
    .where(
      and(
        isWithinReach({ user: { id: userId }, confinedTo }),
        isNull(sessions.revokedAt),
        keptId ? ne(sessions.id, keptId) : undefined,
      ),
    );
}
