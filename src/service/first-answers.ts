import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { FirstAnswer } from '#core/first-answers.ts';
import { firstReads } from './areas.ts';
import type { HeldAccount } from './request-context.ts';

/** A longer answer, as many seating plans among the settings, would hold up the page that it travels with. */
const LONGEST = 256 * 1024;

/**
 * What the workbench asks when it opens, answered before it asks: who is there, with which accounts, and what the page
 * shows of the account that a new tab begins with. All of it comes from the endpoints themselves, so nothing is told here
 * that would be refused there. A failure is left out: the page asks again and shows it.
 */
export async function firstAnswers(server: FastifyInstance, request: FastifyRequest): Promise<FirstAnswer[]> {
  const { cookie = '' } = request.headers;
  const ask = async (path: string, accountId = '', roleId = ''): Promise<FirstAnswer> => {
    const context = accountId && { 'x-kelvo-account-context': accountId, 'x-kelvo-role-context': roleId };
    const { statusCode, body } = await server.inject({ url: path, headers: { cookie, ...context } });
    return { path, ...(accountId && { accountId, roleId }), status: statusCode, body };
  };

  const [me, accounts] = await Promise.all([ask('/api/me'), ask('/api/kelvo/v1/roster/accounts')]);
  const reads = [me, accounts];
  if (accounts.status === 200) {
    const [first]: HeldAccount[] = JSON.parse(accounts.body).data.accounts;
    const ofAccount = first ? firstReads(request.url.replace(/\?.*/, '')) : [];
    const asked = ofAccount.map((path) => ask(path, first?.id, first?.roles[0]?.id));
    if (first?.organization) asked.push(ask('/api/kelvo/v2/school-foundation/context', first.id));
    reads.push(...(await Promise.all(asked)));
  }
  return reads.filter(({ status, body }) => (status === 200 || status === 401) && body.length <= LONGEST);
}
