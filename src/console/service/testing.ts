/*
 * Builds an operator for tests: a teacher who is made a console member and then gets an open
 * console session. The result carries cookies for both states of the console, and a function that
 * issues proofs for the same user and sign-in.
 */
import { eq } from 'drizzle-orm';
import { consoleCookie, openConsoleSession } from '#core/service/console-sessions.ts';
import type { OperatorRole } from '#core/service/operators.ts';
import { consoleMembers, sessions } from '#core/service/tables.ts';
import { buildTeacher } from '#core/service/testing.ts';
import type { Db } from '#service/database/db.ts';
import type { SessionContext } from '#service/request-context.ts';
import type { PlatformActionId } from '../contract/access.ts';
import { issueProof } from './proofs.ts';

/** An operator whose console is open; `teachingCookie` alone leaves it closed. */
export async function buildOperator(db: Db, role: OperatorRole = 'admin', displayName?: string) {
  const teacher = await buildTeacher(db, { displayName });
  await db.insert(consoleMembers).values({ userId: teacher.userId, role });
  // The console session hangs on this sign-in, so the teacher has to be built first.
  const [signIn] = await db.select().from(sessions).where(eq(sessions.userId, teacher.userId));
  // Holds the user's id and the sign-in's id; the cast covers whatever else the type asks for.
  const ctx = { user: { id: teacher.userId }, sessionId: signIn?.id } as SessionContext;
  const { id, token } = await openConsoleSession(db, ctx, 8);
  // The spread comes first so that `cookie` below replaces the teacher's own, which stays
  // available as `teachingCookie`.
  return {
    ...teacher,
    teachingCookie: teacher.cookie,
    cookie: `${teacher.cookie}; ${consoleCookie(token)}`,
    consoleSessionId: id,
    /** What the page gets for a code or a scan. */
    prove: async (action: PlatformActionId, target: string) => (await issueProof(db, ctx, action, target)).proofToken,
  };
}

export type BuiltOperator = Awaited<ReturnType<typeof buildOperator>>;
