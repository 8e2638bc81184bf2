import { and, eq, inArray, sql } from 'drizzle-orm';
import { takeRoomForRows } from './daily-room.ts';
import type { Db } from './database/db.ts';
import { prepared } from './database/prepared.ts';
import { documents } from './tables.ts';
import { versionConflict } from './versioned-update.ts';

/** One versioned JSON document, as the seating plan of a class: `kind` SEATING_PLAN, `scopeId` the class. */
interface DocumentPlace {
  kind: string;
  scopeId: string;
}

/** Who works on it, and in which account; an `AccountContext` says both. */
export interface DocumentContext {
  account: { id: string };
  user: { id: number };
}

/** For what a user keeps across all accounts: `scopeId` is the user. */
export const inNoAccount = ({ user }: Pick<DocumentContext, 'user'>): DocumentContext => ({
  user,
  account: { id: '00000000-0000-0000-0000-000000000000' },
});

const storedDocument = prepared((db) =>
  db
    .select({ version: documents.version, body: documents.body, updatedAt: documents.updatedAt })
    .from(documents)
    .where(
      and(
        eq(documents.accountId, sql.placeholder('accountId')),
        eq(documents.kind, sql.placeholder('kind')),
        eq(documents.scopeId, sql.placeholder('scopeId')),
      ),
    ),
);

/** Version 0 with a null body when nothing is stored yet. */
export async function getDocument<Body>(db: Db, ctx: Pick<DocumentContext, 'account'>, place: DocumentPlace) {
  const [found] = await storedDocument(db).execute({ accountId: ctx.account.id, ...place });
  return (found ?? { version: 0, body: null, updatedAt: null }) as {
    version: number;
    body: Body | null;
    updatedAt: Date | null;
  };
}

/** The documents of one kind, by their `scopeId`: those that are there. */
export async function listDocuments<Body>(
  db: Db,
  accountId: string,
  kind: string,
  scopeIds: readonly string[],
): Promise<Map<string, Body>> {
  if (scopeIds.length === 0) return new Map();
  const rows = await db
    .select({ scopeId: documents.scopeId, body: documents.body })
    .from(documents)
    .where(
      and(eq(documents.accountId, accountId), eq(documents.kind, kind), inArray(documents.scopeId, [...scopeIds])),
    );
  return new Map(rows.map(({ scopeId, body }) => [scopeId, body as Body]));
}

/** Answers the new version. Without an expected version the last save wins. */
export async function putDocument(
  db: Db,
  ctx: DocumentContext,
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
  if (saved.version === 1) takeRoomForRows(ctx.user.id, JSON.stringify(body).length);
  return saved.version;
}
