import type { FastifyReply, FastifyRequest } from 'fastify';
import { openSession } from '#core/service/sessions.ts';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import { fail, Refusal } from '#service/fail.ts';
import { hashOf } from '#service/grants.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { logError } from '#service/log.ts';
import { siteAddressOf } from '#service/outside-settings.ts';
import type { PublicContext } from '#service/request-context.ts';
import { seal, unseal } from '#service/sealed.ts';
import { grants } from '#service/tables.ts';
import { platformFailureText } from '../../model/platform-failures.ts';
import { admit, type Person } from './admit.ts';
import { authorizeUrl, type Begun, beginSignOn, personOfAnswer, reasonOf } from './oidc.ts';
import { type OpenProvider, openProvider } from './providers.ts';
import { PlatformFailure } from './work-chat.ts';
import { workChatOf } from './work-chat-of.ts';

const COOKIE = 'kelan_sso';
const PATH = '/api/kelvo/v1/school-sso';
const LIFE_SECONDS = 10 * 60;

/** What a browser holds while its user is at the provider. A stranger's start leaves nothing in the database. */
interface Attempt extends Begun {
  slug: string;
  providerId: string;
  until: number;
}

interface Visit {
  db: Db;
  ctx: PublicContext;
  request: FastifyRequest;
  reply: FastifyReply;
}

/**
 * The address for who begins elsewhere than at `SITE_URL`, where people are sent back to: only there the browser has what
 * it holds meanwhile. She is led there once, since a proxy may hide where she is.
 */
function siteStart({ protocol, host, url }: FastifyRequest): string | null {
  const site = siteAddressOf(process.env);
  return !site || site === `${protocol}://${host}` || url.includes('?') ? null : `${site}${url}?again`;
}

export async function startSignIn({ db, request, reply }: Visit, slug: string, providerId: string) {
  return orSayWhy({ request, reply }, slug, async () => {
    const provider = await demandOpen(db, slug, providerId);
    const begun = beginSignOn();
    const address =
      provider.providerKind === 'OIDC'
        ? await authorizeUrl(provider, begun)
        : (await workChatOf(db, provider)).authorizeUrl(provider, begun.state, request);
    const isSentAway = !address.startsWith('/');
    const there = isSentAway && siteStart(request);
    if (there) return reply.redirect(there);
    const attempt: Attempt = { ...begun, slug, providerId, until: Date.now() + LIFE_SECONDS * 1000 };
    reply.setCookie(COOKIE, await seal(JSON.stringify(attempt), COOKIE), {
      path: PATH,
      httpOnly: true,
      sameSite: 'lax',
      secure: request.protocol === 'https',
      maxAge: 24 * 60 * 60, // who comes back too late is led to her school's page again
    });
    return reply.redirect(address);
  });
}

/** The provider has sent the browser back: whoever it vouches for is signed in, if the school knows her. */
export async function finishSignIn({ db, ctx, request, reply }: Visit) {
  const attempt = await attemptOf(request);
  reply.clearCookie(COOKIE, { path: PATH });
  return orSayWhy({ request, reply }, attempt?.slug ?? '', async () => {
    const query = request.url.slice(request.url.indexOf('?'));
    const state = new URLSearchParams(query).get('state');
    if (!attempt || attempt.until < Date.now() || attempt.state !== state)
      return fail(400, 'ATTEMPT_OVER', '这次登录已超时，或不是在这个浏览器中开始的。请重新登录。');
    const provider = await demandOpen(db, attempt.slug, attempt.providerId);
    const person = await personOf({ db, request }, provider, query, attempt);
    await transaction(db, async (tx) => {
      await useUp(tx, attempt);
      const userId = await admit(tx, provider, person, ctx);
      await openSession(tx, { userId, confinedTo: provider.accountId, request, reply });
    });
    return reply.redirect('/workbench/');
  });
}

async function attemptOf({ cookies }: FastifyRequest): Promise<Attempt | null> {
  const opened = await unseal(cookies[COOKIE] ?? '', COOKIE);
  return opened === null ? null : JSON.parse(opened);
}

async function demandOpen(db: Db, slug: string, providerId: string): Promise<OpenProvider> {
  const provider = await openProvider(db, slug, providerId);
  return provider ?? fail(404, 'PROVIDER_CLOSED', '学校没有启用这种登录方式，请返回选择其他方式');
}

async function personOf(
  { db, request }: Pick<Visit, 'db' | 'request'>,
  provider: OpenProvider,
  query: string,
  attempt: Attempt,
): Promise<Person> {
  if (provider.providerKind === 'OIDC') return personOfAnswer(provider, query, attempt);
  const workChat = await workChatOf(db, provider);
  const subject = await workChat.subjectOfAnswer(provider, new URLSearchParams(query), request);
  // Her name stands in the directory: nobody else comes in this way.
  return { subject, issuer: provider.issuerUrl, name: null, provedEmail: null };
}

/** An answer that somebody has recorded opens nothing, even where the provider takes its code twice. */
async function useUp(db: Db, { state, until }: Attempt) {
  const used = { kind: 'SSO_STATE', target: 'USED', tokenHash: hashOf(state), expiresAt: new Date(until) };
  const [first] = await db.insert(grants).values(used).onConflictDoNothing().returning({ id: grants.id });
  if (!first) fail(400, 'ATTEMPT_OVER', '这次登录已使用过，请重新登录');
}

const failureOf = ({ code, detail }: PlatformFailure) =>
  `${platformFailureText(code, detail)}。如果一直这样，请把这句话告诉学校管理员。`;

/** People come here by a link of the provider's: what went wrong is a page, with a way back. */
async function orSayWhy(
  { request, reply }: Pick<Visit, 'request' | 'reply'>,
  slug: string,
  work: () => Promise<FastifyReply>,
): Promise<FastifyReply | string> {
  try {
    return await work();
  } catch (error) {
    const known =
      error instanceof Refusal ? error.message : error instanceof PlatformFailure ? failureOf(error) : reasonOf(error);
    if (known === null) logError(error, request);
    reply.code(error instanceof Refusal ? error.status : 400).type('text/html');
    return htmlPage(
      '没有登录',
      `<p>${escapeHtml(known ?? '登录时出了问题，请稍后重试')}</p>
      <p><a href="/sso/${encodeURIComponent(slug)}">返回学校登录页</a></p>`,
    );
  }
}
