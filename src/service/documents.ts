import { and, eq, sql } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import type { AccountContext } from './request-context.ts';
import { documents } from './tables.ts';
import { versionConflict } from './versioned-update.ts';

/** One versioned JSON document, as the seating plan of a class: `kind` SEATING_PLAN, `scopeId` the class. */
interface DocumentPlace {
  kind: string;
  scopeId: string;
}

const isAt = (ctx: AccountContext, { kind, scopeId }: DocumentPlace) =>
  and(eq(documents.accountId, ctx.account.id), eq(documents.kind, kind), eq(documents.scopeId, scopeId));

/** Version 0 with a null body when nothing is stored yet. */
export async function getDocument<Body>(db: Db, ctx: AccountContext, place: DocumentPlace) {
  const [found] = await db
    .select({ version: documents.version, body: documents.body, updatedAt: documents.updatedAt })
    .from(documents)
    .where(isAt(ctx, place));
  return (found ?? { version: 0, body: null, updatedAt: null }) as {
    version: number;
    body: Body | null;
    updatedAt: Date | null;
  };
}

/** Answers the new version. Without an expected version the last save wins. */
export async function putDocument(
  db: Db,
  ctx: AccountContext,
  place: DocumentPlace,
  body: unknown,
  expectedVersion?: number,
) {
  const change = { body, updatedAt: new Date(), updatedBy: ctx.user.id };
  const [saved] = await db
    .insert(documents)
    .values({ ...place, ...change, accountId: ctx.account.id, version: 1 })
    .onConflictDoUpdate({
      target: [documents.accountId, documents.kind, documents.scopeId],
      set: { ...change, version: sql`${documents.version} + 1` },
      setWhere: expectedVersion === undefined ? undefined : eq(documents.version, expectedVersion),
    })
    .returning({ version: documents.version });
  // A first save that expected a later version found nothing to change: it must not become version 1.
  if (!saved || (expectedVersion && saved.version === 1)) return versionConflict();
  return saved.version;
}
