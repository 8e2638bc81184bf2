import type { FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import type { Api, Call } from '#service/endpoint.ts';
import { signInRate } from '#service/endpoint-options.ts';
import { fail, Refusal } from '#service/fail.ts';
import { findGrant, issueGrant, newToken, takeGrant } from '#service/grants.ts';
import { htmlPage } from '#service/html-page.ts';
import type { WechatPerson } from '#service/platforms/wechat.ts';
import { bindIdentity, demandOwnOrFirstSignIn, identitiesOf } from './identities.ts';
import { localWechatPage } from './local-wechat.ts';
import { refuseChallenge, startChallenge, verifyChallenge } from './reauthentication.ts';
import { registerTeacher, userOfIdentity } from './registration.ts';
import { demandFreshSession, openSession } from './sessions.ts';
import { demandWechat, WECHAT_RETURN } from './wechat.ts';

const AUTH = '/api/kelvo/v1/auth';
const KIND = 'WECHAT';
const LIFE_SECONDS = 10 * 60;
const STATE_COOKIE = 'kelan_wechat';
const DONE = '/wechat-done.html';
const SCAN_AGAIN = `${DONE}?expired=1`;
/** The frame of the sign-in dialog ends here: seeing it, the page around it opens anew. */
const SIGNED_IN = '/workbench/signed-in.html';

/** What a signed-in user scans for. It travels as a grant: WeChat only carries its token along. */
type Purpose = { for: 'LINK' } | { for: 'REAUTH'; challengeId: string };

async function authorizeUrl(db: Db, request: FastifyRequest, purpose: Purpose, userId: number) {
  const wechat = demandWechat(request);
  const grant = { kind: KIND, target: purpose.for, data: purpose, userId, lifeSeconds: LIFE_SECONDS };
  return wechat.authorizeUrl(request, (await issueGrant(db, grant)).token, false);
}

/**
 * A scan that is to sign in leaves nothing in the database, where strangers would fill it: the browser itself keeps
 * its state and where it goes on. So a link can't sign its reader in as the person who sent it, either. Tabs that show
 * a code at the same time share the state, or only the last of them could be scanned.
 */
function beginSignIn(request: FastifyRequest, reply: FastifyReply, returnTo: string): string {
  const state = request.cookies[STATE_COOKIE]?.split(' ')[0] || newToken();
  const secure = request.protocol === 'https';
  const cookie = { path: AUTH, httpOnly: true, secure, sameSite: 'lax', maxAge: LIFE_SECONDS } as const;
  reply.setCookie(STATE_COOKIE, `${state} ${returnTo}`, cookie);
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

const Start = z.object({ return_to: z.string().max(2000).optional(), embed: z.string().max(10).optional() });
const Return = z.object({ state: z.string().min(1).max(100), code: z.string().max(200).optional() });

export function wechatEndpoints(api: Api) {
  localWechatPage(api);

  api.get(`${AUTH}/wechat/start`, { access: 'public', query: Start }, ({ query, request, reply }) => {
    const wechat = demandWechat(request);
    const isInFrame = query.embed === '1';
    const state = beginSignIn(request, reply, isInFrame ? SIGNED_IN : safeReturnPath(query.return_to));
    return reply.redirect(wechat.authorizeUrl(request, state, isInFrame));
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

  // A script of WeChat's page leads the frame here. For the browser that comes from another site, as would a redirect
  // behind it: it brings no lax cookie and keeps none. So a page of ours takes the next step.
  api.get(WECHAT_RETURN, { access: 'public', raw: true, query: Return }, ({ query, reply }) => {
    reply.type('text/html').header('refresh', `0; url=${AUTH}/wechat/finish?${new URLSearchParams(query)}`);
    return htmlPage('微信确认', '<p>正在确认…</p>');
  });

  api.get(`${AUTH}/wechat/finish`, { access: 'public', query: Return, rateLimit: signInRate }, async (call) =>
    call.reply.redirect(await finish(call)),
  );
}

type FinishCall = Call<'public', undefined, typeof Return>;

/** Does what the scan was for and says where the browser goes on. */
async function finish(call: FinishCall): Promise<string> {
  const { db, query, request } = call;
  const returnTo = returnPathOf(request, query.state);
  if (returnTo === undefined && !(await findGrant(db, KIND, query.state))) return SCAN_AGAIN;
  const person = query.code ? await demandWechat(request).userOfCode(request, query.code) : null;
  return returnTo === undefined ? finishForUser(call, person) : finishSignIn(call, person, returnTo);
}

async function finishSignIn({ db, request, reply }: FinishCall, person: WechatPerson | null, returnTo: string) {
  if (!person) return SCAN_AGAIN;
  reply.clearCookie(STATE_COOKIE, { path: AUTH });
  await transaction(db, async (tx) => {
    const identity = { kind: 'WECHAT_WEB', subject: person.subject };
    const known = await userOfIdentity(tx, identity);
    const newcomer = { identity, method: 'WECHAT' as const, displayName: person.nickname || '微信用户' };
    const userId = known ?? (await registerTeacher(tx, newcomer)).userId;
    await openSession(tx, { userId, request, reply });
  });
  return returnTo;
}

/** Why a scan didn't prove who she is. A page that asked for a binding has words of its own for these. */
const NOT_PROVED = {
  provider_denied: '已取消微信授权，请重新验证',
  unavailable: '微信没有确认，请重新验证',
  reauth_required: '扫码窗口中登录的不是当前账号，请重新验证',
  identity_conflict: '这不是当前账号绑定的微信，请换用绑定的微信重新验证',
};

async function finishForUser({ db, ctx, query }: FinishCall, person: WechatPerson | null): Promise<string> {
  const failed = (reason: keyof typeof NOT_PROVED) => `${DONE}?wechat_link=failed&reason=${reason}`;
  try {
    return await transaction(db, async (tx) => {
      const grant = await takeGrant(tx, KIND, query.state);
      if (!grant) return SCAN_AGAIN;
      const purpose = grant.data as Purpose;
      const refuse = async (reason: keyof typeof NOT_PROVED) => {
        if (purpose.for === 'REAUTH') await refuseChallenge(tx, purpose.challengeId, NOT_PROVED[reason]);
        return failed(reason);
      };
      if (!person) return refuse(query.code ? 'unavailable' : 'provider_denied');
      // Whoever is signed in here must be the one who asked, or a forwarded link would bind a stranger's WeChat.
      if (ctx.user?.id !== grant.userId) return refuse('reauth_required');
      const identity = { kind: 'WECHAT_WEB', subject: person.subject };
      if (purpose.for === 'LINK') {
        await demandOwnOrFirstSignIn(tx, { user: ctx.user, confinedTo: ctx.confinedTo ?? null });
        await bindIdentity(tx, ctx.user.id, identity);
        return DONE;
      }
      if ((await userOfIdentity(tx, identity)) !== ctx.user.id) return refuse('identity_conflict');
      await verifyChallenge(tx, purpose.challengeId);
      return DONE;
    });
  } catch (error) {
    if (error instanceof Refusal) return failed('identity_conflict');
    throw error;
  }
}
