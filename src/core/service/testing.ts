import { vi } from 'vitest';
import type { Db } from '#service/database/db.ts';
import { listOutbox } from '#service/outbox.ts';
import { proofCookie } from '#service/this-machine.ts';
import { registerTeacher } from './registration.ts';
import { foundSchool, joinSchool } from './schools.ts';
import { createSession, SESSION_COOKIE } from './sessions.ts';

const realFetch = globalThis.fetch;
let made = 0;

/** A registered teacher, signed in: send `cookie` with a request to act as them. `accountId` is the personal account. */
export async function buildTeacher(db: Db, { displayName = '林晓' } = {}) {
  made += 1;
  const phone = `139${String(made).padStart(8, '0')}`;
  const identity = { kind: 'PHONE', subject: phone };
  const { userId, accountId } = await registerTeacher(db, { identity, displayName, method: 'PHONE' });
  const { token } = await createSession(db, userId, {});
  return { userId, phone, accountId, cookie: `${SESSION_COOKIE}=${token}` };
}

export type BuiltTeacher = Awaited<ReturnType<typeof buildTeacher>>;

/** A school run by `admin`, with further teachers. */
export async function buildSchool(
  db: Db,
  { admin, teachers = [], name = '实验学校' }: { admin: BuiltTeacher; teachers?: BuiltTeacher[]; name?: string },
) {
  const school = await foundSchool(db, { name, creatorUserId: admin.userId });
  for (const { userId } of teachers) await joinSchool(db, school, userId);
  return school;
}

/** Lets the client functions speak to the service as this teacher, in the personal account or the one given. */
export function signInAs({ origin }: { origin: string }, teacher: BuiltTeacher | null, accountId?: string) {
  vi.stubGlobal('fetch', (path: string, init: RequestInit = {}) => {
    const headers = new Headers(init.headers);
    headers.set('Cookie', [proofCookie, teacher?.cookie].filter(Boolean).join('; '));
    if (accountId) headers.set('X-Kelvo-Account-Context', accountId);
    return realFetch(new URL(path, origin), { ...init, headers });
  });
}

/** Sends requests as a browser does, with the cookies that it was given. */
export function openBrowser(origin: string, cookie = '') {
  const cookies = new Map([proofCookie, cookie].filter(Boolean).map((pair) => [pair.split('=')[0], pair]));
  return async (method: string, path: string, body?: unknown, headers: Record<string, string> = {}) => {
    const answer = await fetch(new URL(path, origin), {
      method,
      redirect: 'manual',
      headers: { cookie: [...cookies.values()].join('; '), 'content-type': 'application/json', ...headers },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    for (const set of answer.headers.getSetCookie()) {
      const pair = set.split(';')[0] ?? '';
      cookies.set(pair.split('=')[0], pair);
    }
    const text = await answer.text();
    const isJson = answer.headers.get('content-type')?.includes('json');
    return { status: answer.status, headers: answer.headers, body: isJson ? JSON.parse(text) : text };
  };
}

/** What was sent last to a phone number or an address. */
export async function lastMessage(db: Db, recipient: string) {
  return (await listOutbox(db)).find((message) => message.recipient === recipient)?.text ?? '';
}

export const lastCode = async (db: Db, phone: string) => /\d{6}/.exec(await lastMessage(db, phone))?.[0] ?? '';

/** The same where the answer came before the message, as it does for who must not learn whether there is one. */
export const codeAfterAnswer = (db: Db, phone: string) =>
  vi.waitFor(async () => (await lastCode(db, phone)) || Promise.reject(new Error(`no code for ${phone}`)));
