import type { FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import type { Api, Call } from '#service/endpoint.ts';
import { fail, Refusal } from '#service/fail.ts';
import { issueGrant, newToken, takeGrant } from '#service/grants.ts';
import { bindIdentity, demandOwnOrFirstSignIn, identitiesOf } from './identities.ts';
import { localWechatPage, localWechat as wechat } from './local-wechat.ts';
import { startChallenge, verifyChallenge } from './reauthentication.ts';
import { registerTeacher, userOfIdentity } from './registration.ts';
import { demandFreshSession, openSession } from './sessions.ts';

const AUTH = '/api/kelvo/v1/auth';
const KIND = 'WECHAT';
const LIFE_SECONDS = 10 * 60;
const STATE_COOKIE = 'kelan_wechat';
const DONE = '/wechat-done.html';

/** What a signed-in user scans for. It travels as a grant: WeChat only carries its token along. */
type Purpose = { for: 'LINK' } | { for: 'REAUTH'; challengeId: string };

async function authorizeUrl(db: Db, request: FastifyRequest, purpose: Purpose, userId: number) {
  const grant = { kind: KIND, target: purpose.for, data: purpose, userId, lifeSeconds: LIFE_SECONDS };
  return wechat.authorizeUrl(request, (await issueGrant(db, grant)).token);
}

/**
 * A scan that is to sign in leaves nothing in the database, where strangers would fill it: the browser itself keeps
 * its state and where it goes on. So a link can't sign its reader in as the person who sent it, either.
 */
function beginSignIn(request: FastifyRequest, reply: FastifyReply, returnTo: string): string {
  const state = newToken();
  // WeChat's page sends the frame back from another site, where a lax cookie would stay behind.
  const secure = request.protocol === 'https';
  const cookie = { path: AUTH, httpOnly: true, secure, sameSite: secure ? 'none' : 'lax' } as const;
  reply.setCookie(STATE_COOKIE, `${state} ${returnTo}`, { ...cookie, maxAge: LIFE_SECONDS });
  return state;
}

/** Where the browser goes on after the sign-in that it began with this state. */
function returnPathOf({ cookies }: FastifyRequest, state: string): string | undefined {
  const [begun, path] = (cookies[STATE_COOKIE] ?? '').split(' ');
  return begun === state ? safeReturnPath(path) : undefined;
}

/** Only addresses of the workbench: a link from elsewhere must not send a fresh session away. */
export function safeReturnPath(path: string | undefined) {
  const home = '/workbench/';
  if (!path || !/^\/workbench(?=[/?#]|$)/.test(path)) return home;
  const { pathname, search, hash } = new URL(path, 'http://workbench');
  return /^\/workbench(\/|$)/.test(pathname) ? pathname + search + hash : home;
}

const Start = z.object({ return_to: z.string().max(2000).optional() });
const Return = z.object({ state: z.string().max(100), code: z.string().max(200).optional() });

export function wechatEndpoints(api: Api) {
  localWechatPage(api);

  api.get(`${AUTH}/wechat/start`, { access: 'public', query: Start }, ({ query, request, reply }) => {
    const state = beginSignIn(request, reply, safeReturnPath(query.return_to));
    return reply.redirect(wechat.authorizeUrl(request, state));
  });

  api.post(`${AUTH}/wechat/link/start`, { access: 'session', raw: true }, async ({ db, ctx, request }) => {
    await demandOwnOrFirstSignIn(db, ctx);
    await demandFreshSession(db, ctx);
    return { ok: true, authorizeUrl: await authorizeUrl(db, request, { for: 'LINK' }, ctx.user.id) };
  });

  api.post(`${AUTH}/account-security/reauth/wechat/start`, { access: 'person' }, async ({ db, ctx, request }) => {
    if (!(await identitiesOf(db, ctx.user.id)).has('WECHAT_WEB')) {
      fail(409, 'WECHAT_MISSING', '当前账号没有绑定微信，请换一种验证方式');
    }
    const challenge = await startChallenge(db, ctx.user.id, 'WECHAT');
    const purpose: Purpose = { for: 'REAUTH', challengeId: challenge.challengeId };
    return { ...challenge, authorizeUrl: await authorizeUrl(db, request, purpose, ctx.user.id) };
  });

  api.get(`${AUTH}/wechat/return`, { access: 'public', query: Return }, async (call) =>
    call.reply.redirect(await finish(call)),
  );
}

type ReturnCall = Call<'public', undefined, typeof Return>;
type Person = Awaited<ReturnType<typeof wechat.userOfCode>>;

/** Does what the scan was for and says where the browser goes on. */
async function finish(call: ReturnCall): Promise<string> {
  const { query, request } = call;
  const returnTo = returnPathOf(request, query.state);
  const person = query.code ? await wechat.userOfCode(request, query.code) : null;
  return returnTo === undefined ? finishForUser(call, person) : finishSignIn(call, person, returnTo);
}

async function finishSignIn({ db, request, reply }: ReturnCall, person: Person | null, returnTo: string) {
  reply.clearCookie(STATE_COOKIE, { path: AUTH });
  if (!person) return returnTo;
  await transaction(db, async (tx) => {
    const identity = { kind: 'WECHAT_WEB', subject: person.subject };
    const known = await userOfIdentity(tx, identity);
    const newcomer = { identity, method: 'WECHAT' as const, displayName: person.nickname };
    const userId = known ?? (await registerTeacher(tx, newcomer)).userId;
    await openSession(tx, { userId, request, reply });
  });
  return returnTo;
}

async function finishForUser({ db, ctx, query }: ReturnCall, person: Person | null): Promise<string> {
  const failed = (reason: string) => `${DONE}?wechat_link=failed&reason=${reason}`;
  try {
    return await transaction(db, async (tx) => {
      const grant = await takeGrant(tx, KIND, query.state);
      if (!grant) return `${DONE}?expired=1`;
      if (!person) return failed('provider_denied');
      // Whoever is signed in here must be the one who asked, or a forwarded link would bind a stranger's WeChat.
      if (ctx.user?.id !== grant.userId) return failed('reauth_required');
      const purpose = grant.data as Purpose;
      const identity = { kind: 'WECHAT_WEB', subject: person.subject };
      if (purpose.for === 'LINK') {
        await demandOwnOrFirstSignIn(tx, { user: ctx.user, confinedTo: ctx.confinedTo ?? null });
        await bindIdentity(tx, ctx.user.id, identity);
        return DONE;
      }
      if ((await userOfIdentity(tx, identity)) !== ctx.user.id) return failed('identity_conflict');
      await verifyChallenge(tx, purpose.challengeId);
      return DONE;
    });
  } catch (error) {
    if (error instanceof Refusal) return failed('identity_conflict');
    throw error;
  }
}
