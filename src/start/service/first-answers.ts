import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { FirstAnswer } from '#core/request/first-answers.ts';
import { lastChosenIn } from '#core/request/last-chosen.ts';
import { asOnePage } from '#core/service/sessions.ts';
import type { HeldAccount } from '#service/request-context.ts';
import { firstReads } from './first-reads.ts';

/** A longer answer, as many seating plans among the settings, would hold up the page that it travels with. */
const LONGEST = 256 * 1024;

/** Stands for a class in the address of a read. */
const CLASS_ID = ':classId';

/**
 * What the workbench asks when it opens, answered before it asks: who is there, with which accounts, and what the page
 * shows of the account that a new window begins with. All of it comes from the endpoints themselves, so nothing is told
 * here that would be refused there. A failure is left out: the page asks again and shows it.
 */
export const firstAnswers = (server: FastifyInstance, request: FastifyRequest): Promise<FirstAnswer[]> =>
  asOnePage(() => askAll(server, request));

async function askAll(server: FastifyInstance, request: FastifyRequest): Promise<FirstAnswer[]> {
  const { cookie = '' } = request.headers;
  const ask = async (path: string, accountId = '', roleId = ''): Promise<FirstAnswer> => {
    const context = accountId && { 'x-kelvo-account-context': accountId, 'x-kelvo-role-context': roleId };
    const { statusCode, headers, body } = await server.inject({ url: path, headers: { cookie, ...context } });
    const { etag } = headers;
    return { path, ...(accountId && { accountId, roleId }), status: statusCode, ...(etag && { etag }), body };
  };

  const [me, accounts] = await Promise.all([ask('/api/me'), ask('/api/kelvo/v1/roster/accounts')]);
  const reads = [me, accounts];
  const held: HeldAccount[] = accounts.status === 200 ? JSON.parse(accounts.body).data.accounts : [];
  const user = me.status === 200 ? JSON.parse(me.body).user : {};
  const lastChosen = lastChosenIn(cookie, user.publicId);
  const first = held.find(({ id }) => id === lastChosen.accountId) ?? held[0];
  if (first) {
    const { pathname, searchParams } = new URL(request.url, 'http://page.invalid');
    const ofClass: string[] = [];
    const ofAccount: string[] = [];
    for (const path of firstReads(pathname)) (path.includes(CLASS_ID) ? ofClass : ofAccount).push(path);
    /** What a page reads twice is looked up once. */
    const askFor = async (paths: string[]) => {
      const known = new Map([...new Set(paths)].map((path) => [path, ask(path, first.id, first.roles[0]?.id)]));
      return Promise.all(paths.map((path) => known.get(path) as Promise<FirstAnswer>));
    };
    reads.push(...(await askFor(ofAccount)));
    if (first.organization) reads.push(await ask('/api/kelvo/v2/school-foundation/context', first.id));
    const classId = shownClass(reads, [searchParams.get('classId'), ...lastChosen.classIds]);
    if (classId) reads.push(...(await askFor(ofClass.map((path) => path.replace(CLASS_ID, classId)))));
  }
  return reads.filter(({ status, body }) => (status === 200 || status === 401) && body.length <= LONGEST);
}

/** The first of the `wanted` that is in the list, else the list's own first, as the page itself chooses. */
function shownClass(reads: FirstAnswer[], wanted: (string | null)[]): string | null | undefined {
  const list = reads.find(({ path, status }) => path === '/api/kelvo/v1/roster/classes' && status === 200);
  const ids: string[] = list ? JSON.parse(list.body).data.map(({ id }: { id: string }) => id) : [];
  return wanted.find((id) => id && ids.includes(id)) ?? ids[0];
}
