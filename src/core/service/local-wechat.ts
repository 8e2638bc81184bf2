/*
 * Plays WeChat's part in signing in, with a list to pick from in place of a scan. authorizeUrl
 * sends the browser to the page with the state; its form carries the state and the picked subject,
 * as code, to the return address, and userOfCode answers that code as the subject.
 */
import { randomUUID } from 'node:crypto';
import { asc, eq } from 'drizzle-orm';
import { z } from 'zod';
import type { Api } from '#service/endpoint.ts';
import { escapeHtml, htmlPage } from '#service/html-page.ts';
import { demandThisMachine } from '#service/this-machine.ts';
import { loginIdentities, users } from './tables.ts';
import type { Wechat } from './wechat.ts';

/** Stands in for WeChat on this machine. Its codes are the subjects themselves: whoever opens its page picks anyone. */
export const localWechat: Wechat = {
  authorizeUrl: (request, state) => `${request.protocol}://${request.host}/dev/wechat?state=${state}`,
  userOfCode: async (request, code) => {
    // Has to come before the answer: a code proves nothing here, as naming a subject is enough to
    // be taken for its user.
    demandThisMachine(request);
    return { subject: code, nickname: '' };
  },
};

export function localWechatPage(api: Api) {
  const query = z.object({ state: z.string().max(100) });
  api.get('/dev/wechat', { access: 'public', raw: true, query }, async ({ db, query, reply }) => {
    const known = await db
      .select({ subject: loginIdentities.subject, name: users.displayName })
      .from(loginIdentities)
      .innerJoin(users, eq(users.id, loginIdentities.userId))
      .where(eq(loginIdentities.kind, 'WECHAT_WEB'))
      .orderBy(asc(users.id))
      .limit(100);
    // The last option gets a random subject each time the page is built, so picking it acts as a
    // WeChat user whom no account knows yet.
    const options = [...known, { subject: `local-${randomUUID()}`, name: '新用户' }].map(
      ({ subject, name }) => `<option value="${escapeHtml(subject)}">${escapeHtml(name)}</option>`,
    );
    reply.type('text/html');
    return htmlPage(
      '模拟微信扫码',
      `<form action="/api/kelvo/v1/auth/wechat/return">
        <input type="hidden" name="state" value="${escapeHtml(query.state)}">
        <label>用哪个微信确认<select name="code">${options.join('')}</select></label>
        <button>确认</button>
      </form>`,
    );
  });
}
