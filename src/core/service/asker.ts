import { normalizeIP } from '@fastify/rate-limit';
import { and, eq } from 'drizzle-orm';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Db } from '#service/database/db.ts';
import { hashOf, newToken } from '#service/grants.ts';
import type { Identity } from './registration.ts';
import { loginIdentities, sessions } from './tables.ts';

const COOKIE = 'kelan_browser';
const YEAR_SECONDS = 365 * 86_400;

/**
 * Who wants to sign in. A whole school comes from one address, so what somebody there does must not count against a
 * teacher in her own browser.
 */
export interface Asker {
  browser: string | null;
  address: string;
}

/** Where what somebody does is counted: in the browser by its name, and in one that has none yet by its address. */
export const placesOf = ({ browser, address }: Asker) => (browser ? [browser, address] : [address]);

export const askerOf = ({ cookies, ip }: FastifyRequest): Asker => {
  const name = cookies[COOKIE];
  return { browser: name ? hashOf(name) : null, address: normalizeIP(ip) };
};

/** Gives the browser a name to be known by, if it has none. */
export function nameBrowser(request: FastifyRequest, reply: FastifyReply): string {
  const present = askerOf(request).browser;
  if (present) return present;
  const name = newToken();
  const secure = request.protocol === 'https';
  reply.setCookie(COOKIE, name, { path: '/', httpOnly: true, sameSite: 'lax', secure, maxAge: YEAR_SECONDS });
  return hashOf(name);
}

/** Whether somebody has signed in by this phone number or address in the asker's browser, this month or the last. */
export async function isKnown(db: Db, { browser }: Asker, { kind, subject }: Identity): Promise<boolean> {
  if (!browser) return false;
  const [known] = await db
    .select({ id: sessions.id })
    .from(loginIdentities)
    .innerJoin(sessions, eq(sessions.userId, loginIdentities.userId))
    .where(and(eq(loginIdentities.kind, kind), eq(loginIdentities.subject, subject), eq(sessions.browser, browser)))
    .limit(1);
  return known !== undefined;
}
