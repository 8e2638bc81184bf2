import { createHash, randomBytes } from 'node:crypto';
import { and, eq, gt, isNull } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { insertRow } from './database/insert-row.ts';
import { grants } from './tables.ts';

/** What is kept of a secret. */
export const hashOf = (token: string) => createHash('sha256').update(token).digest('hex');

export const newToken = () => randomBytes(32).toString('base64url');

export interface Grant {
  /** What the token permits, as `PRIVATE_PROFILE`. */
  kind: string;
  /** What it permits it on: the id of a student, a class, an action. */
  target: string;
  userId?: number;
  data?: unknown;
}

/** Makes a token that is shown once; only its hash is kept. */
export async function issueGrant(db: Db, { lifeSeconds, ...grant }: Grant & { lifeSeconds: number }) {
  const token = newToken();
  const expiresAt = new Date(Date.now() + lifeSeconds * 1000);
  const id = await insertRow(db, grants, { ...grant, tokenHash: hashOf(token), expiresAt });
  return { id, token, expiresAt };
}

const isValid = (kind: string, token: string) =>
  and(
    eq(grants.tokenHash, hashOf(token)),
    eq(grants.kind, kind),
    isNull(grants.usedAt),
    gt(grants.expiresAt, new Date()),
  );

/** The grant behind a token, or undefined when it is unknown, over or used up. */
export async function findGrant(db: Db, kind: string, token: string) {
  const [grant] = await db.select().from(grants).where(isValid(kind, token));
  return grant;
}

/** Uses the token up in the transaction of the write that it permits: of many takers one gets the grant. */
export async function takeGrant(db: Db, kind: string, token: string) {
  const [grant] = await db.update(grants).set({ usedAt: new Date() }).where(isValid(kind, token)).returning();
  return grant;
}

/** For a token that never reached anybody. */
export async function dropGrant(db: Db, id: string) {
  await db.delete(grants).where(eq(grants.id, id));
}
