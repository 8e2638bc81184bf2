import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import type { Api, Call } from '#service/endpoint.ts';
import { Refusal } from '#service/fail.ts';
import { issueGrant, takeGrant } from '#service/grants.ts';
import { bindIdentity } from './identities.ts';
import { localWechatPage, localWechat as wechat } from './local-wechat.ts';
import { startChallenge, verifyChallenge } from './reauthentication.ts';
import { registerTeacher, userOfIdentity } from './registration.ts';
import { openSession } from './sessions.ts';

const AUTH = '/api/kelvo/v1/auth';
const KIND = 'WECHAT';
const LIFE_SECONDS = 10 * 60;
const STATE_COOKIE = 'kelan_wechat';
const DONE = '/wechat-done.html';

/** What a scan is for. It travels as a grant: WeChat only carries its token along. */
type Purpose = { for: 'SIGN_IN'; returnTo: string } | { for: 'LINK' } | { for: 'REAUTH'; challengeId: string };

async function authorizeUrl(db: Db, request: FastifyRequest, purpose: Purpose, userId?: number) {
  const grant = { kind: KIND, target: purpose.for, data: purpose, ...(userId && { userId }) };
  const { token } = await issueGrant(db, { ...grant, lifeSeconds: LIFE_SECONDS });
  return { state: token, url: wechat.authorizeUrl(request, token) };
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

  api.get(`${AUTH}/wechat/start`, { access: 'public', query: Start }, async ({ db, query, request, reply }) => {
    const purpose: Purpose = { for: 'SIGN_IN', returnTo: safeReturnPath(query.return_to) };
    const { state, url } = await authorizeUrl(db, request, purpose);
    // WeChat's page sends the frame back from another site, where a lax cookie would stay behind.
    const secure = request.protocol === 'https';
    reply.setCookie(STATE_COOKIE, state, { path: AUTH, httpOnly: true, secure, sameSite: secure ? 'none' : 'lax' });
    return reply.redirect(url);
  });

  api.post(`${AUTH}/wechat/link/start`, { access: 'session', raw: true }, async ({ db, ctx, request }) => ({
    ok: true,
    authorizeUrl: (await authorizeUrl(db, request, { for: 'LINK' }, ctx.user.id)).url,
  }));

  api.post(`${AUTH}/account-security/reauth/wechat/start`, { access: 'session' }, async ({ db, ctx, request }) => {
    const challenge = await startChallenge(db, ctx.user.id, 'WECHAT');
    const purpose: Purpose = { for: 'REAUTH', challengeId: challenge.challengeId };
    return { ...challenge, authorizeUrl: (await authorizeUrl(db, request, purpose, ctx.user.id)).url };
  });

  api.get(`${AUTH}/wechat/return`, { access: 'public', query: Return }, async (call) =>
    call.reply.redirect(await finish(call)),
  );
}

type ReturnCall = Call<'public', undefined, typeof Return>;

/** Does what the scan was for and says where the browser goes on. */
async function finish({ db, ctx, query, request, reply }: ReturnCall): Promise<string> {
  const person = query.code ? await wechat.userOfCode(request, query.code) : null;
  const failed = (reason: string) => `${DONE}?wechat_link=failed&reason=${reason}`;
  try {
    return await transaction(db, async (tx) => {
      const grant = await takeGrant(tx, KIND, query.state);
      if (!grant) return `${DONE}?expired=1`;
      const purpose = grant.data as Purpose;
      if (!person) return purpose.for === 'SIGN_IN' ? purpose.returnTo : failed('provider_denied');
      const identity = { kind: 'WECHAT_WEB', subject: person.subject };

      if (purpose.for === 'SIGN_IN') {
        // Else a link could sign its reader in as the person who sent it.
        if (request.cookies[STATE_COOKIE] !== query.state) return `${DONE}?expired=1`;
        const known = await userOfIdentity(tx, identity);
        const newcomer = { identity, method: 'WECHAT' as const, displayName: person.nickname };
        const userId = known ?? (await registerTeacher(tx, newcomer)).userId;
        await openSession(tx, { userId, request, reply });
        return purpose.returnTo;
      }
      // Whoever is signed in here must be the one who asked, or a forwarded link would bind a stranger's WeChat.
      if (ctx.user?.id !== grant.userId) return failed('reauth_required');
      if (purpose.for === 'LINK') {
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
